/*
 * Builds one small flattened tube per finger and thumb of the left hand, in coordinates of the
 * drawn body, and mirrors the set for the right hand.
 */
namespace Tesmira.Content;

/// <summary>Painted nails, which bend with the fingers. Several colours alternate from finger to finger.</summary>
internal sealed record Nails(int Colors = 1, float Overhang = 0)
{
    public IEnumerable<PartDraft> Make(BodyPieces body, string item)
    {
        // Colours count from 1: with Colors = 2 the fingers get 1, 2, 1, 2 and the thumb 2. Colors
        // must not be 0, because it divides.
        var left = Enumerable
            .Range(0, HandShape.Fingers.Length)
            .Select(finger => Nail(HandShape.FingerTip(finger), Vector3.UnitX, .0050f).Color(1 + finger % Colors))
            .Append(Nail(HandShape.ThumbJoint(4) - HandShape.ThumbDirection * .002f, HandShape.ThumbDirection, .0062f).Color(Colors))
            .ToList();
        return [new PartDraft(body, item, "LeftNails").With(left), new PartDraft(body, item, "RightNails").With(left.Select(nail => nail.Mirror()))];
    }

    private Mesh Nail(Vector3 tip, Vector3 direction, float height)
    {
        // Half the overhang moves the centre and half lengthens the nail, so the back stays .010
        // behind the tip while the front reaches .006 + Overhang beyond it.
        var center = tip + direction * (Overhang / 2 - .002f) + new Vector3(0, BodyShape.ArmHeight + height, BodyShape.ArmDepth);
        var nail = new Mesh();
        nail.AddTube(
            along => center + direction * (.0080f + Overhang / 2) * Lerp(-1, 1, along),
            along => .0056f * MathF.Sqrt(4 * along * (1 - along)),
            3,
            5
        );
        return nail.Each(vertex => vertex with { Position = vertex.Position with { Y = Lerp(center.Y, vertex.Position.Y, .6f) }, Outline = 0 });
    }
}
