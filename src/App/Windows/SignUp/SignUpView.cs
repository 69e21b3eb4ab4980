namespace Tesmira.Features;

/// <summary>The two steps of signing up, under a cover until the first avatar is there.</summary>
public sealed class SignUpView : Component
{
    private const float FadeOutOverlayImageDuration = 0.3f;

    [Authored]
    private readonly CanvasGroup _overlay;

    [Authored]
    private readonly Button _backButton;

    [Authored]
    private readonly SceneObject _avatarSelectRoot;

    [Authored]
    private readonly Button _avatarDecideButton;

    [Authored]
    private readonly Button _avatarEditButton;

    [Authored]
    private readonly SceneObject _usernameUpdateRoot;

    [Authored]
    private readonly InputField _nameInputField;

    [Authored]
    private readonly Button _finishNameInputButton;

    [Authored]
    public PresetCarousel Carousel { get; private set; }

    [Authored]
    public OpeningPage Opening { get; private set; }

    public string Username => _nameInputField.Text.Trim();
    public Observable<Unit> OnClickDecide => _avatarDecideButton.Clicked;
    public Observable<Unit> OnClickEdit => _avatarEditButton.OnClickAsObservableSafety();
    public Observable<Unit> OnClickBack => _backButton.OnClickAsObservableSafety().Merge(BackKeyHelper.PressesFor(_backButton));
    public Observable<Unit> OnClickFinish =>
        _finishNameInputButton.Clicked.Merge(_nameInputField.Submitted.AsUnitObservable()).Where(_ => _finishNameInputButton.Interactable);

    public void HideOverlayImage() => _overlay.Owner.Active = false;

    public void FadeOverlayImage() => _overlay.FadeTo(0, FadeOutOverlayImageDuration).Then(HideOverlayImage);

    /// <summary>Whether the first step is shown, the choice of an avatar. The second is the name.</summary>
    public bool IsChoosingAvatar => _avatarSelectRoot.Active;

    public void ShowBackButton() => _backButton.Owner.Active = true;

    /// <summary>Fills in the user's existing name, selected, unless they have typed another one.</summary>
    public void PrefillName(string name)
    {
        if (_nameInputField.Text != "")
            return;
        _nameInputField.Text = name;
        _nameInputField.Anchor = 0;
        _nameInputField.Caret = name.Length;
    }

    /// <param name="typed">What the user has typed before a call.</param>
    public void EnterUsernameUpdateState(string? typed = null)
    {
        if (typed is not null)
            _nameInputField.SetWithoutNotice(typed);
        _avatarSelectRoot.Active = false;
        _usernameUpdateRoot.Active = true;
        _backButton.Owner.Active = true;
        _nameInputField.AutoFocus();
    }

    protected override void OnStart() =>
        _nameInputField
            .Shown.Prepend(() => _nameInputField.Text)
            .Subscribe(name => _finishNameInputButton.Interactable = !string.IsNullOrWhiteSpace(name))
            .AddTo(this);
}
