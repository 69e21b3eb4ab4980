/*
 * Turns a model file into a tree of shapes and follows its references to other model files. The
 * public Read picks the error from the detail and starts ReadFile, which settles the colour roles
 * and passes the root to the private Read. That one handles what elements have in common and
 * recurses through Make and ReadInside, or through Repeat for copies; Use goes back to ReadFile
 * for another file. The immutable Scope carries material, error, roles and open files downwards,
 * so a change for one element does not reach its siblings.
 */
using System.Collections.Immutable;

namespace Tesmira.Content;

/// <summary>How near a model is seen: held in the hand, standing in a room, or as scenery.</summary>
internal enum ModelDetail
{
    Small,
    Medium,
    Large,
}

/// <summary>A model as its file describes it. Surfaces deviate from their true shape by at most the error.</summary>
internal sealed record ModelDraft(ShapeGroup Shapes, float Error, float OcclusionReach, bool Stands);

/// <summary>Reads a model file and those that it uses. docs/content.md describes the elements.</summary>
internal sealed class ModelReader(ProjectFolder project, Palette palette)
{
    /// <summary>What an element hands down to those inside it.</summary>
    private sealed record Scope(PieceMaterial Material, float Error, ImmutableDictionary<string, string> Roles, ImmutableList<string> Files);

    public ModelDraft Read(ModelName name)
    {
        var root = new ModelElement(Xml.Read(project, name.Source));
        var (error, reach) = root.Choice("detail", ModelDetail.Small) switch
        {
            ModelDetail.Small => (.0005f, .03f),
            ModelDetail.Medium => (.0018f, .13f),
            _ => (.007f, .45f),
        };
        var shapes = ReadFile(name, root, new Scope(new PieceMaterial(Vector3.One), error, [], []), []);
        return shapes.AllPieces.Any()
            ? new ModelDraft(shapes, error, reach, root.Text("stands") == "true")
            : throw root.Fault("The model has no shape.");
    }

    /// <param name="namer">The element that gets the fault if there is no such variant.</param>
    private ShapeGroup ReadFile(ModelName name, ModelElement namer, Scope scope, ImmutableDictionary<string, string> given)
    {
        var root = new ModelElement(Xml.Read(project, name.Source));
        if (root.Kind != "Model")
            throw root.Fault("A model file begins with <Model>.");
        // Only the outermost file's are used, but every model file may have them: once read, they are no fault.
        root.Text("detail");
        root.Text("stands");
        var roles = RolesOf(root, []);
        if (name.Variant != null)
        {
            // The filter reads the name on the same wrapper that is kept, so CheckAllRead below
            // knows of it. ReadInside skips a model's variants, so the chosen one is checked here.
            var variant =
                root.Children.FirstOrDefault(child => child.Kind == "Variant" && child.Text("name") == name.Variant)
                ?? throw namer.Fault($"{name.Source} has no variant \"{name.Variant}\".");
            roles = OverrideColors(roles, RolesOf(variant, []), variant);
            variant.CheckAllRead();
        }
        // Later colours win: the file's own, then the variant's, then those given by a Use. The
        // file is added only for what lies inside it, so siblings may use the same model.
        scope = scope with { Roles = OverrideColors(roles, given, namer), Files = scope.Files.Add(name.Source) };
        return Read(root, scope);
    }

    private ShapeGroup Read(ModelElement element, Scope scope)
    {
        var scale = new Vector3(element.Sizes("scale", 3, 1));
        // Vectors are multiplied as rows, so the scale comes first, then the turn, then the move.
        var transform =
            Matrix4x4.CreateScale(scale)
            * Matrix4x4.CreateFromQuaternion(Engine.Rotations.FromAngles(element.Vector("angles")))
            * Matrix4x4.CreateTranslation(element.Vector("at"));
        var material = scope.Material with
        {
            Finish = element.Choice("finish", scope.Material.Finish),
            Outline = element.Number("outline", scope.Material.Outline),
        };
        PieceMaterial[] materials =
        [
            .. element.Words("color").Select(name => material with { Color = ColorOf(name, element, scope) }).DefaultIfEmpty(material),
        ];
        // A scale of 10 magnifies deviations tenfold, so an error of .0005 becomes .00005 inside.
        // With an uneven scale the longest axis decides.
        scope = scope with { Material = materials[0], Error = scope.Error / new Bounds(default, scale).Longest };

        var shapes =
            Repeats.Of(element) is { } transforms ? Repeat(element, scope, materials, transforms)
            : materials.Length == 1 ? Make(element, scope)
            : throw element.Fault("Only a Mirror, Row, Ring or Scatter takes several colours.");
        shapes = Warps.Apply(element, shapes, scope.Error);
        if (
            (
                element.Kind is "Part" or "Locator" ? element.Required("name")
                : element.Kind == "Use" ? element.Text("name")
                : null
            ) is
            { } name
        )
            shapes = new ShapeGroup { Parts = [new NamedPart(name, Matrix4x4.Identity, shapes)] };
        // Must stay behind the last read of an attribute, including those in Make, or valid
        // attributes would be reported as unknown.
        element.CheckAllRead();
        return shapes.Transformed(transform);
    }

    private ShapeGroup Make(ModelElement element, Scope scope) =>
        element.Kind switch
        {
            "Model" or "Group" or "Part" or "Locator" or "Paint" => ReadInside(element, scope),
            "Use" => Use(element, scope),
            "Blend" or "Cut" => new() { Pieces = [Combine(element, scope)] },
            "Spine" => new() { Spine = ReadSpine(element) },
            "Wave" => new() { Waves = [ReadWave(element)] },
            _ => new()
            {
                Pieces = [ShapeReader.Read(element, scope.Material, scope.Error) ?? throw element.Fault($"There is no element {element.Kind}.")],
            },
        };

    private ShapeGroup ReadInside(ModelElement element, Scope scope)
    {
        var shapes = new ShapeGroup();
        // Order matters: a Paint changes only what this loop has gathered so far, so shapes after
        // it keep their colours.
        foreach (var child in element.Children.Where(child => child.Kind != "Variant" || element.Kind != "Model"))
            shapes = child.Kind == "Paint" ? Paint(shapes, child, scope) : shapes.Add(Read(child, scope));
        return shapes;
    }

    /// <summary>The shapes inside a Paint are not seen: they colour the shapes before the Paint wherever they reach.</summary>
    private ShapeGroup Paint(ShapeGroup shapes, ModelElement paint, Scope scope)
    {
        // Read before the brushes, because Read ends with the check for unread attributes.
        var soft = paint.Number("soft", 0);
        // The brushes work one after another, so a later one paints over an earlier one. Pieces
        // whose bounds miss the brush, widened by the soft border, stay as they are.
        foreach (var brush in Read(paint, scope).AllPieces)
            shapes = shapes.Changed(piece =>
                piece.Bounds.Intersects(brush.Bounds.Expanded(soft)) ? Csg.Paint(piece, brush.Solid, brush.Material, soft, scope.Error) : piece
            );
        return shapes;
    }

    private ShapeGroup Repeat(ModelElement element, Scope scope, PieceMaterial[] materials, IReadOnlyList<Matrix4x4> transforms)
    {
        // The content is read once per distinct material, not per copy; without Distinct, a colour
        // named twice would be a duplicate key. Copies take the colours in turn: of five copies
        // with two colours, 0, 2 and 4 get the first.
        var originals = materials.Distinct().ToDictionary(material => material, material => ReadInside(element, scope with { Material = material }));
        return transforms
            .Index()
            .Aggregate(new ShapeGroup(), (all, copy) => all.Add(originals[materials[copy.Index % materials.Length]].Transformed(copy.Item)));
    }

    private Piece Combine(ModelElement element, Scope scope)
    {
        // Csg makes a new mesh from the solids, so colours painted on a child's mesh would be
        // lost.
        if (element.Children.FirstOrDefault(child => child.Kind == "Paint") is { } paint)
            throw paint.Fault($"Paint comes after a {element.Kind}, not inside it.");
        var pieces = ReadInside(element, scope).AllPieces.ToList();
        // The error is already scaled here. At small detail and without scaling, the default
        // radius is 10 * .0005 = .005.
        var radius = element.Size("radius", 10 * scope.Error);
        if (pieces.Count < 2)
            throw element.Fault($"{element.Kind} needs two shapes or more.");
        // For a Cut the order counts: the first piece is carved, and the others are its cutters.
        var combined = element.Kind == "Blend" ? Csg.Blend(pieces, radius, scope.Error) : Csg.Cut(pieces[0], pieces[1..], radius, scope.Error);
        return combined.Mesh.Triangles > 0 ? combined : throw element.Fault($"Nothing is left of this {element.Kind}.");
    }

    /// <summary>Without a name, the used model stands still and merges with the rest; with one it keeps its parts, locators and movement.</summary>
    private ShapeGroup Use(ModelElement element, Scope scope)
    {
        var path = element.Required("model");
        var name = ModelName.Find(project, element.Path("model")!) ?? throw element.Fault($"There is no model {path}.");
        // Without this test a model that reaches itself would recurse without end. Only the file
        // is compared, so one variant cannot use another of the same file.
        if (scope.Files.Contains(name.Source))
            throw element.Fault($"The model {path} is part of itself.");
        // Colours given on the Use are resolved against the outer roles: with body=coral outside,
        // shell=body hands the inner file shell=coral.
        var used = ReadFile(name, element, scope, RolesOf(element, scope.Roles));
        return (element.Text("name") != null ? used : new ShapeGroup { Pieces = [.. used.AllPieces] }).Add(ReadInside(element, scope));
    }

    private static Spine ReadSpine(ModelElement element) =>
        new Spine(element.Vector("from", null), element.Vector("to", null), element.Count("bones", 32, 4)) is var spine && spine.From != spine.To
            ? spine
            : throw element.Fault("A spine's ends are different points.");

    private static Wave ReadWave(ModelElement element) =>
        new(element.Text("clip") ?? "Idle", element.Vector("turn"), element.Vector("move"), element.Size("seconds", 2), element.Number("phase", 0));

    /// <summary>
    /// A role wins over a palette colour of the same name; a name that is no role goes to the
    /// palette unchanged.
    /// </summary>
    private Vector3 ColorOf(string name, ModelElement element, Scope scope) => palette.Color(scope.Roles.GetValueOrDefault(name, name), element.Xml);

    /// <summary>Reads colors="body=coral belly=cream"; a colour may be one of the outer roles.</summary>
    private ImmutableDictionary<string, string> RolesOf(ModelElement element, ImmutableDictionary<string, string> outer)
    {
        ImmutableDictionary<string, string> roles = [];
        foreach (var word in element.Words("colors"))
        {
            if (word.Split('=') is not [var role, var color])
                throw element.Fault($"\"colors\" reads like \"body=coral belly=cream\", not \"{word}\".");
            roles = roles.SetItem(role, outer.GetValueOrDefault(color, color));
            palette.Hex(roles[role], element.Xml);
        }
        return roles;
    }

    /// <summary>
    /// Changes may only replace roles that the model declares. Min gives null for an empty sequence
    /// of strings, which here means that no name is unknown.
    /// </summary>
    private static ImmutableDictionary<string, string> OverrideColors(
        ImmutableDictionary<string, string> roles,
        ImmutableDictionary<string, string> changes,
        ModelElement changer
    ) =>
        changes.Keys.Except(roles.Keys).Min() is { } unknown
            ? throw changer.Fault($"The model has no colour \"{unknown}\".")
            : roles.SetItems(changes);
}
