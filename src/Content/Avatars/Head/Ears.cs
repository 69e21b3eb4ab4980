namespace Tesmira.Content;

/// <summary>A pair of ears with an inner fold; mostly hidden by hair. An elf's end in a point of the given length.</summary>
internal sealed record Ears(float Size = 1, float Point = 0)
{
    private static readonly Matrix4x4 Turn = Matrix4x4.CreateRotationY(-.28f) * Matrix4x4.CreateRotationX(-.18f);

    public IEnumerable<Mesh> Make()
    {
        const float chin = BodyShape.Chin;
        var left = SurfaceNet.Make(
            Ear,
            new(.085f, chin + .05f - (Size - 1) * .04f, -.05f - Point),
            new(.135f + Point, chin + .135f + Point + (Size - 1) * .1f, .03f),
            .0021f
        );
        left = Simplifier
            .Run(left, .0005f, p => Fold(p) > .02f ? .0065f : .012f, _ => 1)
            .WithSurface(Surface.Skin)
            .Each(vertex => vertex with { Uv = new(.001f), Shadow = Fold(vertex.Position) });
        return [left, left.Mirror()];
    }

    private float Ear(Vector3 point)
    {
        var p = InEar(point);
        var shell = Solids.Ellipsoid(p, default, new(.0065f, .031f, .0185f));
        if (Point > 0)
            shell = SmoothUnion(
                shell,
                Solids.Capsule(
                    point,
                    new(.102f, BodyShape.Chin + .094f, -.018f),
                    new(.106f + Point, BodyShape.Chin + .115f + .35f * Point, -.018f - .35f * Point),
                    .015f,
                    .0022f
                ),
                .010f
            );
        var bowl = Bowl(p);
        var ridge = Solids.Capsule(p, new(.0015f, -.012f, .004f), new(.0015f, .012f, -.003f), .0022f, .0016f);
        return SmoothUnion(SmoothIntersection(shell, -bowl, .004f), ridge, .003f);
    }

    private float Fold(Vector3 point) => SmoothStep(.004f, -.0045f, Bowl(InEar(point))) * .55f;

    /// <summary>The distance to the hollow of the ear, which is also where it is shaded.</summary>
    private static float Bowl(Vector3 p) => Solids.Ellipsoid(p, new(.0085f, .004f, .002f), new(.0065f, .020f, .0108f));

    private Vector3 InEar(Vector3 point)
    {
        var p = OnLeftSide(point) - new Vector3(.1000f, BodyShape.Chin + .088f, -.014f);
        p = Vector3.Transform(p, Turn) / Size;
        p.Y *= 1 - p.Y * 4; // wider above than at the lobe
        return p;
    }
}
