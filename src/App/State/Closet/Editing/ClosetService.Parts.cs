namespace Tesmira.Features;

// The edited look as parts, for the stage.
public sealed partial class ClosetService
{
    /// <summary>The parts that the avatar is to wear, now and after every edit. Never a half-changed look.</summary>
    public Observable<AvatarPartsWithInfo> SelectedParts =>
        _look
            .Where(_ => _partsMasterService.Master is not null)
            // Another emote changes nothing that can be seen.
            .DistinctUntilChangedBy(static look => look with { SelectedAvatarEmotes = [] })
            .Select(_ => CreateValidatedParts());

    private AvatarPartsContainer FitToBody(AvatarPartsContainer look)
    {
        var worn = look.SelectedPartsSets.ToList();
        var textures = look.SelectedTextures.ToList();
        return _partsMasterService.Master is { } master && ClosetUtil.ConvertOriginalIfNeeded(master, worn, OriginalOf(look), textures)
            ? look with
            {
                SelectedPartsSets = worn,
                SelectedTextures = textures,
            }
            : look;
    }

    private AvatarPartsWithInfo CreateValidatedParts()
    {
        var look = _look.Value;
        if (look.SelectedPartsSets.Count == 0 || look.SelectedTextures.Count == 0)
            return default;
        var chosen = look.SelectedPartsSets.SelectMany(PartsOf).ToList();
        // A mixed skin colour is named by its value, but the head's texture is found by a name of the palette.
        var skin = look.SelectedSkinColor;
        var parts = Part.FillSkinColorAndBodyShape(
            DefaultsBeside(chosen).Concat(chosen),
            skin.TextureName.StartsWith('#') ? SelectColor.OriginalSelection(skin.BarColor, "0002") : skin,
            look.BustSize,
            look.Tall
        );
        return new AvatarPartsWithInfo(GetCurrentAvatarName(), SelectedId, parts);
    }

    /// <summary>What the avatar wears in slots that may not be empty and for which nothing was chosen.</summary>
    private IEnumerable<Part> DefaultsBeside(IReadOnlyList<Part> chosen) =>
        Master
            .GetPartListById(Slot.DefaultPartsIdDictionary(OriginalOf(_look.Value)).Select(static slot => slot.Value))
            .Where(part => Part.GetPartBySlot(part.Slot, chosen) is null);

    private IEnumerable<Part> PartsOf(PartsSet set)
    {
        if (FindTextureOf(set) is not { } color)
            return [];
        var adjusted = set.AdjusterSettings.IsAdjustable
            ? _look.Value.SelectedAdjustedTransforms.FirstOrDefault(entry => entry.PartsSetId == set.Id)
            : null;
        return set.Parts.Select(part =>
            part.Colored(color.Texture) with
            {
                PartsSetId = set.Id,
                AdjustedTransform = adjusted ?? part.AdjustedTransform,
            }
        );
    }
}
