/*
 * Turns a long press into an emote: the press opens the circle, the held finger steers the choice,
 * and its end plays what is chosen and hides the circle. OnStart wires these steps and has the
 * circle's places filled at once and again on each update of the emote service. To play means here
 * to log the emote and send it to the subscribers of OnExecuteEmote.
 */
namespace Tesmira.Features;

/// <summary>
/// Lets the user's avatar wave when one wants it to: a long press beside the controls opens the circle, a drag chooses, letting go
/// plays.
/// </summary>
public sealed class AvatarEmoteController : Component
{
    private readonly Subject<PlayAvatarEmoteParameter> _onExecuteEmote = new();

    [Authored]
    private readonly LongPressGesture _longPress;

    [Authored]
    private readonly AvatarEmoteCircle _avatarEmoteCircle;

    [Authored]
    private readonly Canvas _emoteCanvas;

    [Inject]
    private readonly AvatarEmoteService _avatarEmoteService;

    [Inject]
    private readonly PartsMasterService _partsMasterService;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly IEventLogger _eventLogger;

    /// <summary>
    /// Belongs to the latest filling of the circle; each update asks for a new one, and OnDestroy
    /// releases it.
    /// </summary>
    private CancellationTokenSource? _preparing;

    /// <summary>While the circle is there, the finger means nothing else.</summary>
    public bool IsActiveAvatarEmoteCircle => _avatarEmoteCircle.Owner.Active;

    /// <summary>Every emote that the user plays.</summary>
    public Observable<PlayAvatarEmoteParameter> OnExecuteEmote => _onExecuteEmote;

    /// <param name="hideUi">Keeps the circle unseen; the gestures work all the same.</param>
    public void Activate(bool hideUi) => (Owner.Active, _emoteCanvas.Enabled) = (true, !hideUi);

    /// <summary>
    /// Takes the circle away at once, without the fade of HideGestureCircle.
    /// </summary>
    public void Deactivate() => Owner.Active = _avatarEmoteCircle.Owner.Active = false;

    public void Execute(AvatarEmoteContainer emote)
    {
        if (emote.EmoteKind == AvatarEmoteKind.WholeEmote)
            _eventLogger.Log(EventLogs.WholeEmoteItem, emote.AvatarEmote.WholeEmoteId);
        else
            _eventLogger.Log(EventLogs.AvatarGestureEmote, emote.AvatarEmote.GestureEmoteAnimationIds);
        _onExecuteEmote.OnNext(new PlayAvatarEmoteParameter(emote));
    }

    protected override void OnStart()
    {
        // Prepend makes the first filling run on subscription, without waiting for an update.
        _avatarEmoteService
            .OnUpdated.Prepend(Unit.Default)
            .Subscribe(_ => FillCircleAsync(CancellationTokenSourceHelper.Recreate(ref _preparing)).Forget())
            .AddTo(this);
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
        // The emote has to be read before the circle hides, because hiding sets the choice back to
        // none. A cancelled touch plays nothing but still closes the circle.
        if (finger.Phase == TouchPhase.Ended && _avatarEmoteCircle.SelectedEmote is { } emote)
            Execute(emote);
        if (finger.Phase is TouchPhase.Ended or TouchPhase.Cancelled)
            _avatarEmoteCircle.HideGestureCircle();
    }

    private async Task FillCircleAsync(CancellationToken cancellationToken)
    {
        foreach (var (slot, item) in _avatarEmoteCircle.Items.Index())
        {
            // A slot without an emote gets null, which makes its item inactive; an emote without a
            // thumbnail still appears, only without an icon. Each slot keeps its old content until
            // its own icon is loaded.
            var emote = _avatarEmoteService.GetAvatarEmoteContainerBySlotIndex(slot);
            var thumbnail = emote is null ? null : _partsMasterService.FindPartsSetById(emote.AvatarEmote.PartsSetId)?.Thumbnail;
            item.SetEmote(
                emote,
                thumbnail is null ? null : await MyResources.LoadClosetIconAsync(thumbnail, MyResources.FixedUnLoader, cancellationToken)
            );
        }
    }
}
