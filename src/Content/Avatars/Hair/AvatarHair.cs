/*
 * Maps each item name to a recipe that, when run, calls one HairStyles function and returns the
 * single part it builds, either as it comes or, for the last three names, rebuilt as a wig.
 */
namespace Tesmira.Content;

/// <summary>Hair and wigs.</summary>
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
            ["Medium"] = Style(HairStyles.Medium),
            ["Buns"] = Style(HairStyles.Buns),
            ["ShortSwept"] = Style(HairStyles.ShortSwept),
            ["LowTails"] = Style(HairStyles.LowTails),
            ["Wavy"] = Wig(HairStyles.Wavy),
            ["Ringlets"] = Wig(HairStyles.Ringlets),
            ["Chignon"] = Wig(HairStyles.Chignon),
        };

    private static Recipe Style(Func<BodyPieces, string, PartDraft> make) => (body, item) => [make(body, item)];

    /// <summary>A wig is a style that is worn in place of the hair, in the hair's colours.</summary>
    private static Recipe Wig(Func<BodyPieces, string, PartDraft> make) =>
        (body, item) =>
        {
            var hair = make(body, item);
            // The pieces carry bone numbers of the hair's skeleton and the chains name its bones,
            // so the wig must take over that same skeleton. Locators and chains are added
            // separately, otherwise the long bones would be there with nothing to swing them.
            var wig = new PartDraft(body, item, "Wig", hair.Skeleton).With(hair.Pieces);
            wig.Locators.AddRange(hair.Locators);
            wig.Chains.AddRange(hair.Chains);
            return [wig];
        };
}
