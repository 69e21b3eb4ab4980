/*
 * Maps the names of head parts to the recipes that build them. The table is filled when an
 * instance is created, but a mesh is made when a recipe is called with a body and an item.
 * Variants share a builder and differ in settings: ears through an Ears record each, eyes and
 * brows through a style that the two helpers bind to a recipe.
 */
namespace Tesmira.Content;

/// <summary>Heads without hair: skull, ears, eyes, brows and mouth.</summary>
internal sealed class AvatarHeads : AvatarParts
{
    /// <summary>
    /// A new look needs just a new entry here. Of the ears, ElfEars alone sets Point, which also
    /// gives them bones and a spring chain. SoftBrows and ClearEyes use the plain styles.
    /// </summary>
    protected override IReadOnlyDictionary<string, Recipe> Recipes { get; } =
        new Dictionary<string, Recipe>
        {
            ["Rearhead"] = HeadParts.Rearhead,
            ["Ears"] = new Ears().Make,
            ["RoundEars"] = new Ears(Size: 1.2f).Make,
            ["ElfEars"] = new Ears(Point: .085f).Make,
            ["Mouth"] = HeadParts.Mouth,
            ["ClearEyes"] = Eyes(new()),
            ["GentleEyes"] = Eyes(
                new()
                {
                    Tilt = -5,
                    Height = 1.03f,
                    Lashes = .85f,
                    Smiling = true,
                }
            ),
            ["BrightEyes"] = Eyes(
                new()
                {
                    Tilt = 6,
                    Width = .98f,
                    Height = .90f,
                    Lashes = 1.15f,
                    Pupil = Pupil.Star,
                }
            ),
            ["CalmEyes"] = Eyes(
                new()
                {
                    Tilt = 3,
                    Width = .97f,
                    Height = .82f,
                    Lashes = .8f,
                }
            ),
            ["SweetEyes"] = Eyes(
                new()
                {
                    Tilt = -2,
                    Width = 1.04f,
                    Height = 1.08f,
                    Lashes = 1.1f,
                    Smiling = true,
                    Pupil = Pupil.Heart,
                }
            ),
            ["SharpEyes"] = Eyes(
                new()
                {
                    Tilt = 9,
                    Width = 1.03f,
                    Height = .76f,
                    Lashes = 1.25f,
                }
            ),
            ["StraightBrows"] = Brows(new(1, 1.3f, 1.05f, .2f)),
            ["DotBrows"] = Brows(new(2, 2.8f, .36f, .5f)),
            ["SoftBrows"] = Brows(new()),
            ["BoldBrows"] = Brows(new(3.5f, 1.7f, .95f, .8f)),
            ["RoundBrows"] = Brows(new(-3, 1.15f, .72f, 1.5f)),
        };

    /// <summary>
    /// A recipe takes a body and an item, so the style is captured here, and each call of the
    /// recipe reuses it.
    /// </summary>
    private static Recipe Eyes(EyeStyle style) => (body, item) => HeadParts.Eyes(body, item, style);

    private static Recipe Brows(BrowStyle style) => (body, item) => HeadParts.Brows(body, item, style);
}
