/*
 * Turns button presses into streams of status types and draws the status it is given; it holds no
 * points itself. The presenter listens to the streams, changes its model and calls back with the
 * data to show and the model that decides which buttons are enabled. Confirm and reset only open a
 * question, and it is the OK button there that the presenter hears. The lists of texts and buttons
 * are indexed by the numeric value of the status type, so their authored order must match the
 * enum.
 */
namespace Tesmira.Fishing;

public sealed class PlayerStatusSettingView : ModalManageViewBase
{
    [Inject]
    private readonly SoundManager _soundManager;

    /// <summary>In the order of <see cref="PlayerStatusType"/>, like the two lists of buttons.</summary>
    [Authored]
    private readonly List<TextGraphic> _statusText = [];

    [Authored]
    private readonly List<GameButton> _statusUp = [];

    [Authored]
    private readonly List<GameButton> _statusDown = [];

    [Authored]
    private readonly TextGraphic _attributeText;

    [Authored]
    private readonly PlayerStatusSettingAttributeIcon _attributeIcon;

    [Authored]
    private readonly TextGraphic _attributeDescription;

    [Authored]
    private readonly TextGraphic _undistributedPoints;

    [Authored]
    private readonly GameButton _statusConfirmButton;

    [Authored]
    private readonly GameButton _statusResetButton;

    [Authored]
    private readonly GameButton _statusInformationButton;

    [Authored]
    private readonly PlayerStatusSettingMessageModal _confirmModal;

    [Authored]
    private readonly PlayerStatusSettingMessageModal _resetModal;

    [Authored]
    private readonly SceneObject _informationModal;

    [Authored]
    private readonly GameButton _informationClose;

    private readonly Subject<PlayerStatusType> _up = new();
    private readonly Subject<PlayerStatusType> _down = new();

    /// <summary>Fires again and again while the button is held.</summary>
    public Observable<PlayerStatusType> OnTapUp => _up;

    public Observable<PlayerStatusType> OnTapDown => _down;
    public Observable<Unit> OnTapConfirmModalOkButton => _confirmModal.OnTapOkButton;
    public Observable<Unit> OnTapResetModalOkButton => _resetModal.OnTapOkButton;

    public void ShowStatus(SynchronizedPlayerStatusData status)
    {
        // Pairs by position, so the values must stand in the enum's order: with Str 3 and Luc 1,
        // the first text becomes 3 and the fourth 1.
        foreach (var (text, points) in _statusText.Zip([status.Str, status.Dex, status.Agi, status.Luc]))
            text.Text = $"{points}";
        var attribute = PlayerAttributeUtility.TryGetAttributeType(status.Attribute);
        _attributeIcon.SetAttribute(attribute);
        _attributeText.Text = GameLocalizer.GetString(PlayerAttributeUtility.GetAttributeLocalizeLabel(attribute));
        // The presenter sends an empty key if the attribute has no information.
        _attributeDescription.Text = GameLocalizer.GetString(status.AttributeLangKey ?? "");
        _undistributedPoints.Text = $"{GameLocalizer.GetString("common_status_point_stock")}：{status.UndistributedPoint}";
    }

    /// <param name="model">If null, the buttons that change something are disabled.</param>
    public void SetButtons(PlayerStatusSettingModel? model)
    {
        foreach (var type in Enum.GetValues<PlayerStatusType>())
        {
            // Without a model the calls yield null, and null == true is false, so the button is
            // disabled.
            _statusUp[(int)type].SetEnabled(model?.CanIncrement(type) == true);
            _statusDown[(int)type].SetEnabled(model?.CanDecrement(type) == true);
        }
        // Both patterns also fail for a null model. Confirm needs an unsaved change, whereas reset
        // looks at the stored points: with 1, 1, 1, 1 stored it stays disabled, even after a point
        // was added on screen.
        _statusConfirmButton.SetEnabled(model is { IsDirty: true });
        _statusResetButton.SetEnabled(model is { CanReset: true });
    }

    protected override Task OnInitialize(bool isPlayer)
    {
        // The loop variable is new in each round, so every handler keeps its own status type.
        foreach (var type in Enum.GetValues<PlayerStatusType>())
        {
            var up = _statusUp[(int)type];
            var down = _statusDown[(int)type];
            up.Owner.Name = $"{type}Up";
            down.Owner.Name = $"{type}Down";
            SetupButton(up, () => _up.OnNext(type), isPlayer, isExecuteWhenLongDown: true);
            SetupButton(down, () => _down.OnNext(type), isPlayer, isExecuteWhenLongDown: true);
        }
        // Opens the question only; nothing is sent until its OK button is tapped.
        SetupButton(_statusConfirmButton, _confirmModal.Open, isPlayer);
        SetupButton(_statusResetButton, _resetModal.Open, isPlayer);
        SetupButton(_statusInformationButton, () => ShowInformation(true), isPlayer);
        SetupButton(_informationClose, () => ShowInformation(false), isPlayer);
        // The panel carries a button of its own, so a tap on it closes the information just like
        // the close button.
        SetupButton(_informationModal.Require<GameButton>(), () => ShowInformation(false), isPlayer);
        return Task.CompletedTask;
    }

    private void ShowInformation(bool isActive)
    {
        _soundManager.PlaySE(VodoSoundNames.SeButtonClose01);
        _informationModal.Active = isActive;
    }
}

/// <summary>A question over the status screen. Either answer closes it.</summary>
public sealed class PlayerStatusSettingMessageModal : ModalDialogUI
{
    [Authored]
    private readonly GameButton _statusOk;

    [Authored]
    private readonly GameButton _statusCancel;

    /// <summary>
    /// Fires for OK alone. The dialog's own subscription closes it as well, so listeners needn't.
    /// </summary>
    public Observable<Unit> OnTapOkButton => _statusOk.Clicked;

    protected override void OnCreate()
    {
        base.OnCreate();
        // Cancel has no other effect than closing, which leaves the unsaved points as they are.
        _statusOk.Clicked.Merge(_statusCancel.Clicked).Subscribe(_ => Close()).AddTo(this);
    }
}
