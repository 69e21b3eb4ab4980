/*
 * Edits the guest settings of a live, before it starts or while it is on air. Init fills the
 * model, from the live's media when there is one, and binds the controls. From then on the toggles
 * and the plus and minus buttons hand their edits to Change, which runs the edit and redraws what
 * depends on it. Typed passwords go straight to the model, since no other control here depends on
 * them. ShowLive puts the controls back to what LiveService reports.
 */
namespace Tesmira.Features;

/// <summary>Whether guests may join, how many, and whether they need the owner's approval or a password.</summary>
public sealed class LiveSettingsMenuCollabPresenter : LiveSettingsMenu<LiveSettingsCollab>, ILivePrepareSettingsMenu
{
    [Authored]
    private readonly Toggle _collabToggle;

    [Authored]
    private readonly TextGraphic _collabLabel;

    [Authored]
    private readonly CanvasGroup _maxParticipantItem;

    [Authored]
    private readonly TextGraphic _guestsLimit;

    [Authored]
    private readonly Button _plusButton;

    [Authored]
    private readonly Button _minusButton;

    [Authored]
    private readonly Toggle _randomCollabToggle;

    [Authored]
    private readonly CanvasGroup _collabPasswordItem;

    [Authored]
    private readonly InputField _collabPasswordField;

    [Inject]
    private readonly CollabConfig _collabConfig;

    [Inject]
    private readonly LiveService _liveService;

    public override LiveSettingsCategory Category => LiveSettingsCategory.Collab;
    public override string TitleId => Label.LiveCollab;
    public bool IsEnabled => Model.IsEnabled;
    public Observable<bool> OnEnableValueChanged => _collabToggle.Changed;
    /// <summary>
    /// The password matters only when guests may join. Null, which means that nothing was typed, is
    /// checked like an empty one.
    /// </summary>
    public bool IsLiveStartOk => !IsEnabled || CollabConfig.CheckCollabSettingPassword(Model.CollabPassword ?? "");

    /// <summary>Whether more guests may join than fit on the stage. A live that has started without this can't change to it.</summary>
    private bool IsAprilFool =>
        _liveService.IsOnAir ? _collabConfig.IsAprilFoolCollabNum(_liveService.CollabSettingNum.Value) : _liveService.IsAvailableAprilFool.Value;

    public void SetEnable(bool isEnable) => _collabToggle.IsOn = isEnable;

    /// <summary>Shows the live's current settings for guests, without changes that the server has refused.</summary>
    public void ShowLive()
    {
        // A limit of 0 means that guests are off. The model then keeps its last number, so
        // switching guests on again starts from that and not from 0.
        var isOpen = _liveService.CollabSettingNum.Value > 0;
        if (isOpen)
        {
            Model.CurrentMaxParticipant = _liveService.CollabSettingNum.Value;
            _randomCollabToggle.IsOn = _liveService.CollabAcceptanceType.Value == Media.CollabAcceptanceTypeRandom;
        }
        _collabToggle.IsOn = isOpen;
        // Runs last, because moving the random toggle can lead to SetRandom, which leaves "" as
        // the password. It also redraws the number and the buttons when neither toggle has moved.
        Change(ResetPassword);
    }

    /// <summary>Forgets what was typed, so that the live keeps the password it has.</summary>
    public void ResetPassword()
    {
        _collabPasswordField.SetWithoutNotice("");
        Model.CollabPassword = null;
    }

    public override void Init()
    {
        base.Init();
        if (_liveService.OnAirMedia is { } media)
            Model.Load(media);
        else if (IsAprilFool)
            Model.CurrentMaxParticipant = CollabConfig.AprilFool2021MaxCollabSettingNum;

        _collabLabel.Text = Localizer.GetString(IsAprilFool ? Label.LiveCollabAprilFool2021 : Label.LiveCollab);
        Bind(_collabToggle, IsEnabled, isOn => Change(() => Model.IsEnabled = isOn));
        Bind(_randomCollabToggle, Model.IsRandomCollab, isOn => Change(() => SetRandom(isOn)));
        On(
            _plusButton,
            () => Change(() => Model.CurrentMaxParticipant = _collabConfig.AddCollabSettingNum(Model.CurrentMaxParticipant, IsAprilFool))
        );
        On(
            _minusButton,
            () => Change(() => Model.CurrentMaxParticipant = _collabConfig.ReduceCollabSettingNum(Model.CurrentMaxParticipant, IsAprilFool))
        );
        _collabPasswordField.Changed.Subscribe(text => Model.CollabPassword = text).AddTo(this);
        Change(ResetPassword);
    }

    private void SetRandom(bool isOn)
    {
        Model.IsRandomCollab = isOn;
        // Writes null, so it has to come before the "" below. The other way round the "" would be
        // lost, and the live would keep its old password.
        ResetPassword();
        if (isOn)
            Model.CollabPassword = "";
    }

    /// <summary>
    /// Edits to the number, IsEnabled or IsRandomCollab belong in here, or the controls go stale.
    /// With guests and random both on, for example, the number can be changed but the password
    /// field is locked.
    /// </summary>
    private void Change(Action change)
    {
        change();
        _guestsLimit.Text = $"{Model.CurrentMaxParticipant}";
        _plusButton.Interactable = !_collabConfig.IsMaxCollabSettingNum(Model.CurrentMaxParticipant, IsAprilFool);
        _minusButton.Interactable = !_collabConfig.IsMinCollabSettingNum(Model.CurrentMaxParticipant);
        SetInteractable(_maxParticipantItem, IsEnabled);
        SetInteractable(_randomCollabToggle, IsEnabled);
        SetInteractable(_collabPasswordItem, IsEnabled && !Model.IsRandomCollab);
    }
}
