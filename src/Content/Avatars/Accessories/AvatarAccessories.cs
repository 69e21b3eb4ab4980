/*
 * Maps the name of each accessory to a recipe that turns a body and an item into part drafts. On
 * and Pair wrap functions that make meshes, and these run when a recipe is called, not when the
 * table is built.
 */
namespace Tesmira.Content;

/// <summary>What is worn on ears, wrists, nails, back and hips.</summary>
internal sealed class AvatarAccessories : AvatarParts
{
    protected override IReadOnlyDictionary<string, Recipe> Recipes { get; } =
        new Dictionary<string, Recipe>
        {
            ["Pearls"] = Pair(Jewellery.Pearl),
            ["Hoops"] = Pair(Jewellery.Hoop),
            ["StarDrops"] = Pair(Jewellery.StarDrop),
            ["Watch"] = On("ACC_LeftWrist", Jewellery.Watch),
            ["Beads"] = On("ACC_RightWrist", Jewellery.Beads),
            ["Scrunchie"] = On("ACC_RightWrist", Jewellery.Scrunchie),
            ["Backpack"] = On("ACC_Back", BackWear.Backpack, BackWear.BackpackCollider),
            ["Wings"] = On("ACC_Back", BackWear.Wings, BackWear.WingsCollider),
            ["CatTail"] = On("ACC_Hips", BackWear.CatTail),
            ["Polish"] = new Nails().Make,
            ["CandyNails"] = new Nails(Colors: 4).Make,
            ["LongNails"] = new Nails(Overhang: .008f).Make,
        };

    /// <summary>
    /// Makes one part on one slot. Without colliders the array is empty and nothing is added.
    /// </summary>
    private static Recipe On(string slot, Func<Mesh[]> make, params SpringBoneCollider[] colliders) =>
        (body, item) =>
        {
            var part = new PartDraft(body, item, slot).With(make());
            part.Colliders.AddRange(colliders);
            return [part];
        };

    /// <summary>
    /// The maker draws the left earring only. It runs once for each ear, and the second result is
    /// mirrored piece by piece for the right.
    /// </summary>
    private static Recipe Pair(Func<Mesh[]> left) =>
        (body, item) =>
            [
                new PartDraft(body, item, "ACC_LeftEar").With(left()),
                new PartDraft(body, item, "ACC_RightEar").With(left().Select(piece => piece.Mirror())),
            ];
}
