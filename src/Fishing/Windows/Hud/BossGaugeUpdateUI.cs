/*
 * Sells a full boss gauge through a plus button. The server's offer comes in through SetControl,
 * and FollowMedals weighs it against the medal balance to switch the button on or off, again
 * whenever either of the two changes. A press that gets through goes to Ask, which shows price and
 * time in a dialog; the request to the server leaves only from that dialog's first callback.
 */
namespace Tesmira.Fishing;

/// <summary>The plus button with which a player buys a full boss gauge, for medals and after a question.</summary>
public sealed class BossGaugeUpdateUI : Component
{
    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly MedalManager _medalManager;

    [Inject]
    private readonly VodoDedicatedGameService _gameServer;

    [Inject]
    private readonly CommonDialog _commonDialog;

    [Authored]
    private readonly SceneObject _offer;

    [Authored]
    private readonly Image _plusButtonImage;

    [Authored]
    private readonly Image _plusButtonOffImage;

    private readonly Subject<Unit> _presses = new();
    private bool _isInteractable = true;
    private BossGaugeControl? _control;

    /// <summary>
    /// The filter runs at the moment of the press, so _presses itself may fire while the button is
    /// off without a listener noticing.
    /// </summary>
    public Observable<Unit> OnPressPlusButton => _presses.Where(_ => _isInteractable);

    /// <summary>What the server asks for the gauge now; null while it isn't for sale.</summary>
    public void SetControl(BossGaugeControl? control)
    {
        _control = control;
        FollowMedals();
    }

    public void SetInteractable(bool isInteractable)
    {
        _isInteractable = isInteractable;
        _plusButtonOffImage.Owner.Active = !isInteractable;
    }

    public void SetActive(bool isActive) => _offer.Active = isActive;

    protected override void OnStart()
    {
        CommonButtonScaleAnimation.AttachButtonBehaviour(_plusButtonImage, _presses, _playerManager.IsPlayer);
        // Draws the state the field already holds, which is true unless something set it before
        // the start.
        SetInteractable(_isInteractable);
        _medalManager.CurrentBringMedal.Subscribe(_ => FollowMedals()).AddTo(this);
        OnPressPlusButton.Select(_ => _control).WhereNotNull().Subscribe(Ask).AddTo(this);
    }

    private void FollowMedals()
    {
        // Without an offer the button keeps its last state, and a press ends at the null filter in
        // OnStart. With a price of 500, a balance of 500 switches it on; 499, or a ButtonCount of
        // 1, switches it off.
        if (_control is { } control)
            SetInteractable(control.Medal <= _medalManager.CurrentBringMedal.CurrentValue && control.ButtonCount == 0);
    }

    private void Ask(BossGaugeControl control)
    {
        var price = GameLocalizer.GetFormattedString("common_notes_boss_gage_max", control.ButtonCount + 1, $"{control.Medal:#,0}");
        // The server's day may end at any hour of the user's.
        var next = DateTimeOffset.FromUnixTimeSeconds(control.SwitchingTime).ToLocalTime();
        // Both days are the device's: at 22:00, a switch at 01:00 falls on the next date and takes
        // the text for tomorrow. The two times are the same moment, in JST and in local time.
        var again = GameLocalizer.GetFormattedString(
            next.Date > DateTime.Today ? "common_notes_boss_gage_max_appendix_tomorrow" : "common_notes_boss_gage_max_appendix",
            DateTimeUtility.GetJSTStringWithTimeZone(control.SwitchingTime, "H:mm"),
            $"{next:H:mm}"
        );
        var offer = new DialogData(
            GameLocalizer.GetString("common_label_boss_gage_max"),
            $"{price}\n\n<color=red>{again}</color>",
            buttonPattern: DialogButtonPattern.TwoButton,
            callbacks: [() => _gameServer.SendKeyValueParam("boss_gauge_update", new { }), null]
        );
        _commonDialog.ShowDialog(offer, Lifetime).Forget();
    }
}
