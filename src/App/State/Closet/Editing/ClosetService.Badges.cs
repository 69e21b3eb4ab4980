namespace Tesmira.Features;

// Which items are new to the user, and what is reported to the host about try-ons.
public sealed partial class ClosetService
{
    /// <summary>What only comes off again isn't chosen by the user, and stays new.</summary>
    private bool _isShowingOff;

    private bool RecordsTryOns => !IsNewUser && !IsTryingOn && !_isShowingOff;

    /// <summary>Whether the user owns the item and has never tried it on.</summary>
    public bool IsNewAcquired(PartsSet set) => !IsTryingOn && set is { Acquired: true, IsBlank: false } && _triedOn.Lacks(set.Id);

    /// <summary>The new items that fit the chosen body.</summary>
    public List<PartsSet> GetNewAcquiredPartsSets() =>
        [.. (_partsSets.Value ?? []).Where(set => IsNewAcquired(set) && Fits(set, SelectedOriginal.CurrentValue))];

    public static bool Fits(PartsSet set, Original original) => set.OriginalType == Original.All || set.OriginalType == original;

    /// <summary>Flags which of these items are worn, and which are new.</summary>
    public List<PartsSet> UpdateSelected(IEnumerable<PartsSet> list)
    {
        var flagged = list.ToList();
        var chosen = _look.Value.SelectedPartsSets.SelectMany(static set => set.Parts).ToList();
        var worn = _look
            .Value.SelectedPartsSets.Select(static set => set.Id)
            .Concat(DefaultsBeside(chosen).Select(static part => part.PartsSetId))
            .ToHashSet();
        var showsBadges = !IsNewUser;
        foreach (var set in flagged)
        {
            set.Selected = worn.Contains(set.Id);
            set.NewAcquired = showsBadges && IsNewAcquired(set);
        }

        // If nothing of a category is worn, its blank item counts as selected.
        var dressed = flagged.Where(static set => set.Selected).Select(static set => set.CategoryEnum).ToHashSet();
        foreach (var blank in flagged.Where(set => set.IsBlank && !dressed.Contains(set.CategoryEnum)))
            blank.Selected = true;
        return flagged;
    }

    public void SaveLocalTriedOnPartsSets() => _triedOn.Save();

    public void SaveTriedOnAllOnPartsSetsForDebug() => _triedOn.StoreForNextStart(Master.PartsSets.Select(static set => set.Id));

    public void LogTriedOn(int partsSetId, SelectColor color)
    {
        if (partsSetId <= 0 || string.IsNullOrEmpty(color.TextureName))
            return;
        if (CustomMode.Value.AvatarShopOne is not { } shop)
            _nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeSelectContentAvatarItemTrial(IsModeGacha, partsSetId, color.TextureName));
        else if (shop.FindCommodityByPartsSetAndColor(partsSetId, color.TextureName) is { } commodity)
            _nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeSelectContentAvatarShopItemTrial(shop.ShopId, commodity.ItemId));
    }

    public void LogTriedOnByPartsSet(PartsSet set) =>
        LogTriedOn(
            set.Id,
            IsCustomColorInAvatarShop(set.CategoryEnum)
                ? NoColor with
                {
                    TextureName = SelectColor.DefaultCustomColorTextureName,
                }
                : GetSelectedTexture(set.Id).Texture
        );

    private void SaveLocalTriedOnPartsSetsIfNeeded()
    {
        if (RecordsTryOns)
            SaveLocalTriedOnPartsSets();
    }

    /// <summary>Does nothing until the looks have loaded: a window that waits for them would begin with others.</summary>
    private void UpdateCatalogueFlags()
    {
        if (_partsSets.Value is not null)
            _partsSets.Value = UpdateSelected(Master.PartsSets);
    }
}
