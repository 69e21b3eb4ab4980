namespace Tesmira.Content;

internal sealed class AvatarHeadwear : AvatarParts
{
    protected override IReadOnlyDictionary<string, Recipe> Recipes { get; } =
        new Dictionary<string, Recipe>
        {
            ["CatHeadphones"] = CatHeadphones.Make,
            ["Beanie"] = Hats.Beanie,
            ["Cap"] = Hats.Cap,
            ["RoundGlasses"] = RoundGlasses.Make,
        };
}
