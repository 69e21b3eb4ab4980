namespace Tesmira.Features;

/// <summary>
/// Lets the user's avatar wave when one wants it to: a long press beside the controls opens the circle, a drag chooses, letting go
/// plays.
/// </summary>
public sealed class AvatarEmoteController : Component
{
    [Authored]
    private readonly LongPressGesture _longPress;

    [Authored]
    private readonly AvatarEmoteCircle _avatarEmoteCircle;

    [Authored]
    private readonly LocalAvatarSource _avatarSource;

    [Inject]
    private readonly UserAvatarService _userAvatarService;

    [Inject]
    private readonly AvatarEmoteLoader _avatarEmoteLoader;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly MediaPipeHolisticService _holisticService;

    [Inject]
    private readonly IEventLogger _eventLogger;

    private CancellationTokenSource? _preparing;

    /// <summary>While the circle is there, the finger means nothing else.</summary>
    public bool IsActiveAvatarEmoteCircle => _avatarEmoteCircle.Owner.Active;

    protected override void OnStart()
    {
        _userAvatarService
            .AvatarPartsContainers.Subscribe(looks => PrepareAsync(looks, CancellationTokenSourceHelper.Recreate(ref _preparing)).Forget())
            .AddTo(this);
        _holisticService.ShouldHandTracking.Subscribe(should => _eventLogger.Log(EventLogs.HandTrackingToggle, should)).AddTo(this);
        _holisticService.CanEnableHandTracking.CombineLatest(_holisticService.ShouldHandTracking, static (can, should) => (can, should)).Subscribe(hands => _avatarEmoteCircle.SetHandTrackingMode(hands.can, hands.should)).AddTo(this);
        _longPress.Pressed.Subscribe(_avatarEmoteCircle.ShowGestureCircle).AddTo(this);
        _longPress.Held.Subscribe(Follow).AddTo(this);
        _avatarGesture
            .RawScreenTapEvent.Where(_ => IsActiveAvatarEmoteCircle)
            .Subscribe(_ => _avatarGesture.RequestToggleCancel.OnNext(Unit.Default))
            .AddTo(this);
    }

    protected override void OnDestroy() => CancellationTokenSourceHelper.SafeRelease(ref _preparing);

    private void Follow(Touch finger)
    {
        _avatarEmoteCircle.Follow(finger.Position);
        if (finger.Phase == TouchPhase.Ended && _avatarEmoteCircle.SelectedEmote is { } emote)
            _avatarSource.PlayAvatarEmote(emote);
        if (finger.Phase == TouchPhase.Ended && _avatarEmoteCircle.ShouldToggleHandTracking)
            _holisticService.ShouldHandTracking.Value = !_holisticService.ShouldHandTracking.Value;
        if (finger.Phase is TouchPhase.Ended or TouchPhase.Cancelled)
            _avatarEmoteCircle.HideGestureCircle();
    }

    /// <summary>Loads the emotes that the present look has chosen, so that none has to be waited for.</summary>
    private async Task PrepareAsync(IReadOnlyList<AvatarPartsContainer> looks, CancellationToken cancellationToken)
    {
        if (looks.ElementAtOrDefault(_userAvatarService.CurrentSelectId) is not { } look)
            return;
        var emotes = look.SelectedAvatarEmotes.ToList();
        SelectedAvatarEmote.ResetIfNeeded(emotes);
        foreach (var (item, emote) in _avatarEmoteCircle.Items.Zip(emotes))
        {
            var icon = await MyResources.LoadClosetIconAsync(emote.Thumbnail, MyResources.FixedUnLoader, cancellationToken);
            item.SetEmote(
                await _avatarEmoteLoader.CreateAvatarEmoteContainerAsync(emote.PartsSetId, MyResources.FixedUnLoader, cancellationToken),
                icon
            );
        }
    }
}
