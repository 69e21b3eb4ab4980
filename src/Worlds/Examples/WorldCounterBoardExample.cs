/*
 * Connects six buttons to the counter and to the requests of a synchronised component.
 * OnInitialized subscribes to the clicks and to received events, whose UTF-8 text goes into
 * Footnote. SyncUpdate enables each button by what this device may do at that moment, then lets
 * the base class redraw the texts.
 */
using System.Text;

namespace Tesmira.Worlds;

/// <summary>A board with a button for everything that a synchronised component can request.</summary>
public sealed class WorldCounterBoardExample : WorldCounterBase
{
    [Authored]
    private readonly Button _countDownButton;

    [Authored]
    private readonly Button _countUpButton;

    [Authored]
    private readonly Button _requestOwnershipButton;

    [Authored]
    private readonly Button _requestReleaseOwnershipButton;

    [Authored]
    private readonly Button _requestSnapshotButton;

    [Authored]
    private readonly Button _dispatchEventButton;

    [Authored]
    private readonly bool _allowDispatchEventFromAnonymousUser;

    public override bool AllowDispatchEventFromAnonymousUser => _allowDispatchEventFromAnonymousUser;

    protected override string SyncTypeTag => "wcbe";

    public override void OnInitialized(byte[]? latestData)
    {
        // Restores Count from the latest data before any click can change it.
        base.OnInitialized(latestData);
        Footnote = "\nevent:";
        // IsSender is asked at each click, since Interactable is only as recent as the last
        // SyncUpdate.
        _countUpButton.Clicked.Where(_ => IsSender).Subscribe(_ => Count++).AddTo(this);
        _countDownButton.Clicked.Where(_ => IsSender).Subscribe(_ => Count--).AddTo(this);
        _requestOwnershipButton.Clicked.Subscribe(_ => RequestOwnership()).AddTo(this);
        _requestReleaseOwnershipButton.Clicked.Subscribe(_ => RequestReleaseOwnership()).AddTo(this);
        _requestSnapshotButton.Clicked.Subscribe(_ => RequestSnapshot()).AddTo(this);
        _dispatchEventButton.Clicked.Subscribe(_ => DispatchEvent(Encoding.UTF8.GetBytes($"rand={App.Random.Range(0, 100)}"))).AddTo(this);
        // The base class compares Footnote too, so its next SyncUpdate draws the event even if
        // Count is unchanged. "snapshot=7" from sender 3 becomes "event:sender=3 snapshot=7".
        OnReceiveEventAsObservable
            .Subscribe(message => Footnote = $"\nevent:sender={message.SenderId} {Encoding.UTF8.GetString(message.Message)}")
            .AddTo(this);
    }

    public override void SyncUpdate()
    {
        _countUpButton.Interactable = IsSender;
        _countDownButton.Interactable = IsSender;
        _requestOwnershipButton.Interactable = CanRequestOwnership;
        // Whoever has the turn sees only the count and its two buttons.
        _requestOwnershipButton.Owner.Active = CanRequestOwnership;
        _requestReleaseOwnershipButton.Interactable = CanRequestReleaseOwnership;
        _requestSnapshotButton.Interactable = CanRequestSnapshot;
        _dispatchEventButton.Interactable = CanDispatchEvent;
        // Without this call, neither the count nor the owner's name would be refreshed.
        base.SyncUpdate();
    }

    public override void OnRequestSnapshot()
    {
        // Takes the snapshot first, then announces the count in an event, which receivers show as
        // their footnote.
        Snapshot();
        DispatchEvent(Encoding.UTF8.GetBytes($"snapshot={Count}"));
    }
}
