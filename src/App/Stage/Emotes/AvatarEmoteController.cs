namespace Tesmira.Features;

/// <summary>
/// Plays the user's emotes: a long press beside the controls opens the circle, a drag selects an emote, and releasing plays it.
/// </summary>
public sealed class AvatarEmoteController : Component
{
    private readonly Subject<PlayAvatarEmoteParameter> _onExecuteEmote = new();
    private readonly Subject<Vector2> _onLongPressed = new();
    private readonly Subject<(int Index, AvatarEmoteCircleItemType Type)> _onReleased = new();
    private readonly Subject<Unit> _onCanceled = new();

    [Authored]
    private readonly LongPressGesture _longPress;

    [Authored]
    private readonly AvatarEmoteCircle _avatarEmoteCircle;

    [Authored]
    private readonly Canvas _emoteCanvas;

    [Inject]
    private readonly AvatarEmoteService _avatarEmoteService;

    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly AvatarEmoteListPresenter.Factory _listFactory;

    [Inject]
    private readonly UIManager _uiManager;

    [Inject]
    private readonly AvatarEmoteControllerHolder _holder;

    [Inject]
    private readonly AvatarEmoteTutorial _tutorial;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly MediaPipeHolisticService _holisticService;

    [Inject]
    private readonly EventLogger _eventLogger;

    private CancellationTokenSource? _preparing;
    private AvatarEmoteListPresenter? _list;
    private AnchoredRect? _overrideRect;

    /// <summary>Whether the circle is open. Other gestures ignore the finger meanwhile.</summary>
    public bool IsActiveAvatarEmoteCircle => _avatarEmoteCircle.Owner.Active;

    /// <summary>Every emote that the user plays.</summary>
    public Observable<PlayAvatarEmoteParameter> OnExecuteEmote => _onExecuteEmote;

    /// <summary>Emits when the circle has opened, with its position relative to the middle of the screen.</summary>
    public Observable<Vector2> OnLongPressed => _onLongPressed;

    public Observable<(int Index, AvatarEmoteCircleItemType Type)> OnReleased => _onReleased;

    /// <summary>The circle or the list has closed without a choice.</summary>
    public Observable<Unit> OnCanceled => _onCanceled;

    /// <summary>In degrees, clockwise from straight up, below 360. That is why Atan2 gets X first and then Y.</summary>
    public static float GetAngle(Vector2 origin, Vector2 target) =>
        (float.RadiansToDegrees(MathF.Atan2(target.X - origin.X, target.Y - origin.Y)) + 360) % 360;

    /// <summary>Lets the circle open only in this area; null is everywhere.</summary>
    public void SetOverrideRect(AnchoredRect? area) => _overrideRect = area;

    public void SetTutorialMode(bool isOn) => _avatarEmoteCircle.ActiveItemContainer.SetTutorialMode(isOn);

    /// <param name="hideUi">Hides the circle; the gestures still work.</param>
    public void Activate(bool hideUi)
    {
        Owner.Active = true;
        _emoteCanvas.Enabled = !hideUi;
    }

    public void Deactivate()
    {
        _avatarEmoteCircle.Owner.Active = false;
        Owner.Active = false;
        CloseList();
    }

    /// <summary>Closes the list of emotes. It lies over the window in which it was opened, and has to close with it.</summary>
    public void CloseList()
    {
        if (_list != null)
            _list.Owner.Destroy();
        _list = null;
    }

    public void Execute(AvatarEmoteContainer emote)
    {
        _tutorial.Executed(_appDataHolder.PumloId);
        if (emote.EmoteKind == AvatarEmoteKind.WholeEmote)
            _eventLogger.Log(EventLogs.WholeEmoteItem, emote.AvatarEmote.WholeEmoteId);
        else
            _eventLogger.Log(EventLogs.AvatarGestureEmote, emote.AvatarEmote.GestureEmoteAnimationIds);
        Play(emote);
    }

    /// <summary>Plays an emote that was already counted, such as one that had to wait.</summary>
    public void Play(AvatarEmoteContainer emote)
    {
        App.Scene.Get<IdleFace>()?.Show(FaceExpression.Of(emote.AvatarEmote));
        _onExecuteEmote.OnNext(new PlayAvatarEmoteParameter(emote));
    }

    protected override void OnCreate() => _holder.Controller = this;

    protected override void OnStart()
    {
        _closetService
            .SelectedAvatarEmotes.CombineLatest(_closetService.PartsSets, static (emotes, all) => all is null ? null : emotes)
            .Where(static emotes => emotes is not null)
            .DistinctUntilChanged()
            .Subscribe(emotes => ShowIconsAsync(emotes!, CancellationTokenSourceHelper.Recreate(ref _preparing)).Forget())
            .AddTo(this);
        _closetService.PlayAvatarEmote.Where(_ => Owner.Active).Subscribe(emote => PlayAsync(emote).Forget()).AddTo(this);
        _longPress.Pressed.Subscribe(Open).AddTo(this);
        _holisticService.ShouldHandTracking.Subscribe(should => _eventLogger.Log(EventLogs.HandTrackingToggle, should)).AddTo(this);
        _longPress.Held.Subscribe(Follow).AddTo(this);
        _avatarGesture
            .RawScreenTapEvent.Where(_ => IsActiveAvatarEmoteCircle)
            .Subscribe(_ => _avatarGesture.RequestToggleCancel.OnNext(Unit.Default))
            .AddTo(this);
    }

    protected override void OnDestroy()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _preparing);
        _holder.Controller = null;
    }

    private void Open(Vector2 pixels)
    {
        if (_overrideRect?.OnScreen().Contains(pixels) == false)
            return;
        // The user may have kept it off.
        _avatarEmoteCircle.SetHandTrackingMode(
            _holisticService.CanEnableHandTracking.CurrentValue && App.CameraDevices.IsInUse,
            _holisticService.ShouldHandTracking.Value
        );
        _avatarEmoteCircle.ShowGestureCircle(pixels);
        _onLongPressed.OnNext(_avatarEmoteCircle.Owner.Rect.Position);
    }

    private void Follow(Touch finger)
    {
        if (!IsActiveAvatarEmoteCircle)
            return;
        _avatarEmoteCircle.Follow(finger.Position);
        if (finger.Phase == TouchPhase.Ended)
            Release(_avatarEmoteCircle.ActiveItemContainer, _avatarEmoteCircle.SelectIndex);
        if (finger.Phase is TouchPhase.Ended or TouchPhase.Cancelled)
            _avatarEmoteCircle.HideGestureCircle();
    }

    private void Release(AvatarEmoteCircleItemContainer ring, int index)
    {
        if (ring.TypeAt(index) is not { } type)
        {
            _onCanceled.OnNext(Unit.Default);
            return;
        }
        if (type == AvatarEmoteCircleItemType.EmoteList)
            ToggleList();
        else if (type == AvatarEmoteCircleItemType.HandTracking)
            ToggleHandTracking();
        else
            PlaySlot(ring.GetSlotIndexBySelectIndex(index));
        _onReleased.OnNext((index, type));
    }

    /// <summary>Who has found this item knows the circle.</summary>
    private void ToggleHandTracking()
    {
        _tutorial.Executed(_appDataHolder.PumloId);
        _holisticService.ShouldHandTracking.Value = !_holisticService.ShouldHandTracking.Value;
    }

    /// <summary>An emote that is still loading plays as soon as it can.</summary>
    private void PlaySlot(int slot)
    {
        if (_avatarEmoteService.GetAvatarEmoteContainerBySlotIndex(slot) is { } emote)
            Execute(emote);
        else
            PlayAsync(_closetService.SelectedAvatarEmotes.CurrentValue[slot]).Forget();
    }

    private void ToggleList()
    {
        if (_list == null)
        {
            _list = _listFactory.Create();
            _list.Owner.SetParent(_uiManager.MiddleCanvas, Keep.Local);
            _list.OnExecute.Subscribe(play => Execute(play.AvatarEmoteContainer)).AddTo(_list);
            _list.OnCancel.Subscribe(_onCanceled.OnNext).AddTo(_list);
        }
        _list.Toggle();
    }

    private async Task PlayAsync(SelectedAvatarEmote selected)
    {
        if (await _avatarEmoteService.CreateAvatarEmoteContainerAsync(selected, Lifetime) is { IsActiveEmote: true } emote && Owner.Active)
            Execute(emote);
    }

    private async Task ShowIconsAsync(IReadOnlyList<SelectedAvatarEmote> emotes, CancellationToken cancellationToken)
    {
        foreach (var emote in emotes.Where(static emote => emote.IsValid))
            _avatarEmoteCircle.SetClosetIconBySlotIndex(
                emote.Index,
                await MyResources.LoadClosetIconAsync(emote.Thumbnail, MyResources.FixedUnLoader, cancellationToken)
            );
    }
}

/// <summary>Gives access to the stage's emote controller, which is null while there is none.</summary>
public sealed class AvatarEmoteControllerHolder
{
    public AvatarEmoteController? Controller { get; set; }
}
