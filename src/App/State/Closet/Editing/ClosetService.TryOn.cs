using static Tesmira.Avatars.PartsSetCategory;

namespace Tesmira.Features;

/// <summary>A look with unsaved edits, and as it is saved.</summary>
public sealed record UnsavedLook(UserAvatar Edited, AvatarPartsContainer Saved);

// Wearing lists of items, and the backups to which a try-on returns.
public sealed partial class ClosetService
{
    private List<AvatarPartsContainer> _backups = [];

    private AvatarPartsContainer? Backup => _backups.ElementAtOrDefault(SelectedId);

    /// <summary>Whether the selected look can be restored.</summary>
    public bool HasBackup => Backup is not null;

    /// <summary>Whether the look differs from its backup. Once users have put on again what they wore, there is nothing to lose.</summary>
    public bool HasEdits => Backup is not { } backup || ContentOf(_look.Value) != ContentOf(backup);

    /// <summary>
    /// Backs up the saved looks, without the edits. Only a new avatar is backed up as edited, since it isn't saved yet. Call
    /// it again when the list of looks changes.
    /// </summary>
    public void BackupAllAvatar()
    {
        if (AvatarPartsContainers is { } looks)
            _backups = _signUpService.IsSignUp ? LooksWithEdited() : [.. looks];
    }

    /// <summary>False when the selected look has no backup that could be replaced.</summary>
    public bool BackupCurrentAvatar()
    {
        if (AvatarPartsContainers is not { } looks || Backup is null)
            return false;
        _backups[SelectedId] = looks[SelectedId];
        return true;
    }

    /// <summary>For a short try-on: when the result is disposed, the edits are again as they are now.</summary>
    public IDisposable KeepEdits()
    {
        var edits = _look.Value;
        _isShowingOff = true;
        return Disposable.Create(() =>
        {
            _isShowingOff = false;
            RestoreAvatar(edits);
        });
    }

    /// <summary>What <see cref="ResumeEdits"/> needs, also when the view has been closed meanwhile.</summary>
    public UnsavedLook PutEditsAside() => new(GetEditedAvatar(), AvatarPartsContainers![SelectedId]);

    /// <summary>Goes on with the edits that were put aside. They are dropped, and the result is false, if their look has changed since.</summary>
    public bool ResumeEdits()
    {
        if (AvatarPartsContainers is not { } looks || App.UnsavedWork.TakeUp<UnsavedLook>() is not var (edited, saved))
            return false;
        var look = looks.FirstOrDefault(other => other.Key == saved.Key);
        if (look is null && looks.Count < UserAvatarService.AvatarLookMaxForCloset)
        {
            // It was added on air, where that isn't saved at once.
            AvatarPartsContainers = [.. looks, saved with { Id = looks.Count }];
            BackupAllAvatar();
            look = AvatarPartsContainers[^1];
        }
        if (look is null || ContentOf(look) != ContentOf(saved))
            return false;
        SelectedId = look.Id;
        RestoreAvatar(edited);
        return true;
    }

    public bool RestoreCurrentAvatar()
    {
        if (Backup is not { } backup)
            return false;
        RestoreAvatar(backup);
        return true;
    }

    public bool TryGetBackupByCategory(PartsSetCategory category, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out IPartsSetIdAndColor? item)
    {
        item = null;
        if (Backup is not { } look)
            return false;
        if (category == PartsSetCategory.AvatarEmote)
        {
            if (FillEmoteSlots(look.SelectedAvatarEmotes) is [{ IsValid: true } first, ..])
                item = new SimplePartsSetIdAndColor(first.PartsSetId, SelectColor.DefaultAvatarEmoteTextureName);
        }
        else if (look.SelectedPartsSets.FirstOrDefault(set => set.CategoryEnum == category) is { } worn)
        {
            var color = FindTexture(
                look.SelectedTextures,
                stored => stored.PartsSetId == worn.Id || (stored.PartsSetId < 0 && stored.Category == category)
            );
            item = new SimplePartsSetIdAndColor(worn.Id, color?.Texture.TextureName ?? "");
        }
        return item is not null;
    }

    /// <summary>The items that the backup wears in the category, or in one that replaces it, such as a dress for a top.</summary>
    public bool TryGetBackupByCategoryWithFallback(PartsSetCategory category, out List<IPartsSetIdAndColor> items)
    {
        items = [];
        var isOwn = category != Hair && TryGetBackupByCategory(category, out _);
        foreach (var source in isOwn ? [category] : GetFallbackCategories(category))
            if (TryGetBackupByCategory(source, out var item))
                items.Add(item);
        return items.Count > 0;
    }

    public IReadOnlyList<PartsSetCategory> GetFallbackCategories(PartsSetCategory category) =>
        category switch
        {
            Hair => [Hair, Wig],
            Tops when !IsAlreadySelectedByCategory(Bottoms) => [SetClothes],
            Bottoms when !IsAlreadySelectedByCategory(Tops) => [SetClothes],
            SetClothes => [Tops, Bottoms],
            _ => [],
        };

    /// <summary>Which of these items the avatar has on, in that colour, and not in the saved look.</summary>
    public List<IPartsSetIdAndColor> FindNewlyWorn(IEnumerable<IPartsSetIdAndColor> items) =>
        AvatarPartsContainers?.ElementAtOrDefault(SelectedId) is { } saved
            ? [.. items.Where(item => IsWorn(_look.Value, item) && !IsWorn(saved, item))]
            : [];

    public bool IsSelectedAvatarEmoteInBackup(int partsSetId) =>
        TryGetBackupByCategory(PartsSetCategory.AvatarEmote, out var emote) && emote.PartsSetId == partsSetId;

    /// <summary>Handles a tap on an item. Taking off one that was only tried on restores what the look wore.</summary>
    public void SelectPartsSetWithCheckRestoration(PartsSet partsSet)
    {
        if (!IsTryingOn || !ClosetCategoryUtil.NeedToRestoreBySameSelected(partsSet.CategoryEnum) || !IsAlreadySelected(partsSet.Id))
        {
            SelectPartsSet(partsSet);
            return;
        }
        Change(look =>
        {
            look = look with { SelectedPartsSets = [.. look.SelectedPartsSets.Where(set => set.Id != partsSet.Id)] };
            if (!TryGetBackupByCategoryWithFallback(partsSet.CategoryEnum, out var items))
                return look;
            look = Wear(look, items);
            // A mixed colour can't be restored from its name alone.
            foreach (var (category, color, id) in Backup!.SelectedTextures)
                if (!IsCustomColorInAvatarShop(category) && items.Exists(item => item.PartsSetId == id))
                    look = Paint(look, color, category, id);
            return look;
        });
    }

    public void TakeOffBySamePartSetSelection(int partSetId)
    {
        if (_look.Value.SelectedPartsSets.FirstOrDefault(set => set.Id == partSetId) is { } worn)
            SelectPartsSetWithCheckRestoration(worn);
    }

    /// <summary>Puts on all items of the list that the catalogue knows. The last of its first four emotes gets the first slot.</summary>
    public void SelectPartsSetListWithColor(IEnumerable<IPartsSetIdAndColor> list) => Change(look => Wear(look, list));

    /// <summary>Tries on the items with which a gacha or shop opens. Returns the emote among them, or an invalid one if there is none.</summary>
    public SelectedAvatarEmote SelectAutoTryOnPartsSetList(IEnumerable<IPartsSetIdAndColor>? list)
    {
        if (list is null || AvatarPartsContainers is null)
            return default;
        var seen = new HashSet<PartsSetCategory>();
        SelectedAvatarEmote emote = default;
        Change(look =>
        {
            foreach (var (set, colorId) in FindInCatalogue(list))
            {
                if (set.CategoryEnum == PartsSetCategory.AvatarEmote)
                {
                    emote = new SelectedAvatarEmote(0, set.Id, set.Thumbnail);
                    look = AddEmote(look, emote);
                }
                else if (!IsCustomColorInAvatarShop(set.CategoryEnum))
                    look = Paint(look, ColorOf(set, colorId), set.CategoryEnum, set.Id);
                look = Wear(look, set, IsModeGacha && seen.Add(set.CategoryEnum), isRemoveDuplicatedNewPartsSet: false);
            }
            return look;
        });
        return emote;
    }

    /// <summary>An item's colour by its id. Where colours can be mixed, one of the palette also has its second and third tone.</summary>
    public static SelectColor ColorOf(PartsSet set, string colorId)
    {
        var plain = SelectColor.OriginalSelection(set.GetColorHtmlString(colorId) ?? "", colorId);
        return ClosetCategoryUtil.IsAvailableHsvSlider(set.CategoryEnum)
            ? ColorUtil.FetchColors(set.CategoryEnum).FirstOrDefault(mixed => (mixed.TextureName, mixed.BarColor) == (colorId, plain.BarColor), plain)
            : plain;
    }

    private static bool IsWorn(AvatarPartsContainer look, IPartsSetIdAndColor item) =>
        look.SelectedPartsSets.Any(set => set.Id == item.PartsSetId)
        && FindTexture(look.SelectedTextures, stored => stored.PartsSetId == item.PartsSetId) is { } color
        && ClosetUtil.ParseTextureName(color.Texture.TextureName) == ClosetUtil.ParseTextureName(item.ColorId);

    private AvatarPartsContainer Wear(AvatarPartsContainer look, IEnumerable<IPartsSetIdAndColor> list)
    {
        var items = FindInCatalogue(list)
            .Where(static item => !string.IsNullOrEmpty(item.ColorId))
            .ToLookup(static item => item.Set.CategoryEnum == PartsSetCategory.AvatarEmote);
        foreach (var (set, colorId) in items[false])
        {
            if (!look.SelectedPartsSets.Any(worn => worn.Id == set.Id))
                look = Wear(look, set);
            if (!IsCustomColorInAvatarShop(set.CategoryEnum))
                look = Paint(look, ColorOf(set, colorId), set.CategoryEnum, set.Id);
        }
        foreach (var (slot, (emote, _)) in items[true].Take(SelectedAvatarEmote.Max).Reverse().Index())
            look = Wear(AddEmote(look, new SelectedAvatarEmote(slot, emote.Id, emote.Thumbnail)), emote);
        // The camera goes near a single item, also for another colour, but shows the whole avatar in several.
        if (items[false].Any())
            LastSelectedPartsSet = items[false].ToArray() is [var (only, _)] ? look.SelectedPartsSets.FirstOrDefault(set => set.Id == only.Id) : null;
        return look;
    }

    private IEnumerable<(PartsSet Set, string ColorId)> FindInCatalogue(IEnumerable<IPartsSetIdAndColor> list)
    {
        foreach (var item in list)
            if (_partsMasterService.FindPartsSetByIdUnsafe(item.PartsSetId) is { } set)
                yield return (set, ClosetUtil.ParseTextureName(item.ColorId) is > 0 and var number ? PartsSet.IdOf(number - 1) : item.ColorId);
    }
}
