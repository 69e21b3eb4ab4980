/*
 * Shows a panel with one button for each emote set on offer and turns a tap into a loaded emote
 * that leaves through OnExecute. Show starts FillAsync, which clears the old rows and lets
 * AddAsync build the new ones; a tap runs PlayAsync, which emits the emote and then hides the
 * panel. Loading, rows and taps of one opening share the token from _open, which Show replaces and
 * Hide releases. EnableWorldEmote decides, while the rows exist, whether those the user does not
 * own are visible.
 */
namespace Tesmira.Features;

/// <summary>All emotes that the user owns, and in worlds those that everybody has there. A tap plays one and closes the list.</summary>
public sealed class AvatarEmoteListPresenter : Component
{
    /// <summary>A second tap within this time is ignored, so that a double tap plays an emote once.</summary>
    private static readonly TimeSpan ThrottleTime = TimeSpan.FromSeconds(0.3);

    private readonly Subject<PlayAvatarEmoteParameter> _onExecute = new();
    /// <summary>
    /// Collects the icons and the emote master of all openings; it is disposed with the component,
    /// not when the panel hides.
    /// </summary>
    private readonly AssetBundleMemoryUnLoader _unLoader = new();

    [Authored]
    private readonly SceneObject _panel;

    [Authored]
    private readonly SceneObject _content;

    [Authored]
    private readonly SceneObject _waiting;

    [Authored]
    private readonly ObjectTemplate _item;

    [Authored]
    private readonly Button _closeButton;

    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly AvatarEmoteService _avatarEmoteService;

    [Inject]
    private readonly AvatarEmoteConfig _avatarEmoteConfig;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    [Inject]
    private readonly AvatarManagerService _avatarManagerService;

    [Inject]
    private readonly MultiGameService _multiGameService;

    [Inject]
    private readonly OfflineWorldStatus _offlineWorld;

    private CancellationTokenSource? _open;

    /// <summary>
    /// Each read builds a new throttled stream, so each subscriber has its own 0.3 seconds.
    /// </summary>
    public Observable<PlayAvatarEmoteParameter> OnExecute => _onExecute.ThrottleFirst(ThrottleTime);
    public Observable<Unit> OnCancel => _closeButton.ClickedOrBackKey();

    /// <summary>
    /// Built on first use and then kept, so that all rows follow one property. Own avatars alone
    /// are not enough: with isForced and isOffline false and isPlaying true, the result still
    /// depends on IsWorld, which is read when one of the four sources emits.
    /// </summary>
    private ReadOnlyReactiveProperty<bool> EnableWorldEmote =>
        field ??= Observable
            .CombineLatest(
                _avatarEmoteConfig.ForceEnableWorldEmote,
                _avatarManagerService.DisableDefaultAvatarSystem,
                _multiGameService.IsActive,
                _offlineWorld.IsActive,
                (isForced, hasOwnAvatars, isPlaying, isOffline) =>
                    isForced || (hasOwnAvatars && (isOffline || (isPlaying && _multiGameService.IsWorld)))
            )
            .ToReadOnlyReactiveProperty()
            .AddTo(this);

    public void Toggle()
    {
        if (_panel.Active)
            Hide();
        else
            Show();
    }

    public void Show()
    {
        _panel.Active = true;
        FillAsync(CancellationTokenSourceHelper.Recreate(ref _open)).Forget();
        _nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeViewItemEmoteList());
    }

    public void Hide()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _open);
        _panel.Active = false;
    }

    /// <summary>
    /// Show and Hide emit nothing here; closing by button or back key reaches Hide through the same
    /// stream that outside listeners get.
    /// </summary>
    protected override void OnStart() => OnCancel.Subscribe(_ => Hide()).AddTo(this);

    protected override void OnDestroy()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _open);
        _unLoader.Dispose();
    }

    private async Task FillAsync(CancellationToken cancellationToken)
    {
        _content.DestroyChildren();
        _waiting.Active = true;
        var inWorlds = await MyResources.LoadWorldEmoteMasterAsync(_unLoader, cancellationToken);
        var shared = inWorlds == null ? [] : inWorlds.Emotes.Select(static emote => emote.PartsSetId).ToHashSet();
        // Takes in unowned sets that worlds share, whether or not they may be used now; AddAsync
        // hides those rows until they may. Sets that have not loaded count as an empty list.
        var emotes = (_closetService.PartsSets.CurrentValue ?? []).Where(set =>
            set is { CategoryEnum: PartsSetCategory.AvatarEmote, IsBlank: false } && (set.Acquired || shared.Contains(set.Id))
        );
        // ToArray matters: it runs each AddAsync up to its first wait, so that the rows exist, in
        // order, before the waiting sign goes. Left lazy, the query would create them only in
        // WhenAll.
        var icons = emotes.Select(emote => AddAsync(emote, cancellationToken)).ToArray();
        _waiting.Active = false;
        await Task.WhenAll(icons);
    }

    private async Task AddAsync(PartsSet emote, CancellationToken cancellationToken)
    {
        var entry = _item.Create(_content);
        var icon = entry.Find("Icon")!.Require<Image>();
        entry.Name = emote.CodeName;
        entry.Require<Button>().Clicked.Subscribe(_ => PlayAsync(emote, cancellationToken).Forget()).AddTo(entry);
        // The current value arrives on subscribing, so the row starts out right. An owned emote
        // stays visible either way; an unowned one comes and goes with the property.
        EnableWorldEmote.Subscribe(isEnabled => entry.Active = isEnabled || emote.Acquired).AddTo(entry);
        // The image stays off until its sprite is there, and for good if none is found.
        icon.Enabled = false;
        icon.Sprite = await MyResources.LoadClosetIconAsync(emote.Thumbnail, _unLoader, cancellationToken);
        icon.Enabled = icon.Sprite != null;
    }

    private async Task PlayAsync(PartsSet emote, CancellationToken cancellationToken)
    {
        // Compared with the value after loading: a change in either direction drops the emote,
        // even an owned one, and the list closes all the same.
        var wasInWorld = EnableWorldEmote.CurrentValue;
        var container = await _avatarEmoteService.CreateAvatarEmoteContainerAsync(-1, emote, cancellationToken);
        // Worlds have emotes that the user does not own; one that has loaded too late must not play outside.
        if (wasInWorld == EnableWorldEmote.CurrentValue)
            _onExecute.OnNext(new PlayAvatarEmoteParameter(container));
        // Comes last because it releases the source of the token that this method runs on.
        Hide();
    }

    public sealed class Factory : Factory<AvatarEmoteListPresenter>;
}

/// <summary>Switches for developers.</summary>
public sealed class AvatarEmoteConfig
{
    /// <summary>Offers the emotes of worlds everywhere.</summary>
    public ReactiveProperty<bool> ForceEnableWorldEmote { get; } = new();
}
