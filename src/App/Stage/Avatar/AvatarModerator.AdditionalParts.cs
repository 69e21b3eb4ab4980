namespace Tesmira.Features;

// Items that a feature puts on over every look, such as a uniform.
public sealed partial class AvatarModerator
{
    private readonly Dictionary<Original, AdditionalPartsSet[]> _additionalPartsSets = [];

    /// <summary>From the next load on, looks of that body wear these items too, in place of any that were registered before.</summary>
    public void RegisterAdditionalPartsSets(Original original, IEnumerable<AdditionalPartsSet> partsSets) =>
        _additionalPartsSets[original] = [.. partsSets];

    public void ClearAdditionalPartsSetsAll() => _additionalPartsSets.Clear();

    /// <summary>The parts with the registered items put on, by the closet's rules.</summary>
    public IReadOnlyList<Part> GetMergedParts(IReadOnlyList<Part> baseParts)
    {
        var original = ClosetUtil.GetOriginalFromParts(baseParts);
        if (!_additionalPartsSets.TryGetValue(original, out var additional) || _partsMasterService.Master is not { } master)
            return baseParts;
        var worn = baseParts.ToLookup(part => part.PartsSetId);
        var selected = worn.Select(group => master.FindPartsSetById(group.Key)).OfType<PartsSet>().ToList();
        var colorIds = new Dictionary<int, string>();
        foreach (var (id, colorId) in additional)
            if (master.FindPartsSetById(id) is { } set)
            {
                colorIds[id] = colorId;
                selected = ClosetPartsSetsUpdateRule.UpdateSelectedPartsSets(master, original, selected, set, false, false, []);
            }
        List<Part> merged =
        [
            .. selected.SelectMany(set => colorIds.TryGetValue(set.Id, out var colorId) ? InColor(set, colorId) : worn[set.Id]),
            .. baseParts.Where(part => master.FindPartsSetById(part.PartsSetId) is null),
        ];
        PartsMasterService.FillEmptySlots(master, original, merged);
        return merged;
    }

    private static IEnumerable<Part> InColor(PartsSet set, string colorId) =>
        set.Parts.Select(part => part.Colored(SelectColor.OriginalSelection(set.GetColorHtmlString(colorId) ?? "", colorId)));
}
