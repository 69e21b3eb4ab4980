using System.Numerics;

namespace Tesmira.Content;

/// <summary>The shape of a skirt around the legs of somebody who sits: without its flare, flat in the lap and on the seat.</summary>
internal static class Lap
{
    /// <summary>The blend shape's name. The program sets it as the legs rise.</summary>
    public const string Shape = "Waist.seated";

    private const float HipHeight = .745f;
    private const float HipDepth = -.006f;

    /// <summary>The height to which the cloth reaches below the legs.</summary>
    private const float BehindHem = .665f;

    private const float Valley = .012f;

    /// <summary>Where a point of the standing skirt lies around legs that are still straight.</summary>
    public static Vector3 Around(Vector3 p, float top, float hem, float clearance)
    {
        var row = (top - p.Y) / (top - hem);
        var outward = Vector2.Normalize(new(p.X, p.Z - HipDepth));
        // What the flare took in width is left for the length in front. Behind, the cloth ends on the seat, where nobody sees into it.
        var behind = SmoothStep(.45f, -.75f, outward.Y);
        var y = Lerp(p.Y - .050f * row, Lerp(top, MathF.Max(hem, BehindHem), row), behind);
        var leg = SmoothStep(.82f, .70f, y);
        var trunkY = MathF.Max(y, .765f);
        var room = clearance * (outward.Y > 0 ? 1 : .5f);
        var trunk = new Vector2(BodyShape.TrunkWidth[trunkY] + clearance, BodyShape.TrunkDepth[trunkY] + .004f + room);
        var distance = Lerp(1 / (outward / trunk).Length(), AroundThighs(outward, BodyShape.LegSide[y], BodyShape.LegRadius[y] + room), leg);
        var middle = Lerp(HipDepth, BodyShape.LegMiddle[y], leg);
        var x = outward.X * distance;
        // Between the thighs it sinks a little.
        var between = MathF.Max(0, 1 - MathF.Pow(x / BodyShape.LegSide[y], 2)) * MathF.Max(0, outward.Y) * leg;
        return new(x, y, middle + outward.Y * distance - Valley * between);
    }

    /// <summary>The distance in a direction from between two round legs to cloth that is drawn tightly around both.</summary>
    private static float AroundThighs(Vector2 outward, float side, float radius)
    {
        var straight = radius / MathF.Max(MathF.Abs(outward.Y), 1e-5f);
        return straight * MathF.Abs(outward.X) < side
            ? straight
            : side * MathF.Abs(outward.X) + MathF.Sqrt(radius * radius - side * side * outward.Y * outward.Y);
    }

    /// <summary>
    /// Bends the point as the body's skin there bends on a seat, and back as the cloth does. So the cloth, which follows the legs from higher
    /// up, still ends up around the skin.
    /// </summary>
    /// <param name="hanging">How much the cloth follows the legs.</param>
    public static Vertex Unbend(Vertex vertex, float hanging)
    {
        // Legs rise by a right angle, which is a factor of i for depth + i height.
        var p = vertex.Position;
        var skin = BoneWeights.LegAt(p.Y);
        var turn = new Complex(1 - skin, skin) / new Complex(1 - hanging, hanging);
        var point = new Complex(p.Z - HipDepth, p.Y - HipHeight) * turn;
        var facing = new Complex(vertex.Normal.Z, vertex.Normal.Y) * turn / turn.Magnitude;
        return vertex with
        {
            Position = new(p.X, HipHeight + (float)point.Imaginary, HipDepth + (float)point.Real),
            Normal = new(vertex.Normal.X, (float)facing.Imaginary, (float)facing.Real),
        };
    }
}
