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
    private readonly Image _plusButtonImage;

    [Authored]
    private readonly Image _plusButtonOffImage;

    private readonly Subject<Unit> _presses = new();
    private bool _isInteractable = true;
    private BossGaugeControl? _offer;

    public Observable<Unit> OnPressPlusButton => _presses.Where(_ => _isInteractable);

    /// <summary>What the server asks for the gauge now; null while it isn't for sale.</summary>
    public void SetOffer(BossGaugeControl? offer)
    {
        _offer = offer;
        FollowMedals();
    }

    public void SetInteractable(bool isInteractable)
    {
        _isInteractable = isInteractable;
        _plusButtonOffImage.Owner.Active = !isInteractable;
    }

    /// <summary>Shows or hides the button's whole group, two levels above its image.</summary>
    public void SetActive(bool isActive) => _plusButtonImage.Owner.Parent!.Parent!.Active = isActive;

    protected override void OnStart()
    {
        CommonButtonScaleAnimation.AttachButtonBehaviour(_plusButtonImage, _presses, _playerManager.IsPlayer);
        SetInteractable(_isInteractable);
        _medalManager.CurrentBringMedal.Subscribe(_ => FollowMedals()).AddTo(this);
        OnPressPlusButton.Select(_ => _offer).WhereNotNull().Subscribe(Ask).AddTo(this);
    }

    private void FollowMedals()
    {
        if (_offer is { } offer)
            SetInteractable(offer.Medal <= _medalManager.CurrentBringMedal.CurrentValue && offer.ButtonCount == 0);
    }

    private void Ask(BossGaugeControl control)
    {
        var price = GameLocalizer.GetFormattedString("common_notes_boss_gage_max", control.ButtonCount + 1, $"{control.Medal:#,0}");
        var again = GameLocalizer.GetFormattedString(
            "common_notes_boss_gage_max_appendix",
            DateTimeUtility.GetJSTStringWithTimeZone(control.SwitchingTime, "H:mm")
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
