namespace Tesmira.Features;

/// <summary>The field for the title of a new live, with hints on what is still wrong, and the start button.</summary>
public sealed class LivePrepareView : Component
{
    private const string TitleCountOverTextColorCode = "#F73D59";

    [Authored]
    private readonly InputField _liveTitleField;

    [Authored]
    private readonly PlainText _liveTitleCountNumberText;

    [Authored]
    private readonly SceneObject _liveTitleCountRequiredText;

    [Authored]
    private readonly SceneObject _liveTitleCountOverText;

    [Authored]
    private readonly SceneObject _liveTitleTipsBalloon;

    [Authored]
    private readonly Button _liveStartButton;

    [Authored]
    private readonly Button _backButton;

    [Authored]
    private readonly SceneObject _passwordHint;

    public InputField LiveTitleField => _liveTitleField;
    public Button BackButton => _backButton;
    public Observable<Unit> OnClickBack => _backButton.Clicked;
    public Observable<Unit> OnClickLiveStart => _liveStartButton.Clicked;

    /// <summary>Shows how long the title is, and whether that is too long.</summary>
    public void UpdateLiveTitleCounter(int current, int max)
    {
        var isOver = current > max;
        _liveTitleCountNumberText.Text = isOver ? $"<b><color={TitleCountOverTextColorCode}>{current}</color></b>/{max}" : $"{current}/{max}";
        _liveTitleCountOverText.Active = isOver;
        _liveTitleCountRequiredText.Active = current == 0;
    }

    /// <summary>Shows the hint that says why the live cannot start although its title is valid.</summary>
    public void SetPasswordHintVisible(bool isVisible) => _passwordHint.Active = isVisible;

    public void SetLiveStartInteractable(bool isInteractable) => _liveStartButton.Interactable = isInteractable;

    /// <summary>Shows the avatar's speech bubble that explains the title field to new users.</summary>
    public void SetLiveTitleTipsBalloonVisible(bool isVisible) => _liveTitleTipsBalloon.Active = isVisible;

    /// <summary>
    /// The return key goes from the title, or after a choice, to the start button, and there starts the live. It never does that at once, as it puts the
    /// user on air.
    /// </summary>
    protected override void OnStart() =>
        _liveTitleField
            .Submitted.AsUnitObservable()
            .Merge(BackKeyHelper.FreeReturns.Where(_ => _liveStartButton.CanInteract && _liveStartButton.Owner.IsInReach()))
            .Subscribe(_ => FocusStartButton())
            .AddTo(this);

    /// <summary>A double press counts once.</summary>
    private void FocusStartButton()
    {
        App.Ui.Focus = _liveStartButton.Owner;
        App.Ui.GuardFirstMoment(awaitsPause: false, Ui.DoublePressSeconds);
    }
}
