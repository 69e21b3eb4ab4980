namespace Tesmira.Features;

/// <summary>A new user chooses an avatar, or goes on to make one, and then a name. The host gets both.</summary>
public sealed class SignUpPresenter : AbstractPresenter
{
    /// <summary>Each of the ready-made avatars greets with a gesture of its own.</summary>
    private static readonly int[] Greetings = [Gestures.Hello, Gestures.VSign, Gestures.Hooray, Gestures.ThumbsUp, Gestures.ByeBye, Gestures.Clap];

    [Authored]
    private readonly SignUpView _view;

    [Inject]
    private readonly SignUpService _signUpService;

    [Inject]
    private readonly SignUpNavigator _navigator;

    [Inject]
    private readonly AvatarService _avatarService;

    [Inject]
    private readonly UserAvatarService _userAvatarService;

    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly NewAvatarLook _newAvatarLook;

    [Inject]
    private readonly ProfileService _profileService;

    [Inject]
    private readonly ImageUploadFlow _imageUploadFlow;

    [Inject]
    private readonly NetworkImageCacheService _images;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    [Inject]
    private readonly AvatarEmoteTutorial _avatarEmoteTutorial;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly LoadingCover _loadingCover;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    private readonly AsyncLock _deciding = new();
    private int? _greeted;

    private bool IsNewcomer => SignUpLaunchOption.IsNewcomer(_appDataHolder.LaunchOption);

    protected override void OnStart()
    {
        _navigator.TakeUp();
        SetupAsync().Forget();
        App.UnsavedWork.ReportStep(() => _view.IsChoosingAvatar ? null : new TypedName(_view.Username)).AddTo(this);
        _view.Carousel.OnFocusAvatarPreset.Subscribe(Choose).AddTo(this);
        _view.OnClickDecide.Subscribe(_ => _deciding.TryRunAsync(_ => DecideAsync(), Lifetime).Forget()).AddTo(this);
        _view.OnClickEdit.Subscribe(_ => _navigator.Next()).AddTo(this);
        _view.OnClickBack.Subscribe(_ => GoBack()).AddTo(this);
        _view.OnClickFinish.Take(1).Subscribe(_ => Close()).AddTo(this);
        _avatarEmoteTutorial.RequestTutorial(_appDataHolder.PumloId);
        if (IsNewcomer)
            return;
        _view.ShowBackButton();
        PrefillNameAsync().Forget();
    }

    private async Task PrefillNameAsync()
    {
        if ((await _profileService.FetchSelfProfileAsync(Lifetime)).Ok)
            _view.PrefillName(_profileService.StreamerUser.Nickname);
    }

    /// <summary>From the choice of an avatar: restores the user's former one and closes the view. From the name: one step back.</summary>
    private void GoBack()
    {
        if (!_view.IsChoosingAvatar)
        {
            _navigator.Back();
            return;
        }
        _closetService.GiveUpNewAvatar();
        _signUpService.Reset();
        Router.GoToVantorCloseState(startFromDownload: false);
    }

    private async Task SetupAsync()
    {
        var presets = await _view.Opening.LoadAsync(_signUpService.SetupAsync, _errorHandler, Lifetime);
        if (!_signUpService.IsInitialStartup.Value)
            _view.HideOverlayImage();
        else if (IsNewcomer)
            ResumeWithSavedLook(presets);
        // A call has interrupted the user in the second step.
        var typed = App.UnsavedWork.TakeUp<TypedName>();
        if (_signUpService.IsCustomized || typed is not null)
        {
            _view.EnterUsernameUpdateState(typed?.Name);
            ShowStage();
            return;
        }

        var avatarReloaded = _avatarService.LocalAvatarReloaded.FirstAsync(Lifetime);
        _view.Carousel.Setup(presets.Length, _signUpService.SelectedIndex);

        // Chooses the preset again when the user's own looks have loaded, because they would replace it on stage.
        _userAvatarService
            .AvatarPartsContainers.Where(static looks => looks is not null)
            .Subscribe(_ => Choose(_signUpService.SelectedIndex))
            .AddTo(this);
        foreach (var (index, preset) in presets.Index())
            LoadIconAsync(preset, index).Forget();
        await avatarReloaded;
        ShowStage();
        _avatarService.LocalAvatarReloaded.Prepend(Unit.Default).Subscribe(_ => Greet()).AddTo(this);
    }

    /// <summary>Newcomers who left before they had a name still wear what they saved. With an avatar of their own, only the name is missing.</summary>
    private void ResumeWithSavedLook(TutorialAvatarPreset[] presets)
    {
        if (_closetService.FindSavedLookIn(presets.Select(static preset => preset.UserAvatar)) is { } index)
        {
            _signUpService.SelectedIndex = index;
            return;
        }
        _signUpService.IsCustomized = true;
        _signUpService.Look = _closetService.SelectedId;
    }

    private void ShowStage()
    {
        _signUpService.IsInitialStartup.Value = false;
        _view.FadeOverlayImage();
        _navigator.GoOn();
    }

    private void Greet()
    {
        if (_greeted == _signUpService.SelectedIndex)
            return;
        _greeted = _signUpService.SelectedIndex;
        OpeningEmote.PlayAsync(Greetings[_signUpService.SelectedIndex % Greetings.Length], Lifetime).Forget();
    }

    private async Task LoadIconAsync(TutorialAvatarPreset preset, int index) =>
        _view.Carousel.SetIconTexture(index, await _images.GetCacheAsync(preset.IconUrl, Lifetime));

    private void Choose(int index)
    {
        _signUpService.SelectedIndex = index;
        if (_closetService.AvatarPartsContainers is not null && _signUpService.GetSelectedTutorialAvatarPreset() is { } preset)
            _closetService.RestoreAvatar(preset.UserAvatar);
    }

    private async Task DecideAsync()
    {
        _nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeSelectContentSignUpSkipButton());
        _signUpService.IsCustomized = false;
        if (
            await _newAvatarLook.ChooseAsync(Lifetime) is { } look
            && await _loadingCover.ShowWhileAsync(cancel => SaveAvatarAndUploadIcon(look, cancel), Lifetime)
        )
            _view.EnterUsernameUpdateState();
    }

    /// <summary>Returns whether the look was saved. If only the icon's upload fails, the user sees an error but can go on.</summary>
    private async Task<bool> SaveAvatarAndUploadIcon(int look, CancellationToken cancel)
    {
        Choose(_signUpService.SelectedIndex);
        if (await _closetService.SaveAsLook(look, cancel) is null)
            return false;
        // Only for newcomers: others may already have an icon, and may still abandon the new avatar.
        if (!IsNewcomer)
            return true;
        var icon = _view.Carousel.GetIconTexture(_signUpService.SelectedIndex)?.Encode(ImageFormat.Png);
        await _imageUploadFlow.UploadProfileIconAsync("file.png", icon, ProfileRepository.ShootingLocationType.Default, cancel);
        return true;
    }

    private void Close()
    {
        _nativeInterfaceOutput.SendEvent(
            NativeEventOutput.MakeSignUpUsernameUpdateEvent(_view.Username, _signUpService.GetSelectedTutorialAvatarPreset()?.Id ?? "")
        );
        _signUpService.Reset();
        _signUpService.NewName = _view.Username;
        Router.GoToVantorCloseState(startFromDownload: false);
    }

    private sealed record TypedName(string Name);
}
