namespace Tesmira.Content;

/// <summary>Painted nails, which bend with the fingers. With several colours the fingers take turns.</summary>
internal sealed record Nails(int Colors = 1, float Overhang = 0)
{
    public IEnumerable<PartDraft> Make(BodyPieces body, string item)
    {
        var left = Enumerable.Range(0, HandShape.Fingers.Length)
            .Select(finger => Nail(HandShape.FingerTip(finger), Vector3.UnitX, .0040f).Color(1 + finger % Colors))
            .Append(Nail(HandShape.ThumbJoint(4) - HandShape.ThumbDirection * .002f, HandShape.ThumbDirection, .0052f).Color(Colors))
            .ToList();
        return [new PartDraft(body, item, "LeftNails").With(left), new PartDraft(body, item, "RightNails").With(left.Select(nail => nail.Mirror()))];
    }

    private Mesh Nail(Vector3 tip, Vector3 direction, float height)
    {
        var center = tip + direction * (Overhang / 2 - .001f) + new Vector3(0, BodyShape.ArmHeight + height, BodyShape.ArmDepth);
        var aside = Vector3.Cross(direction, Vector3.UnitY);
        return Trinket.Lump(p => Shape(p - center), center, .007f + Overhang, .0012f).Each(vertex => vertex with { Outline = 0 });

        float Shape(Vector3 p) => Solids.Ellipsoid(new(Vector3.Dot(p, direction), p.Y, Vector3.Dot(p, aside)), default, new(.0068f + Overhang / 2, .0028f, .0046f));
    }
}
