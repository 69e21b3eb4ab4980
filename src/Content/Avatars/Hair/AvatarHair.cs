namespace Tesmira.Content;

internal sealed class AvatarHair : AvatarParts
{
    protected override IReadOnlyDictionary<string, Recipe> Recipes { get; } =
        new Dictionary<string, Recipe>
        {
            ["Long"] = Style(HairStyles.Long),
            ["Bob"] = Style(HairStyles.Bob),
            ["TwinTails"] = Style(HairStyles.TwinTails),
            ["Ponytail"] = Style(HairStyles.Ponytail),
            ["ShortWild"] = Style(HairStyles.ShortWild),
            ["ShortNeat"] = Style(HairStyles.ShortNeat),
        };

    private static Recipe Style(Func<BodyPieces, string, PartDraft> make) => (body, item) => [make(body, item)];
}
