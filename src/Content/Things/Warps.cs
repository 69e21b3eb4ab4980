/*
 * Deforms a shape group in up to four steps, in a fixed order: puff, taper, bow, sway. Apply
 * measures the bounding box once, before the first step, so later steps still go by the undeformed
 * box. Each step replaces the captured shapes, which the next one takes up.
 */
namespace Tesmira.Content;

/// <summary>The attributes "puff", "taper", "bow" and "sway", which deform any shape or group by its bounding box.</summary>
internal static class Warps
{
    public static ShapeGroup Apply(ModelElement element, ShapeGroup shapes, float error)
    {
        var puff = element.Number("puff", 0);
        var taper = element.Size("taper", 1);
        var bow = element.Vector("bow");
        var sway = element.Number("sway", 0);
        if (puff <= -1 || sway is < 0 or > .9f)
            throw element.Fault("\"puff\" is above -1, \"sway\" from 0 to 0.9.");
        if (puff == 0 && taper == 1 && bow == default && sway == 0)
            return shapes;
        var bounds = Bounds.Of(shapes.AllPieces);
        var center = bounds.Center;
        // A flat shape has a zero extent, and Within divides by this, so each half is at least
        // error.
        var half = Vector3.Max(bounds.Size / 2, new(error));
        // Axes from thinnest to longest: half extents (3, 1, 2) give 1, 2, 0.
        int[] axes = [.. Enumerable.Range(0, 3).OrderBy(axis => half[axis])];

        // Dome reads only the two axes that aren't stretched, so the inverse finds the same
        // factor; puff above -1 keeps it positive.
        if (puff != 0)
            Stretch(p => Vector3.One.WithElement(axes[0], 1 + puff * Dome(p[axes[1]]) * Dome(p[axes[2]])));
        if (taper != 1)
            Stretch(p => new Vector3(Lerp(1, taper, Clamp01(p.Y / 2 + .5f))) with { Y = 1 });
        if (bow != default)
            shapes = shapes.Changed(piece => piece.Warped(point => point + Bowed(point), point => point - Bowed(point), error));
        if (sway > 0)
            shapes = shapes.Changed(piece => piece.With(piece.Mesh.Copy().Each(Swaying)));
        return shapes;

        static float Dome(float at) => MathF.Max(0, 1 - at * at);

        Vector3 Within(Vector3 point) => (point - center) / half;

        Vector3 Bowed(Vector3 point) => bow * (1 - MathF.Pow(Within(point)[axes[2]], 2));

        void Stretch(Func<Vector3, Vector3> factor) =>
            shapes = shapes.Changed(piece =>
                piece.Warped(
                    point => center + (point - center) * factor(Within(point)),
                    point => center + (point - center) / factor(Within(point)),
                    error
                )
            );

        // No sway at the element's origin, the full sway at its far end.
        Vertex Swaying(Vertex vertex)
        {
            var farthest = Vector3.Max(Vector3.Abs(bounds.Low), Vector3.Abs(bounds.High)).LengthSquared();
            // The whole part of Group is kept and the sway goes into the fraction, which at 0.9 or
            // less can't reach the next whole number.
            return vertex with { Group = MathF.Floor(vertex.Group) + sway * Clamp01(vertex.Position.LengthSquared() / farthest) };
        }
    }
}
