/*
 * Edits the profile through a draft in ProfileService, which outlives the fields' contents when
 * the page is left for a photo. The owner calls Clear before loading and Show once the user is
 * known; typing then updates the draft. Saving sends only the draft and drops it on success,
 * unless it changed meanwhile.
 */
namespace Tesmira.Features;

/// <summary>Lets users change their name, self-introduction and profile image.</summary>
public sealed class EditProfileView : Component
{
    [Authored]
    private readonly TopBar _header;

    [Authored]
    private readonly Button _profileImageButton;

    [Authored]
    private readonly InputField _nameInputField;

    [Authored]
    private readonly InputField _selfIntroductionInputField;

    [Authored]
    private readonly Button _submitButton;

    [Authored]
    private readonly TextGraphic _statusText;

    [Inject]
    private readonly StreamerRepository _streamerRepository;

    [Inject]
    private readonly AbstractPresenterFactory _windows;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly LoadingCover _loadingCover;

    [Inject]
    private readonly ProfileService _profileService;

    [Inject]
    private readonly INativeInterfaceOutput _output;

    [Authored]
    public TextureImage ProfileImage { get; private set; }

    [Authored]
    public OpeningPage Opening { get; private set; }

    /// <summary>
    /// Back presses count only while this page is active.
    /// </summary>
    public Observable<Unit> OnClose => _header.Back.Where(_ => Owner.Active);
    public Observable<Unit> OnClickImage => _profileImageButton.OnClickAsObservableSafety().Where(_ => _windows.Has(WindowType.Photography));

    public void Show(StreamerUser user)
    {
        // A null draft means untouched, so the loaded value shows, while an emptied introduction
        // is "" and stays empty. Setting without notice keeps loaded values from entering the
        // draft as if typed.
        _nameInputField.SetWithoutNotice(_profileService.Draft.Nickname ?? user.Nickname);
        _selfIntroductionInputField.SetWithoutNotice(_profileService.Draft.Description ?? user.Description);
        SetEditable(true);
    }

    /// <summary>Disables the fields until the profile has loaded: saving before that would erase the values not typed yet.</summary>
    public void Clear()
    {
        _statusText.Text = "";
        SetEditable(false);
    }

    protected override void OnStart()
    {
        // Submitting from the keyboard doesn't pass through the button, so the button's state is
        // checked for both. This stops a blank name or a profile not loaded yet from being saved.
        _submitButton
            .Clicked.Merge(_nameInputField.Submitted.AsUnitObservable())
            .Where(_ => _submitButton.Interactable)
            .Subscribe(_ => UpdateProfileAsync().Forget())
            .AddTo(this);
        // Follows the text shown rather than only typed changes, so that the button matches the
        // name in the field.
        _nameInputField.Shown.Subscribe(AllowSaving).AddTo(this);
        _nameInputField.Changed.Subscribe(name => Change(_profileService.Draft with { Nickname = name })).AddTo(this);
        _selfIntroductionInputField.Changed.Subscribe(text => Change(_profileService.Draft with { Description = text })).AddTo(this);
    }

    private void Change((string? Nickname, string? Description) draft)
    {
        // Each edit replaces one half of the pair and keeps the other. The status goes too,
        // because "updated" no longer holds for the new text.
        _profileService.Draft = draft;
        _statusText.Text = "";
    }

    private void SetEditable(bool isEditable)
    {
        _nameInputField.Interactable = isEditable;
        _selfIntroductionInputField.Interactable = isEditable;
        // Runs after the name field is switched, because AllowSaving reads its Interactable. A
        // name of three spaces keeps the button disabled even in editable fields.
        AllowSaving(_nameInputField.Text);
    }

    /// <summary>Nobody can be without a name.</summary>
    private void AllowSaving(string name) => _submitButton.Interactable = _nameInputField.Interactable && !string.IsNullOrWhiteSpace(name);

    private async Task UpdateProfileAsync()
    {
        // Held until the method returns, on failure too, so the save counts as under way during
        // the whole request.
        using var saving = App.UnsavedWork.HoldSaving();
        _statusText.Text = "";
        // Only what was typed: the user may have changed the rest in another program.
        var typed = _profileService.Draft;
        // If only the name was typed, the introduction goes out as null. The image address is null
        // in each request from here.
        var request = new UpdateProfileRequest(typed.Description, IconUrl: null, typed.Nickname, VisibleSnsTwitterUrl: null);
        var response = await _loadingCover.ShowWhileAsync(cancel => _streamerRepository.UpdateProfileAsync(request, cancel), Lifetime);
        // On failure the draft and the fields stay as they are, so the user can submit again
        // without retyping.
        if (!_errorHandler.Accepts(response))
            return;
        // The keyboard still types below the cover.
        if (_profileService.Draft == typed)
            _profileService.Draft = default;
        _statusText.Text = Localizer.GetString(Label.SettingsUpdated);
        // The host shows the name too.
        _output.SendEvent(NativeEventOutput.MakeStateRequestUpdateEvent());
    }
}
