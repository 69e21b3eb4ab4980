namespace Tesmira.Fishing;

/// <summary>The plus button with which a player buys a full boss gauge.</summary>
public sealed class BossGaugeUpdateUI : Component
{
    [Inject]
    private readonly PlayerManager _playerManager;

    [Authored]
    private readonly Image _plusButtonImage;

    [Authored]
    private readonly Image _plusButtonOffImage;

    private readonly Subject<Unit> _presses = new();
    private bool _isInteractable = true;

    public Observable<Unit> OnPressPlusButton => _presses.Where(_ => _isInteractable);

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
    }
}
