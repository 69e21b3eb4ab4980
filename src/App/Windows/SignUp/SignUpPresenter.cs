namespace Tesmira.Features;

/// <summary>A new user chooses an avatar, or goes on to make one, and then a name. The host gets both.</summary>
public sealed class SignUpPresenter : AbstractPresenter
{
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

    private readonly Turn _deciding = new();

    protected override void OnStart()
    {
        SetupAsync().Forget();
        _view.Carousel.OnFocusAvatarPreset.Subscribe(Choose).AddTo(this);
        _view.OnClickDecide.Subscribe(_ => _deciding.TryRunAsync(_ => DecideAsync(), Lifetime).Forget()).AddTo(this);
        _view.OnClickEdit.Subscribe(_ => _navigator.Next()).AddTo(this);
        _view.OnClickBack.Subscribe(_ => _navigator.Back()).AddTo(this);
        _view.OnClickFinish.Take(1).Subscribe(_ => Close()).AddTo(this);
        _avatarEmoteTutorial.RequestTutorial(_appDataHolder.PumloId);
    }

    private async Task SetupAsync()
    {
        while (!await _signUpService.SetupAsync(Lifetime) || _signUpService.TutorialAvatarPresets is [])
        {
            _signUpService.Reset();
            await _view.OfferRetryAsync(Lifetime);
        }
        if (!_signUpService.IsInitialStartup.Value)
            _view.HideOverlayImage();
        if (_signUpService.IsCustomized)
        {
            _view.EnterUsernameUpdateState();
            return;
        }

        var presets = _signUpService.TutorialAvatarPresets!;
        var worn = _avatarService.LocalAvatarReloaded.FirstAsync(Lifetime);
        _view.Carousel.Setup(presets.Length, _signUpService.SelectedIndex);

        // The user's own looks may come after the presets, and would take the stage.
        _userAvatarService
            .AvatarPartsContainers.Where(static looks => looks is not null)
            .Subscribe(_ => Choose(_signUpService.SelectedIndex))
            .AddTo(this);
        foreach (var (index, preset) in presets.Index())
            LoadIconAsync(preset, index).Forget();
        await worn;
        _signUpService.IsInitialStartup.Value = false;
        _view.FadeOverlayImage();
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
        if (await _loadingCover.ShowWhileAsync(SaveAvatarAndUploadIcon, Lifetime))
            _view.EnterUsernameUpdateState();
    }

    /// <summary>The look has to be saved. Without a picture one can go on, and is told so.</summary>
    private async Task<bool> SaveAvatarAndUploadIcon(CancellationToken cancel)
    {
        Choose(_signUpService.SelectedIndex);
        if (await _closetService.SaveKeepingEdits(cancel) is null)
            return false;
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
        Router.GoToVantorCloseState(startFromDownload: false);
    }
}
