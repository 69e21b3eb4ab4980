namespace Engine;

/// <summary>
/// Moves scrolled content along one axis after the finger has left it, and computes how far a finger can pull it beyond its
/// ends. Each step is exact for any duration, so it feels the same at every frame rate.
/// </summary>
internal struct ScrollInertia
{
    /// <summary>How fast the spring pulls content back from beyond its end: at this value in about 0.4 s, without overshoot.</summary>
    private const float SpringRate = 12;

    /// <summary>How readily the content follows a finger beyond the end.</summary>
    private const float StretchFactor = 0.55f;

    public float Position;
    public float Velocity;

    /// <summary>Advances the movement by this time. Returns false once it has come to rest.</summary>
    public bool Step(float seconds, float min, float max, ScrollEdge edge, float deceleration)
    {
        if (edge == ScrollEdge.Clamped && (Position < min || Position > max))
            Stop(Math.Clamp(Position, min, max));
        else if (edge == ScrollEdge.Elastic && (Position < min || Position > max))
            SpringBack(seconds, Math.Clamp(Position, min, max));
        else
            Coast(seconds, deceleration);
        if (edge == ScrollEdge.Clamped && (Position < min || Position > max))
            Stop(Math.Clamp(Position, min, max));
        return Velocity != 0 || (edge != ScrollEdge.Free && (Position < min || Position > max));
    }

    /// <summary>Where the content shows when a finger pulls it this far, in a window of this length.</summary>
    public static float Stretch(float pulled, float min, float max, float length)
    {
        var end = Math.Clamp(pulled, min, max);
        var beyond = MathF.Abs(pulled - end);
        return end + MathF.Sign(pulled - end) * (1 - 1 / (beyond * StretchFactor / Math.Max(1, length) + 1)) * length;
    }

    /// <summary>The inverse of <see cref="Stretch"/>: how far a finger has pulled when the content shows here.</summary>
    public static float Unstretch(float shown, float min, float max, float length)
    {
        var end = Math.Clamp(shown, min, max);
        // To show the content a whole window beyond its end, the pull would have to be infinite.
        var part = Math.Min(0.99f, MathF.Abs(shown - end) / Math.Max(1, length));
        return end + MathF.Sign(shown - end) * (1 / (1 - part) - 1) * length / StretchFactor;
    }

    private void Stop(float at)
    {
        Position = at;
        Velocity = 0;
    }

    private void Coast(float seconds, float deceleration)
    {
        if (deceleration <= 0 || MathF.Abs(Velocity) < 5)
        {
            Velocity = 0;
            return;
        }
        var left = MathF.Pow(deceleration, seconds);
        Position += deceleration >= 1 ? Velocity * seconds : Velocity * (left - 1) / MathF.Log(deceleration);
        Velocity *= left;
    }

    /// <summary>A critically damped spring.</summary>
    private void SpringBack(float seconds, float end)
    {
        var distance = Position - end;
        var left = MathF.Exp(-SpringRate * seconds);
        var push = Velocity + SpringRate * distance;
        Position = end + (distance + push * seconds) * left;
        Velocity = (Velocity - SpringRate * push * seconds) * left;
        if (MathF.Abs(Position - end) < 0.25f && MathF.Abs(Velocity) < 10)
            Stop(end);
    }
}
