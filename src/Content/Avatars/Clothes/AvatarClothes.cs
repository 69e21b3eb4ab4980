/*
 * Maps recipe names to the methods that build clothes, shoes and bare hands. A recipe takes the
 * body's pieces and the item's name and returns drafts of parts; the base class gets at them
 * through the overridden Recipes property.
 */
namespace Tesmira.Content;

/// <summary>Clothes and shoes, and what is worn where nothing is chosen.</summary>
internal sealed class AvatarClothes : AvatarParts
{
    /// <summary>
    /// With this indexer form a repeated name replaces the earlier recipe without an error, so a
    /// new entry needs a name that is not in the list yet.
    /// </summary>
    protected override IReadOnlyDictionary<string, Recipe> Recipes { get; } =
        new Dictionary<string, Recipe>
        {
            ["Hands"] = BareHands,
            ["Vest"] = Vest.Make,
            ["PlainShorts"] = Trousers.Plain,
            ["PlainTee"] = TeeShirt.Plain,
            ["HeartTee"] = TeeShirt.WithHeart,
            ["StripedTee"] = TeeShirt.Striped,
            ["Hoodie"] = Hoodie.Make,
            ["Sailor"] = Blouse.Sailor,
            ["Polo"] = Blouse.Polo,
            ["Bomber"] = Jacket.Bomber,
            ["PleatedSkirt"] = Skirt.Pleated,
            ["Jeans"] = Trousers.Jeans,
            ["Joggers"] = Trousers.Joggers,
            ["Shorts"] = Trousers.Shorts,
            ["Dress"] = Dress.Make,
            ["Suit"] = Suit.Make,
            ["Sneakers"] = Shoes.Sneakers,
            ["Loafers"] = Shoes.Loafers,
            ["Boots"] = Shoes.Boots,
            ["DottedTee"] = TeeShirt.Dotted,
            ["CatTee"] = TeeShirt.WithCat,
            ["Sweater"] = Sweater.Nordic,
            ["Argyle"] = Sweater.Argyle,
            ["Tracksuit"] = Sweater.Tracksuit,
            ["FlaredSkirt"] = Skirt.Flared,
            ["Culottes"] = Trousers.Culottes,
            ["DottedDress"] = Dress.Dotted,
            ["HighTops"] = Shoes.HighTops,
            ["Slippers"] = Shoes.Slippers,
            ["Heels"] = Shoes.Heels,
        };

    /// <summary>
    /// The body's own hand meshes go in uncut, one part for each hand.
    /// </summary>
    private static IEnumerable<PartDraft> BareHands(BodyPieces body, string item) =>
        [new PartDraft(body, item, "LeftHand").With(body.LeftHand), new PartDraft(body, item, "RightHand").With(body.RightHand)];
}
