namespace Engine;

/// <summary>
/// How something that scrolls moves along one axis once the finger has left it, and how it gives way beyond its ends. The
/// steps are exact for any length, so it feels the same at every frame rate.
/// </summary>
internal struct Glide
{
    /// <summary>Speed of the spring that pulls it back; at this value it is home after about 0.4 s, without swinging over.</summary>
    private const float Pull = 12;

    /// <summary>How readily the content follows a finger beyond the end.</summary>
    private const float Give = 0.55f;

    public float Position;
    public float Velocity;

    /// <summary>Moves between the ends, and says whether it still moves.</summary>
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
        return end + MathF.Sign(pulled - end) * (1 - 1 / (beyond * Give / Math.Max(1, length) + 1)) * length;
    }

    /// <summary>The way back: how far a finger has pulled when the content shows here.</summary>
    public static float Unstretch(float shown, float min, float max, float length)
    {
        var end = Math.Clamp(shown, min, max);
        // A whole window beyond the end would take an endless pull.
        var part = Math.Min(0.99f, MathF.Abs(shown - end) / Math.Max(1, length));
        return end + MathF.Sign(shown - end) * (1 / (1 - part) - 1) * length / Give;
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

    /// <summary>A spring that is damped just enough not to swing.</summary>
    private void SpringBack(float seconds, float end)
    {
        var distance = Position - end;
        var left = MathF.Exp(-Pull * seconds);
        var push = Velocity + Pull * distance;
        Position = end + (distance + push * seconds) * left;
        Velocity = (Velocity - Pull * push * seconds) * left;
        if (MathF.Abs(Position - end) < 0.25f && MathF.Abs(Velocity) < 10)
            Stop(end);
    }
}
