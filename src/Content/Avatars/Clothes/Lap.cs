using System.Numerics;

namespace Tesmira.Content;

/// <summary>The shape of a skirt around the legs of somebody who sits: without its flare, flat in the lap and on the seat.</summary>
internal static class Lap
{
    /// <summary>The blend shape's name. The program sets it as the legs rise.</summary>
    public const string Shape = "Waist.seated";

    private const float HipHeight = .745f;
    private const float HipDepth = -.006f;

    /// <summary>Where a point of the standing skirt lies around legs that are still straight.</summary>
    public static Vector3 Around(Vector3 p, float top, float hem, float clearance)
    {
        var row = (top - p.Y) / (top - hem);
        var outward = Vector2.Normalize(new(p.X, p.Z - HipDepth));
        // What the flare took in width is left for the length in front. Below the legs the cloth is held by the seat.
        var y = p.Y - (.015f + .045f * outward.Y) * row;
        var leg = SmoothStep(.82f, .70f, y);
        var trunkY = MathF.Max(y, .765f);
        var width = Lerp(BodyShape.TrunkWidth[trunkY], BodyShape.LegSide[y] + BodyShape.LegRadius[y], leg) + clearance + .010f * row;
        var depth = Lerp(BodyShape.TrunkDepth[trunkY] + .004f, BodyShape.LegRadius[y], leg) + clearance * (outward.Y > 0 ? 1 : .3f);
        var middle = Lerp(HipDepth, BodyShape.LegMiddle[y], leg);
        var roundness = Lerp(2, outward.Y > 0 ? 3 : 2.5f, leg);
        var distance = MathF.Pow(
            MathF.Pow(MathF.Abs(outward.X) / width, roundness) + MathF.Pow(MathF.Abs(outward.Y) / depth, roundness),
            -1 / roundness
        );
        return new(outward.X * distance, y, middle + outward.Y * distance);
    }

    /// <summary>
    /// Bends the point as the body's skin there bends on a seat, and back as the cloth does. So the cloth, which follows the legs from higher
    /// up, still ends up around the skin.
    /// </summary>
    /// <param name="hanging">How much the cloth follows the legs.</param>
    public static Vector3 Unbend(Vector3 p, float hanging)
    {
        // Legs rise by a right angle, which is a factor of i for depth + i height.
        var skin = BoneWeights.LegAt(p.Y);
        var point = new Complex(p.Z - HipDepth, p.Y - HipHeight) * new Complex(1 - skin, skin) / new Complex(1 - hanging, hanging);
        return new(p.X, HipHeight + (float)point.Imaginary, HipDepth + (float)point.Real);
    }
}
