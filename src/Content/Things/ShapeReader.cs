/*
 * Turns one element of a model file into a Piece, or gives null when its kind is no basic shape.
 * Read picks a builder by the kind; the builders here fill in defaults or check the input before
 * they call Primitives for a mesh and a solid. Read then drops degenerate triangles, applies the
 * material and lastly turns the piece to its axis.
 */
namespace Tesmira.Content;

/// <summary>Reads the elements of a model file that are one basic shape.</summary>
internal static class ShapeReader
{
    private enum Axis
    {
        X,
        Y,
        Z,
    }

    /// <summary>Null for an element that is no shape.</summary>
    public static Piece? Read(ModelElement element, PieceMaterial material, float error)
    {
        var shape = element.Kind switch
        {
            "Box" => Box(element, error),
            "Ball" => Primitives.Ball(new(element.Sizes("size", 3)), error),
            "Cylinder" => Cylinder(element, error),
            "Torus" => Primitives.Torus(element.Size("size"), element.Size("thick"), error),
            "Lathe" => Lathe(element, error),
            "Plate" => Primitives.Plate(Contour.Read(element, error), element.Size("thick"), element.Number("round", element.Size("thick")), error),
            "Tube" => Tube(element, error),
            "Sheet" => Primitives.Sheet(new(element.Sizes("size", 2))),
            _ => default,
        };
        // An unknown kind leaves the default tuple, whose mesh is null, so the pattern fails.
        // Children are checked only after this, since an element that is no shape may have some.
        if (shape is not ({ } mesh, { } solid))
            return null;
        if (element.Children.FirstOrDefault() is { } child)
            throw child.Fault($"Nothing can stand inside a {element.Kind}; put both into a Group.");
        if (element.Kind == "Sheet")
            material = material with { Picture = element.Path("picture"), Outline = 0 };
        // The cross product's length is twice the triangle's area, so the limit grows with the
        // square of the error: an error of 0.01 gives 1e-8.
        var tiny = error * error * 1e-4f;
        var piece = new Piece(mesh.Without((a, b, c) => Vector3.Cross(b - a, c - a).Length() < tiny).Each(material.Apply), solid, material);
        // Round shapes are built around Y, flat ones face Z. The Y case of flat ones swaps Y and
        // Z, because a quarter turn would negate one of the two.
        return element.Kind switch
        {
            "Cylinder" or "Torus" or "Lathe" => element.Choice("axis", Axis.Y) switch
            {
                Axis.X => piece.Transformed(Matrix4x4.CreateRotationZ(-MathF.PI / 2)),
                Axis.Z => piece.Transformed(Matrix4x4.CreateRotationX(MathF.PI / 2)),
                _ => piece,
            },
            "Plate" or "Sheet" => element.Choice("axis", Axis.Z) switch
            {
                Axis.X => piece.Transformed(Matrix4x4.CreateRotationY(-MathF.PI / 2)),
                Axis.Y => piece.Transformed(new Matrix4x4(1, 0, 0, 0, 0, 0, 1, 0, 0, 1, 0, 0, 0, 0, 0, 1)),
                _ => piece,
            },
            _ => piece,
        };
    }

    private static (Mesh, Solid) Box(ModelElement element, float error)
    {
        var size = element.Sizes("size", 3);
        return Primitives.Box(new(size), element.Number("round", size.Min() * .2f), error);
    }

    private static (Mesh, Solid) Cylinder(ModelElement element, float error)
    {
        // Without "top" both ends are equally wide. The rounding defaults to a fifth of the
        // smaller size: "1 2" gives 0.2.
        var size = element.Sizes("size", 2);
        return Primitives.Cylinder(size[0], element.Number("top", size[0]), size[1], element.Number("round", size.Min() * .2f), error);
    }

    private static (Mesh, Solid) Lathe(ModelElement element, float error)
    {
        // The small tolerance lets a corner on the axis pass when rounding has put it just below
        // 0.
        var outline = Contour.Read(element, error);
        return outline.Any(corner => corner.X < -1e-6f)
            ? throw element.Fault("The X of a lathe's path is the distance from its axis, never below 0.")
            : Primitives.Lathe(outline, element.Number("round", 6 * error), error);
    }

    private static (Mesh, Solid) Tube(ModelElement element, float error)
    {
        var numbers = element.Numbers("points");
        var thick = element.Numbers("thick");
        Vector3[] points = numbers.Length % 3 == 0 ? [.. numbers.Chunk(3).Select(point => new Vector3(point))] : [];
        // A count that is no multiple of three gave an empty array and fails here too. The length
        // is tested first, as an empty array cannot be sliced from 1. Only neighbours must differ,
        // so a tube may return to its start.
        if (points.Length < 2 || points.Zip(points[1..]).Any(pair => pair.First == pair.Second))
            throw element.Fault("\"points\" are two or more different ones, as \"0 0 0, 0 1 0\".");
        return thick.Length > 0 && thick.Max() > 0 ? Primitives.Tube(points, thick, error) : throw element.Fault("Tube needs \"thick\".");
    }
}
