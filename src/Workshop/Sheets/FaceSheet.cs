/*
 * Dresses one mannequin for each entry of Faces in a single studio and photographs them in turn,
 * with one row for each expression and then two rows of hands. All of them share the studio, so
 * just the one being photographed is active. Everything goes into one picture, named after Name,
 * which BodySheets also matches against the user's words.
 */
using System.Reflection;
using Tesmira.Avatars;
using Tesmira.Content;

namespace Tesmira.Workshop;

/// <summary>Each expression on several faces, and gestures of the hand from near.</summary>
internal static class FaceSheet
{
    public const string Name = "faces";

    private const int Size = 260;

    /// <summary>
    /// Runs straight from (0, 0) to (1, 1), so a weight of .3 stays .3.
    /// </summary>
    private static readonly Curve Straight = new(new CurveKey(0, 0, 1, 1), new CurveKey(1, 1, 1, 1));

    /// <summary>The face while nothing happens.</summary>
    private static readonly FaceExpression Calm = new(.75f);

    /// <summary>All mouths, and brows and eyes of several kinds.</summary>
    private static readonly (string Body, string Items)[] Faces =
    [
        ("F001", "Ha0003:6 FM0001"),
        ("M001", "Ha0002:4 FM0001"),
        ("F001", "Ha0004:8 FM0002"),
        ("F001", "Ha0008:3 FM0003"),
        ("M001", "Ha0006:2 FM0004"),
        ("F001", "Ha0001:5 FM0005"),
    ];

    private static readonly string[] Gestures = ["VSign", "ThumbsUp", "Kiss", "Hello", "Gassho", "Think"];

    public static void Save(ProjectFolder project, string folder)
    {
        var sheet = new Sheet();
        // Read by reflection, so a new public static field of FaceExpression becomes a row by
        // itself; one of another type would fail at the cast.
        var expressions = typeof(FaceExpression)
            .GetFields(BindingFlags.Public | BindingFlags.Static)
            .Select(static field => (field.Name, (FaceExpression)field.GetValue(null)!))
            .Prepend((nameof(Calm), Calm));
        using var studio = new Studio(project, Size, Size);
        var mannequins = Faces.Select(face => studio.Dress(face.Body, "0002", $"{face.Items} To0004 Bo0004 Sh0001")).ToList();
        mannequins.ForEach(static mannequin => mannequin.Body.Active = false);
        foreach (var (name, expression) in expressions)
        {
            sheet.BeginRow(name);
            foreach (var mannequin in mannequins)
            {
                mannequin.Body.Active = true;
                // Starts from zero for each face, so nothing of the row before lingers.
                var weights = BlendShapeLocation.DictionaryZero();
                expression.ApplyTo(weights);
                mannequin.Body.GetBelow<FaceShapeChanger>()!.SetExpressionBlendShapes(weights, Straight, Straight);
                sheet.Add(studio.Photograph(mannequin.Head + new Vector3(0, .10f, 0), .30f, 12, 0, new Color(.87f, .89f, .96f)));
                mannequin.Body.Active = false;
            }
        }
        // Relies on Faces beginning with one F001 and one M001; the motion's body below is chosen
        // by that order.
        foreach (var mannequin in mannequins.Take(2))
        {
            sheet.BeginRow("Hands");
            mannequin.Body.Active = true;
            foreach (var gesture in Gestures)
            {
                mannequin.Play(studio.Motion(gesture, mannequin == mannequins[0] ? "F001" : "M001"), AvatarAnimationLayer.FullBody);
                studio.Simulate(1);
                // The hand is looked up after the simulation, since the gesture has moved it.
                sheet.Add(studio.Photograph(mannequin.PositionOf("RightHandMiddle1"), .24f, 0, 0, new Color(.87f, .89f, .96f)));
            }
            mannequin.Body.Active = false;
        }
        sheet.Save(Path.Combine(folder, $"{Name}.png"));
        // Only now, as each mannequin serves in many rows; the studio itself goes after them, when
        // the method ends.
        mannequins.ForEach(static mannequin => mannequin.Dispose());
    }
}
