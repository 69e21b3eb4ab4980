namespace Tesmira.Features;

/// <summary>
/// The look that is being edited. The closet's views change it, and the stage shows it; the saved looks change only by saving.
/// </summary>
public sealed partial class ClosetService : IDisposable
{
    /// <summary>The stored name of a look that was never given one.</summary>
    private const string UnnamedLook = "test";

    private readonly UserAvatarService _userAvatarService;
    private readonly PartsMasterService _partsMasterService;
    private readonly TriedOnRecord _triedOn;
    private readonly TutorialService _tutorialService;
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;
    private readonly ErrorHandler _errorHandler;
    private readonly SignUpService _signUpService;

    private readonly ReactiveProperty<IReadOnlyList<PartsSet>?> _partsSets = new();

    /// <summary>The look that is edited. Only <see cref="Change"/> writes it.</summary>
    private readonly ReactiveProperty<AvatarPartsContainer> _look = new(
        new()
        {
            SelectedAvatarEmotes = FillEmoteSlots([]),
            SelectedSkinColor = NoColor,
            BustSize = -1,
            Tall = 0.7f,
        }
    );
    private readonly Subject<SelectedAvatarEmote> _playAvatarEmote = new();
    private readonly IDisposable _subscriptions;

    public ClosetService(
        UserAvatarService userAvatarService,
        PartsMasterService partsMasterService,
        TriedOnRecord triedOn,
        TutorialService tutorialService,
        INativeInterfaceOutput nativeInterfaceOutput,
        ErrorHandler errorHandler,
        SignUpService signUpService,
        AppLifecycleService appLifecycleService
    )
    {
        _userAvatarService = userAvatarService;
        _partsMasterService = partsMasterService;
        _triedOn = triedOn;
        _tutorialService = tutorialService;
        _nativeInterfaceOutput = nativeInterfaceOutput;
        _errorHandler = errorHandler;
        _signUpService = signUpService;
        SelectedPartsSets = Follow(static look => look.SelectedPartsSets);
        SelectedTextures = Follow(static look => look.SelectedTextures);
        SelectedAdjustedTransforms = Follow(static look => look.SelectedAdjustedTransforms);
        SelectedAvatarEmotes = Follow(static look => look.SelectedAvatarEmotes);
        SelectedOriginal = Follow(OriginalOf);
        SelectedSkinColor = Follow(static look => look.SelectedSkinColor);
        SelectedBustSize = Follow(static look => look.BustSize);
        SelectedTall = Follow(static look => look.Tall);
        _subscriptions = Disposable.Combine(
            userAvatarService.AvatarPartsContainers.Subscribe(LoadClosetData),
            CustomMode.Where(static mode => mode.Mode == ClosetMode.Default).Subscribe(_ => userAvatarService.MarkOwnItems()),
            appLifecycleService.OnClosing.Subscribe(_ => ResetOnClosing())
        );
    }

    /// <summary>The catalogue, flagged with what is worn and what is new; null from the view's opening until the looks have loaded.</summary>
    public ReadOnlyReactiveProperty<IReadOnlyList<PartsSet>?> PartsSets => _partsSets;

    public ReactiveProperty<ClosetCustomMode> CustomMode { get; } = new(new ClosetCustomMode());

    /// <summary>The saved looks; null until they have loaded. A look's id is its index.</summary>
    public IReadOnlyList<AvatarPartsContainer>? AvatarPartsContainers { get; private set; }

    /// <summary>The look that is edited.</summary>
    public int SelectedId { get; set; }

    /// <summary>While the window is open, the user's edits have priority: looks that the servers send are applied at the next opening.</summary>
    public bool IsWindowOpen { get; set; }

    public ReadOnlyReactiveProperty<IReadOnlyList<PartsSet>> SelectedPartsSets { get; }
    public ReadOnlyReactiveProperty<IReadOnlyList<SelectedTexture>> SelectedTextures { get; }
    public ReadOnlyReactiveProperty<IReadOnlyList<AdjustedTransform>> SelectedAdjustedTransforms { get; }

    /// <summary>One entry for each slot of the circle.</summary>
    public ReadOnlyReactiveProperty<IReadOnlyList<SelectedAvatarEmote>> SelectedAvatarEmotes { get; }

    public ReadOnlyReactiveProperty<Original> SelectedOriginal { get; }
    public ReadOnlyReactiveProperty<SelectColor> SelectedSkinColor { get; }

    /// <summary>Below 0 while none is set.</summary>
    public ReadOnlyReactiveProperty<float> SelectedBustSize { get; }
    public ReadOnlyReactiveProperty<float> SelectedTall { get; }

    /// <summary>Emits the emotes that the avatar should play.</summary>
    public Observable<SelectedAvatarEmote> PlayAvatarEmote => _playAvatarEmote;

    /// <summary>The item that the latest selection put on; null after it took one off, and after a look was loaded.</summary>
    public PartsSet? LastSelectedPartsSet { get; set; }

    public bool IsModeGacha => CustomMode.Value.Mode == ClosetMode.Gacha;
    public bool IsModeAvatarShop => CustomMode.Value.Mode == ClosetMode.AvatarShop;

    /// <summary>Whether the items shown are not the user's own.</summary>
    public bool IsTryingOn => CustomMode.Value.Mode != ClosetMode.Default;

    /// <summary>Whether this is a user's first visit, in the tutorial or at sign-up.</summary>
    public bool IsNewUser => _tutorialService.IsTutorialPhase1 || _signUpService.IsSignUp;

    private PartsMaster Master => _partsMasterService.Master ?? throw new InvalidOperationException("The catalogue has not been loaded yet.");

    /// <summary>Changes the look that is edited. Worn items that don't fit its body are replaced before anybody sees it.</summary>
    public void Change(Func<AvatarPartsContainer, AvatarPartsContainer> change)
    {
        var worn = _look.Value.SelectedPartsSets;
        _look.OnNext(FitToBody(change(_look.Value)));
        if (_look.Value.SelectedPartsSets != worn)
            UpdateCatalogueFlags();
    }

    /// <summary>Puts an item on, or takes it off if it is already worn.</summary>
    public void SelectPartsSet(PartsSet partsSet)
    {
        if (AvatarPartsContainers is not null)
            Change(look => Wear(look, partsSet));
    }

    /// <summary>Puts an emote into a slot; false when nothing changed.</summary>
    public bool SelectAvatarEmote(int index, PartsSet emotePartsSet, bool withAnimation)
    {
        var emote = new SelectedAvatarEmote(index, emotePartsSet.Id, emotePartsSet.Thumbnail);
        if (
            index < 0
            || emotePartsSet.CategoryEnum != PartsSetCategory.AvatarEmote
            || SelectedAvatarEmote.IsAlreadySelectedAtSameIndex(_look.Value.SelectedAvatarEmotes, emote)
        )
            return false;
        Change(look => AddEmote(look, emote));
        if (!withAnimation)
            return true;
        PlaySelectedAvatarEmote(emote);
        LogTriedOn(emotePartsSet.Id, NoColor with { TextureName = SelectColor.DefaultAvatarEmoteTextureName });
        return true;
    }

    public void PlaySelectedAvatarEmote(SelectedAvatarEmote emote) => _playAvatarEmote.OnNext(emote);

    public void UpdateAdjustedTransform(AdjustedTransform? adjusted)
    {
        if (adjusted is { PartsSetId: > 0 })
            Change(look =>
                look with
                {
                    SelectedAdjustedTransforms =
                    [
                        .. look.SelectedAdjustedTransforms.Where(old => old.PartsSetId != adjusted.PartsSetId && IsAlreadySelected(old.PartsSetId)),
                        adjusted,
                    ],
                }
            );
    }

    public bool IsAlreadySelected(int partsSetId) => _look.Value.SelectedPartsSets.Any(set => set.Id == partsSetId);

    public bool IsAlreadySelectedByCategory(PartsSetCategory category) => _look.Value.SelectedPartsSets.Any(set => set.CategoryEnum == category);

    /// <summary>The shop sells hair, eyes and eyebrows without a colour: the buyer mixes one.</summary>
    public bool IsCustomColorInAvatarShop(PartsSetCategory category) => IsModeAvatarShop && ClosetCategoryUtil.IsAvailableHsvSlider(category);

    /// <summary>What the grid of a category lists.</summary>
    public IReadOnlyList<PartsSet> ListInCategoryByMode(IReadOnlyList<PartsSet> list, PartsSetCategory category)
    {
        var listed = ClosetCategoryUtil.ListInCategory(list, category, isSaleAvailable: IsModeAvatarShop, isAllAvailable: IsTryingOn);
        if (IsTryingOn && _look.Value.SelectedAvatarEmotes[0] is { IsValid: true } first)
            foreach (var set in listed.Where(static set => set.CategoryEnum == PartsSetCategory.AvatarEmote))
                set.Selected = set.Id == first.PartsSetId;
        return listed;
    }

    /// <summary>The look's name. A new user's has no "-vrm" ending: the look's VRM file doesn't show the new avatar that replaces it.</summary>
    public string GetCurrentAvatarName()
    {
        var name = AvatarPartsContainers?.ElementAtOrDefault(SelectedId)?.Name ?? UnnamedLook;
        return IsNewUser ? AvatarPartsWithInfo.ToDefaultAvatarName(name) : name;
    }

    /// <summary>Tells everybody again what is worn, after the items themselves have changed.</summary>
    public void ReNotifySelectedPartsSetsAndTextures() =>
        Change(static look => look with { SelectedPartsSets = [.. look.SelectedPartsSets], SelectedTextures = [.. look.SelectedTextures] });

    public void ClearLastSelectedPartsSet() => LastSelectedPartsSet = null;

    /// <summary>Copies the available colours from the list's items to the same items that are worn.</summary>
    public void CloneAvailableColors(IReadOnlyList<PartsSet> list)
    {
        foreach (var worn in _look.Value.SelectedPartsSets)
            if (list.FirstOrDefault(set => set.Id == worn.Id)?.GetAvailableColors() is { } colors)
                worn.SetAvailableColors(colors);
    }

    public void RestoreAvatar(UserAvatar look) => RestoreAvatar(UserAvatarService.ContainerFromUserAvatarPartsSets(Master, look));

    /// <summary>Replaces the edits with a look. The saved looks stay as they are.</summary>
    public void RestoreAvatar(AvatarPartsContainer look)
    {
        LastSelectedPartsSet = null;
        Change(_ =>
            look with
            {
                BaseBody = OriginalUtil.Parse(look.BaseBody, Original.F001).ToInternedString(),
                // A list of its own tells everybody, even if nothing was edited.
                SelectedPartsSets = [.. look.SelectedPartsSets],
                SelectedAvatarEmotes = FillEmoteSlots(look.SelectedAvatarEmotes),
            }
        );
    }

    public void RestoreAvatarPartsContainers(IReadOnlyCollection<AvatarPartsContainer>? looks)
    {
        if (looks is not { Count: > 0 })
            return;
        AvatarPartsContainers = [.. looks];
        _unsavedDeletions.Clear();
    }

    public void Dispose() => _subscriptions.Dispose();

    private static Original OriginalOf(AvatarPartsContainer look) => OriginalUtil.Parse(look.BaseBody, Original.Undefined);

    private static AvatarPartsContainer AddEmote(AvatarPartsContainer look, SelectedAvatarEmote emote)
    {
        var emotes = look.SelectedAvatarEmotes.ToList();
        SelectedAvatarEmote.UpdateList(emotes, emote);
        return look with { SelectedAvatarEmotes = emotes };
    }

    private ReadOnlyReactiveProperty<T> Follow<T>(Func<AvatarPartsContainer, T> read) =>
        _look.Select(read).DistinctUntilChanged().ToReadOnlyReactiveProperty(read(_look.Value));

    /// <summary>The look after this item is selected. Also records the try-on and updates <see cref="LastSelectedPartsSet"/>.</summary>
    private AvatarPartsContainer Wear(
        AvatarPartsContainer look,
        PartsSet newPartsSet,
        bool isExclusiveInMultipleSelectableCategory = false,
        bool isRemoveDuplicatedNewPartsSet = true
    )
    {
        if (RecordsTryOns)
            _triedOn.Add(newPartsSet.Id);
        var worn = ClosetPartsSetsUpdateRule.UpdateSelectedPartsSets(
            Master,
            OriginalOf(look),
            look.SelectedPartsSets,
            newPartsSet,
            isExclusiveInMultipleSelectableCategory,
            isRemoveDuplicatedNewPartsSet,
            look.SelectedAvatarEmotes
        );
        var replaced = RestoreReplaced(look, newPartsSet.CategoryEnum, worn);
        LastSelectedPartsSet = newPartsSet.IsBlank ? null : worn.Find(set => set.Id == newPartsSet.Id);

        // A wig would hide the hair that was chosen.
        if (newPartsSet.CategoryEnum == PartsSetCategory.Hair && worn.Find(static set => set.CategoryEnum == PartsSetCategory.Wig) is { } wig)
            worn.Remove(wig);
        return look with { SelectedPartsSets = worn, ReplacedPartsSets = replaced };
    }

    /// <summary>
    /// Puts on again what an item of another category had replaced, once nothing is in its way: after a dress, the skirt comes back with a
    /// new top. Returns what has been replaced now.
    /// </summary>
    private static List<PartsSet> RestoreReplaced(AvatarPartsContainer look, PartsSetCategory chosen, List<PartsSet> worn)
    {
        var replaced = look
            .SelectedPartsSets.Concat(look.ReplacedPartsSets)
            .Where(set => set.CategoryEnum != chosen && !set.IsBlank)
            .ExceptBy(worn.Select(static set => set.Id), static set => set.Id)
            .ToList();
        foreach (var set in replaced.Where(set => Fits(set, OriginalOf(look))))
            if (!worn.Exists(other => ClosetPartsSetsUpdateRule.ExcludeEachOther(set, other)))
                worn.Add(set);
        worn.Sort(static (one, other) => one.Id.CompareTo(other.Id));
        return [.. replaced.Except(worn)];
    }

    private static List<SelectedAvatarEmote> FillEmoteSlots(IEnumerable<SelectedAvatarEmote> emotes)
    {
        var slots = emotes.ToList();
        SelectedAvatarEmote.ResetIfNeeded(slots);
        return slots;
    }

    /// <summary>
    /// The host may close the view in the middle of an edit. Of the looks, only what is saved stays: whoever leaves the closet at the next opening
    /// before they have loaded must not save what was added or deleted on air.
    /// </summary>
    private void ResetOnClosing()
    {
        if (AvatarPartsContainers is not null)
            Take(_userAvatarService.UserAvatars);
        _unsavedDeletions.Clear();
        CancelFromGachaAndShopTryingOn();
        _signUpService.ForgetLooks();
        _partsSets.Value = null;
    }

    private void LoadClosetData(IReadOnlyList<AvatarPartsContainer>? looks)
    {
        if (looks?.ElementAtOrDefault(_userAvatarService.CurrentSelectId) is not { SelectedPartsSets.Count: > 0 } look)
            return;
        if ((IsWindowOpen || _isSaving.Value.CurrentValue) && _partsSets.Value is not null)
        {
            UpdateCatalogueFlags();
            return;
        }
        _triedOn.Load();
        // On a new device, what the user owns already is not new.
        if (!IsTryingOn && !_triedOn.Exists)
            _triedOn.Create(Master.PartsSets.Where(static set => set.Acquired).Select(static set => set.Id));
        // A gacha or a shop has put it on.
        if (RecordsTryOns)
            foreach (var set in looks.SelectMany(static one => one.SelectedPartsSets))
                _triedOn.Add(set.Id);
        _unsavedDeletions.Clear();
        AvatarPartsContainers = looks;
        SelectedId = _userAvatarService.CurrentSelectId;
        RestoreAvatar(look);
        _partsSets.Value ??= UpdateSelected(Master.PartsSets);
    }
}
