/*
 * Draws the textures of many materials into shared atlases and points the meshes at them.
 * ReduceMaterialAsync lists each material of each renderer as a Slot, sets aside shirts and the
 * scrolling textures to be kept, and groups the rest by atlas name and transparency. MergeAsync
 * then packs one group, copies its texels, registers one new material and rewrites the UVs and
 * material lists of the renderers. Slots that match no atlas keep their material.
 */
using System.Text.RegularExpressions;

namespace Tesmira.Avatars;

/// <summary>Merges materials into atlases: one each for head, body and accessories, and the same again for transparent materials.</summary>
internal sealed partial class VrmMaterialReducer(AvatarCopy avatar, int textureSize)
{
    private const string FaceAtlas = "Atlas_Face";

    /// <summary>If too many materials scroll, those of these items stop first. Where a locator is named, only items worn there count.</summary>
    private static readonly (string Item, string? Locator)[] PartsPriority =
    [
        ("AG", Bone.AccBackWeapon2),
        ("AH", Bone.AccCenterEyeGlasses),
        ("AB", Bone.AccFrontCenterHair),
        ("He", Bone.AccBackWeapon),
        ("Wi", Bone.AccBack),
        ("To", null),
        ("SC", null),
    ];

    /// <summary>The atlas to which a mesh belongs by its name, or null.</summary>
    public static string? AtlasOf(string name, bool isSkinned) =>
        !isSkinned ? (RigidAccessory().IsMatch(name) ? "Atlas_Acc" : null)
        : Head().IsMatch(name) ? FaceAtlas
        : Body().IsMatch(name) ? "Atlas_Body"
        : SkinnedAccessory().IsMatch(name) ? "Atlas_Acc"
        : null;

    public async Task ReduceMaterialAsync(bool fillHairBaseColor, CancellationToken cancellationToken)
    {
        var slots = avatar
            .Renderers.SelectMany(renderer => renderer.SharedMaterials.Select((material, i) => new Slot(renderer, i, avatar.Surfaces[material])))
            .ToList();
        // Stays null if no hair mesh has a colour; the atlas is then filled with black.
        var hairColor = slots
            .Where(slot => slot.Name.EndsWith("Hair_Mesh"))
            .Select(slot => slot.Surface.HairColor)
            .FirstOrDefault(color => color != null);
        // One shirt material keeps its whole renderer out of the atlases, including its other
        // slots.
        var shirts = slots.Where(slot => slot.Surface.IsCostumeTshirt).Select(slot => slot.Renderer).ToHashSet();
        var groups = slots
            .Except(KeptScrolling(slots))
            .Where(slot => !shirts.Contains(slot.Renderer))
            .GroupBy(slot => (Atlas: AtlasOf(slot.Name, slot.Renderer.Owner.Get<SkinnedRenderer>() != null), slot.Surface.IsTransparent));
        foreach (var group in groups.Where(group => group.Key.Atlas != null))
        {
            var fill = fillHairBaseColor && group.Key.Atlas == FaceAtlas ? hairColor : null;
            await MergeAsync(
                group.Key.Atlas + (group.Key.IsTransparent ? "Transparent" : "Opaque"),
                [.. group],
                fill ?? Color.Black,
                cancellationToken
            );
        }
    }

    /// <summary>A texture that scrolls cannot share an atlas, so a few keep their own.</summary>
    private static List<Slot> KeptScrolling(List<Slot> slots)
    {
        // The limit is a target, not a guarantee: only items in PartsPriority are dropped, in that
        // order, until the count fits. With six scrolling slots and a limit of 5, just the first
        // match goes. A dropped slot can be merged like the others and then no longer scrolls.
        var limit = slots.Any(slot => slot.Surface.IsTransparent) ? 4 : 5;
        var kept = slots.FindAll(slot => slot.Surface.Scroll != default);
        foreach (var (item, locator) in PartsPriority)
        foreach (var slot in kept.FindAll(slot => slot.Name.StartsWith(item) && (locator == null || slot.IsWornAt(locator))))
            if (kept.Count > limit)
                kept.Remove(slot);
        return kept;
    }

    private async Task MergeAsync(string name, Slot[] slots, Color fill, CancellationToken cancellationToken)
    {
        var parts = Array.ConvertAll(slots, slot => new TextureAtlasPart(slot.Surface.Main.Width, slot.Surface.Main.Height));
        var side = ImagePacker.Pack(parts, textureSize, textureSize).Width;
        // Parts are packed at full size and drawn smaller. If the packed side is 4096 and
        // textureSize 2048, shrink is 2 and an offset of 1024 is drawn at 512.
        var shrink = side / textureSize;
        var atlas = new ImageTexture(textureSize, textureSize) { Name = name };
        var outlines = new ImageTexture(textureSize / 2, textureSize / 2) { Name = name + "_Outline" };
        await Task.Run(
            () =>
            {
                Texels.Fill(atlas, fill);
                Texels.Fill(outlines, Color.Black);
                foreach (var (slot, part) in slots.Zip(parts))
                {
                    Texels.Copy(slot.Surface.Main, atlas, part.OffsetX / shrink, part.OffsetY / shrink, shrink);
                    // Both atlases are read with the same UVs, so a part must lie at the same
                    // fraction of each: 512 of 2048 is 256 of 1024. Using the same shrink presumes
                    // an outline texture half the size of its main one.
                    Texels.Copy(slot.Surface.OutlineWidth, outlines, part.OffsetX / shrink / 2, part.OffsetY / shrink / 2, shrink);
                }
            },
            cancellationToken
        );
        // The first slot lends its remaining settings to the whole group. Scrolling is cleared, as
        // it would drag neighbouring parts into view.
        var surface = slots[0].Surface with { Name = name, Main = atlas, OutlineWidth = outlines, Scroll = default };
        var merged = surface.MakeMaterial(slots[0].Renderer.SharedMaterials[slots[0].Index]);
        // VrmWriter looks up the surface of each material it describes, so the merged one has to
        // be registered.
        avatar.Surfaces[merged] = surface;
        foreach (var ((renderer, index, _), part) in slots.Zip(parts))
        {
            var mesh = renderer.GetMesh()!;
            // Triangles share vertices, and Distinct keeps each from being moved twice. With width
            // and offset 1024 and side 4096, 0.5 becomes 0.375; a second pass would give 0.34375.
            foreach (var vertex in mesh.Parts[index].Distinct())
                mesh.Uvs[vertex] = (mesh.Uvs[vertex] * new Vector2(part.Width, part.Height) + new Vector2(part.OffsetX, part.OffsetY)) / side;
            // The list keeps its length, so the indices held by other slots of this renderer stay
            // valid.
            renderer.SharedMaterials = [.. renderer.SharedMaterials.Select((material, i) => i == index ? merged : material)];
        }
    }

    /// <summary>
    /// AtlasOf tries this before Body and SkinnedAccessory, so it wins where several match.
    /// "He1_Mesh" fits, but "Head_Mesh" does not, for want of a digit.
    /// </summary>
    [GeneratedRegex("^(FaceEyes|Eyebrows)_Mesh$|(FaceMouth|Hair)_Mesh$|^Ha|Rearhead_Mesh|_Ears_Mesh|^Ea.*_Mesh|^He[A-Z]?[0-9]+.*_[Mm]esh$")]
    private static partial Regex Head();

    [GeneratedRegex("^(To|Sh|Bo|SC|Na).*_Mesh$")]
    private static partial Regex Body();

    [GeneratedRegex("^A[a-zA-Z].*_M|^Wi.*Accessory_Mesh$|^AH")]
    private static partial Regex SkinnedAccessory();

    /// <summary>
    /// Stricter at the end than the skinned pattern: "AB_x_Mesh1" matches there but not here. Names
    /// in AH, AE or AG pass whatever follows.
    /// </summary>
    [GeneratedRegex("^A[a-zA-Z].*_M[a-zA-Z]*$|^A[HEG]")]
    private static partial Regex RigidAccessory();

    /// <summary>One material of one renderer.</summary>
    private sealed record Slot(Renderer Renderer, int Index, MToon Surface)
    {
        public string Name => Renderer.Owner.Name;

        public bool IsWornAt(string locator)
        {
            // Only the nearest "ACC_" object above counts, so an item nested in another locator
            // further down is not worn at the outer one.
            var above = Renderer.Owner.Parent;
            while (above != null && !above.Name.StartsWith("ACC_"))
                above = above.Parent;
            return above != null && above.Name == locator;
        }
    }
}
