namespace Tesmira.Features;

/// <summary>The catalogue: every item with its parts, its colours and what the user owns of it.</summary>
public sealed class PartsMaster
{
    /// <summary>Parts of items that users made get ids above this.</summary>
    private const int CreatorPartIdOffset = 1000000;
    private const string NeutralColor = "#ffffff";

    private static readonly int[] AllColorIndexes = [.. Enumerable.Range(0, PartsSet.MaxColors)];

    private readonly Dictionary<int, PartsSet> _partsSetDict;
    private readonly Dictionary<int, Part> _partDict = [];
    private readonly Dictionary<Original, HashSet<int>> _defaultPartsSetIds = [];

    public PartsMaster(Api.AvatarInternalMasterResponse message)
        : this(
            new Api.AvatarMasterResponse
            {
                PartsSets = { message.PartsSets },
                Parts = { message.Parts },
                Creators = { message.Creators },
            }
        ) { }

    public PartsMaster(Api.AvatarMasterResponse message)
        : this(
            [.. message.PartsSets.Select(set => new PartsSet(set)), .. message.Creators.Select(creator => new PartsSet(creator))],
            [.. message.Parts.Select(ToPart)]
        ) { }

    public PartsMaster(IReadOnlyList<PartsSet> partsSets, IReadOnlyList<Part> parts)
    {
        PartsSets = [.. partsSets.OrderBy(set => set.StartDate).ThenBy(set => set.Id)];
        _partsSetDict = partsSets.ToDictionary(set => set.Id);
        Parts = AssignParts(partsSets, parts);
        foreach (var part in Parts)
            _partDict[part.Id] = part;
    }

    /// <summary>All items, the oldest first.</summary>
    public IReadOnlyList<PartsSet> PartsSets { get; }

    /// <summary>All parts. Those of items that users made come last.</summary>
    public IReadOnlyList<Part> Parts { get; }

    public PartsSet? FindPartsSetById(int id) => _partsSetDict.GetValueOrDefault(id);

    public Part? FindPartById(int id) => _partDict.GetValueOrDefault(id);

    /// <summary>The known parts among these, in the same order.</summary>
    public IReadOnlyList<Part> GetPartListById(IEnumerable<int> ids) => [.. ids.Select(FindPartById).OfType<Part>()];

    public PartsSetCategory GetPartsSetCategoryById(int id) => FindPartsSetById(id)?.CategoryEnum ?? PartsSetCategory.None;

    /// <summary>Adds colours and adjustments, which come as assets. Runs once, before anybody sees the catalogue.</summary>
    public void Setup(ClosetItemParamMaster colorMaster, AdjustTransformMaster? adjusterMaster)
    {
        var colors = colorMaster.PartsSetColors.ToDictionary(entry => entry.CodeName, entry => entry.Colors);
        var adjusters = (adjusterMaster is null ? [] : adjusterMaster.GetClosetAdjusterItemList()).ToLookup(entry => entry.PartsSetCodeName);
        foreach (var set in PartsSets)
        {
            if (set.IsCreator)
                continue;
            if (colors.TryGetValue(set.CodeName, out var palette))
                set.Color = new PartsSetColor(set.CodeName, palette);
            else if (set.CategoryEnum == PartsSetCategory.AvatarEmote)
                set.Color = new PartsSetColor(set.CodeName, ColorUtil.Gray1Colors);
            if (adjusters[set.CodeName].LastOrDefault() is { } adjuster)
                set.AdjusterSettings = adjuster with { IsAdjustable = true };
        }
    }

    /// <summary>Marks what the user owns. Free items belong to everybody, in all colours.</summary>
    public void ApplyUserAcquiredStatus(IEnumerable<UserItem> items)
    {
        var owned = UserItem.CreateColorsDict(items);
        foreach (var set in PartsSets)
        {
            var colors = set.TypeEnum == PartsSetType.Free ? AllColorIndexes : owned[set.Id];
            set.Acquired = colors.Any();
            set.ClearAvailableAndAcquiredColors();
            set.UpdateAvailableAndAcquiredColors(colors);
        }
    }

    /// <summary>Lets developers choose from everything, or from all that is published.</summary>
    public void AcquireItems(bool isAll)
    {
        foreach (var set in PartsSets)
            if (isAll || (set is { ExternalUse: true, TypeEnum: not PartsSetType.Unavailable } && !AssetIdPrefix.IsCreatorBase(set.CodeName)))
            {
                set.Acquired = true;
                set.UpdateAvailableColors(AllColorIndexes);
            }
    }

    /// <summary>The item to wear instead on another body: the same one made for that body if the user owns it, else that body's default.</summary>
    public PartsSet? GetOriginalConverted(PartsSet current, Original from, Original to)
    {
        if (from == to || current.OriginalType == Original.All)
            return current;
        var counterpart = current.IsCreator ? null : PartsSets.FirstOrDefault(set => set.CodeName == OriginalUtil.ReplaceOriginal(current.CodeName));
        return counterpart is { Acquired: true } ? counterpart : GetDefaultInCategory(current.CategoryEnum, to);
    }

    /// <summary>The item that the body's first default look wears in the category, or null.</summary>
    public PartsSet? GetDefaultInCategory(PartsSetCategory category, Original original)
    {
        if (!_defaultPartsSetIds.TryGetValue(original, out var ids) && ClosetUtil.GetDefaultByOriginal(original) is [var first, ..])
        {
            ids = [.. first.PartsSets.Select(worn => worn.Id)];
            _defaultPartsSetIds[original] = ids;
        }
        return PartsSets.FirstOrDefault(set => set.CategoryEnum == category && ids?.Contains(set.Id) == true);
    }

    private IReadOnlyList<Part> AssignParts(IReadOnlyList<PartsSet> partsSets, IReadOnlyList<Part> parts)
    {
        var bySet = parts.ToLookup(part => part.PartsSetId);
        var id = CreatorPartIdOffset;
        foreach (var set in partsSets)
        {
            set.Parts = set.IsCreator ? [.. bySet[set.BasePartsSetId].Select(part => CopyForCreator(part, set))] : [.. bySet[set.Id]];
            if (set.IsCreator && FindPartsSetById(set.BasePartsSetId) is { } baseSet)
            {
                set.CodeName = baseSet.CodeName;
                set.Color?.CodeName = baseSet.CodeName;
                if (!set.ExistThumbnail)
                    set.Thumbnail = baseSet.Thumbnail;
            }
        }
        return [.. parts, .. partsSets.Where(set => set.IsCreator).SelectMany(set => set.Parts)];

        Part CopyForCreator(Part part, PartsSet creator) =>
            part with
            {
                Id = ++id,
                PartsSetId = creator.Id,
                IsCreator = true,
                VariantParams = creator.VariantParams,
            };
    }

    private static Part ToPart(Api.Part message) =>
        new()
        {
            Id = (int)message.Id,
            Name = message.Name,
            Slot = message.Slot,
            PartsSetId = (int)message.PartsSetId,
            Texture = "0001",
            Color1 = NeutralColor,
            Color2 = NeutralColor,
            Color3 = NeutralColor,
        };
}
