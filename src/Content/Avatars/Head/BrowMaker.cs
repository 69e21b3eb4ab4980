namespace Tesmira.Content;

/// <summary>Slope in millimetres over the brow's length (above 0 it rises outwards); the other values scale the plain brow.</summary>
internal sealed record BrowStyle(float Slope = 0, float Thickness = 1, float Length = 1, float Arch = 1);

/// <summary>Tapered brows that lie on the face and show faintly through the fringe.</summary>
internal static class BrowMaker
{
    private static readonly Vector2 Center = new(.0450f, .1005f);

    /// <summary>From the nose outwards. An inner end that is lower than the arch looks cross.</summary>
    private static readonly Vector2[] Line = Points.Of("-20,35.6 -9,37.5 3,36.4 14,32.4 25,25.0");

    public static IEnumerable<Mesh> Make(Face face, BrowStyle style)
    {
        var strips = new FaceStrip(face);
        foreach (var side in (int[])[-1, 1])
            yield return strips.Make(
                Surface.Brow,
                side,
                Edges(0, 0),
                20,
                1,
                .0012f,
                (_, _) => Vector3.One,
                new() { [FaceShapes.Brows[side > 0 ? 0 : 1]] = Edges(.0050f, .001f) }
            );

        StripEdges Edges(float raised, float slope) =>
            along =>
            {
                var p = SplineAt(Line, along);
                p.X = -.019f + (p.X + .019f) * style.Length;
                p.Y = .0325f + (p.Y - .0325f) * style.Arch + raised + (slope + style.Slope / 1000) * (along - .5f);
                // Drawn with one stroke of a brush: it begins softly, and ends in a long tip.
                var swell = 2.5f * MathF.Pow(along, .6f) * MathF.Pow(1 - along, .8f);
                var half = new Vector2(0, style.Thickness * (.0015f * swell + .0001f));
                return (Center + p * 1.06f - half, Center + p * 1.06f + half);
            };
    }
}
