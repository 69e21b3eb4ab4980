/*
 * Shows the guests button as long as a collab is available and opens the sheet with it. The
 * presenter fills the list, but is asked to only while the sheet is open, so changes among the
 * guests cost nothing behind a closed one.
 */
namespace Tesmira.Features;

/// <summary>The owner's button for the guests, and the sheet that lists them.</summary>
public sealed class GuestsSheet : Component
{
    [Authored]
    private readonly Button _guestsButton;

    [Authored]
    private readonly SceneObject _panel;

    [Authored]
    private readonly CollabUserCellContainerView _guestList;

    [Inject]
    private readonly CollabUserCellContainerPresenter _presenter;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly LiveEventHelper _liveEventHelper;

    protected override void OnStart()
    {
        _presenter.SetView(_guestList);
        _liveService.CollabAvailable.Subscribe(isAvailable => _guestsButton.Owner.Active = isAvailable).AddTo(this);
        // Subscribed before the refresh below, which needs the panel to be active already when the
        // same click reaches it.
        _guestsButton.Clicked.Subscribe(_ => _panel.Active = true).AddTo(this);
        _panel.Find("Outside")!.On(PointerAction.Click).Subscribe(_ => _panel.Active = false).AddTo(this);
        _guestsButton
            .Clicked.Merge(_liveEventHelper.OnCollabUsersChanged)
            .Where(_ => _panel.Active)
            .Subscribe(_ => _presenter.UpdateCollabUser())
            .AddTo(this);
    }

    /// <summary>
    /// The presenter is not tied to this component by AddTo like the subscriptions, so it is
    /// released here.
    /// </summary>
    protected override void OnDestroy() => _presenter.Dispose();
}
