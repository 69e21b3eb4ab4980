namespace Tesmira.Content;

/// <summary>
/// The surface on which hair is drawn flat: an angle around the head (0 in front, growing to the character's left) and a
/// length from the whorl. Over the skull it is an ellipsoid; below its widest line it falls straight down.
/// </summary>
internal static class HairShell
{
    /// <summary>Length of the shell for a turn of one radian.</summary>
    public const float Arc = .122f;

    public static readonly Vector3 Center = new(0, .148f, -.011f);
    public static readonly Vector3 Radius = new(.1110f, .1350f, .1145f);

    private const float WhorlTilt = .26f;
    private const float NapeRadius = .127f;

    /// <summary>The length of hair whose tip is at this height above the chin.</summary>
    public static float LengthTo(float angle, float tip)
    {
        var fall = Equator(angle) * Arc;
        return tip < Center.Y ? fall + Center.Y - tip : fall * (1 - MathF.Asin(MathF.Min(1, (tip - Center.Y) / .143f)) / Equator(angle));
    }

    /// <summary>
    /// A point that rises off the shell. Above the hat line nothing rises more than 31 mm, so every hat fits every style.
    /// Flare lets hanging hair lean outwards, or inwards if it is negative.
    /// </summary>
    public static Vector3 At(float angle, float length, float rise, float flare = 0)
    {
        var turn = length / Arc;
        var equator = Equator(angle);
        var direction = Direction(angle, MathF.Min(turn, equator));
        var p = Center + direction * Radius;
        rise = SmoothUnion(rise, Lerp(.052f, .031f, SmoothStep(.08f, .175f, p.Y)), .012f);
        p += Vector3.Normalize(direction / Radius) * rise;
        if (turn > equator)
        {
            var fall = (turn - equator) * Arc;
            p += Vector3.Normalize(direction with { Y = 0 }) * (flare * fall * fall / (fall + .06f));
            p.Y -= fall;
        }
        return p with { Y = p.Y + BodyShape.Chin };
    }

    /// <summary>The radius of the ring around the head at this distance from the whorl.</summary>
    public static float RingAt(float length) => MathF.Max(.012f, Arc * MathF.Sin(MathF.Min(length / Arc, MathF.PI / 2)));

    /// <summary>Where tied hair lies: like the shell above its centre, but drawn in below it, along the nape. The point's height stays.</summary>
    public static Vector3 TiedDirection(Vector3 p)
    {
        p = p with { Y = p.Y - BodyShape.Chin } - Center;
        var up = Math.Clamp(p.Y / (p.Y < 0 ? NapeRadius : Radius.Y), -1, 1);
        var flat = Vector3.Normalize(new(p.X / Radius.X, 0, p.Z / Radius.Z));
        return flat * MathF.Sqrt(1 - up * up) + new Vector3(0, up, 0);
    }

    /// <summary>A point in this direction, in degrees, at a height above the chin. Its distance is that of no surface.</summary>
    public static Vector3 OnHairline(float angle, float height)
    {
        var (sin, cos) = MathF.SinCos(angle * MathF.PI / 180);
        return new(sin, BodyShape.Chin + height, cos + Center.Z);
    }

    public static Vector3 Tied(Vector3 direction, float rise)
    {
        var radius = direction.Y < 0 ? Radius with { Y = NapeRadius } : Radius;
        var p = Center + direction * radius + Vector3.Normalize(direction / radius) * rise;
        return p with { Y = p.Y + BodyShape.Chin };
    }

    private static float Equator(float angle) => MathF.Atan2(MathF.Cos(WhorlTilt), -MathF.Cos(angle) * MathF.Sin(WhorlTilt));

    private static Vector3 Direction(float angle, float turn)
    {
        var (sin, y) = MathF.SinCos(turn);
        var x = sin * MathF.Sin(angle);
        var z = sin * MathF.Cos(angle);
        var (tilt, upright) = MathF.SinCos(WhorlTilt);
        return new(x, y * upright + z * tilt, -y * tilt + z * upright);
    }
}
