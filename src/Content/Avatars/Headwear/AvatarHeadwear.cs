/*
 * Maps each headwear item's name to the method that builds its parts. The three glasses share one
 * Make method and differ only in the numbers their instance holds.
 */
namespace Tesmira.Content;

/// <summary>Hats, headphones and glasses.</summary>
internal sealed class AvatarHeadwear : AvatarParts
{
    protected override IReadOnlyDictionary<string, Recipe> Recipes { get; } =
        new Dictionary<string, Recipe>
        {
            ["CatHeadphones"] = CatHeadphones.Make,
            ["Beanie"] = Hats.Beanie,
            ["Cap"] = Hats.Cap,
            ["RoundGlasses"] = new Glasses().Make,
            ["SquareGlasses"] = new Glasses(.0028f, 4.5f, .0250f).Make,
            ["CatEyeGlasses"] = new Glasses(.0026f, 2.8f, .0255f, .011f).Make,
        };
}
