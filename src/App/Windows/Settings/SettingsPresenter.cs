namespace Tesmira.Features;

/// <summary>Two pages, one at a time: the profile with links to other windows, and its editor.</summary>
public sealed class SettingsPresenter : AbstractPresenter
{
    [Authored]
    private readonly SettingsView _settingsView;

    [Authored]
    private readonly EditProfileView _editProfileView;

    [Authored]
    private readonly SceneObject _canvas;

    [Inject]
    private readonly ProfileService _profileService;

    [Inject]
    private readonly NetworkImageRepository _images;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    private readonly AsyncLock _leaving = new();
    private ImageTexture? _icon;

    /// <summary>Whether the host has opened the editor itself. Back then leads to the host.</summary>
    private bool IsOnlyEditor => SettingsLaunchOption.IsEditing(_appDataHolder.LaunchOption);

    protected override void OnStart()
    {
        _settingsView.OnClick.Subscribe(Go).AddTo(this);
        _settingsView.OnClickEdit.Subscribe(_ => ChangePageAsync(isEditing: true).Forget()).AddTo(this);
        _editProfileView.OnClose.Where(_ => _canvas.Active).Subscribe(_ => _leaving.TryRunAsync(LeaveEditorAsync, Lifetime).Forget()).AddTo(this);
        _editProfileView.OnClickImage.Subscribe(_ => Router.Push(WindowType.Photography)).AddTo(this);
        // The page hides while the photo is taken, and then shows the new one and the texts typed before.
        App.Frame.Watch(() => Router.Top == WindowType.Settings).Skip(1).Subscribe(ShowCanvas).AddTo(this);
        App.UnsavedWork.ReportEdits(() => _profileService.HasUnsavedDraft, PutAside).AddTo(this);
        var left = App.UnsavedWork.TakeUp<OpenEditor>();
        SetUnsavedName(left?.Name);
        ChangePageAsync(IsOnlyEditor || left is not null).Forget();
        if (left is { IsPosing: true })
            App.Frame.Post(() => Router.Push(WindowType.Photography));
    }

    protected override void OnDestroy() => ShowIcon(null);

    /// <summary>Back leads to where the user came from: the host's front page, or Home.</summary>
    private void Go(WindowType window)
    {
        if (window == WindowType.Home && SettingsLaunchOption.MatchType(_appDataHolder.LaunchOption))
            Router.GoToVantorCloseState(startFromDownload: false);
        else
            Router.Transition(window);
    }

    /// <summary>Asks first if a name was typed and not saved. A typed introduction needs no question, since it is kept.</summary>
    private async Task LeaveEditorAsync(CancellationToken cancel)
    {
        if (_profileService.HasUnsavedName && !await _dialogFactory.ConfirmDiscardAsync(cancel))
            return;
        SetUnsavedName(null);
        if (IsOnlyEditor)
            Go(WindowType.Home);
        else
            await ChangePageAsync(isEditing: false);
    }

    private OpenEditor? PutAside() =>
        _editProfileView.Owner.Active ? new(_profileService.Draft.Nickname, IsPosing: Router.Top == WindowType.Photography) : null;

    /// <param name="name">Null drops it: it would be saved with the next change, although the user has abandoned it.</param>
    private void SetUnsavedName(string? name) => _profileService.Draft = _profileService.Draft with { Nickname = name };

    private async Task ChangePageAsync(bool isEditing)
    {
        _settingsView.Owner.Active = !isEditing;
        _editProfileView.Owner.Active = isEditing;
        if (!isEditing)
        {
            await RefreshAsync();
            return;
        }
        _editProfileView.Clear();
        var user = await _editProfileView.Opening.LoadAsync(FetchAsync, _errorHandler, Lifetime);
        _editProfileView.Show(user);
        await LoadIconAsync(user);
    }

    private void ShowCanvas(bool isOnTop)
    {
        _canvas.Active = isOnTop;
        if (isOnTop)
            RefreshAsync().Forget();
    }

    /// <summary>Retries without showing errors, because the links on this page work without the profile.</summary>
    private async Task RefreshAsync()
    {
        if (await NetworkUtil.SilentRetryAsync(FetchAsync, _errorHandler, Lifetime) is not { Ok: true, Result: var user })
            return;
        _settingsView.Show(user);
        await LoadIconAsync(user);
    }

    private async Task<APIResponse<StreamerUser>> FetchAsync(CancellationToken cancellationToken) =>
        (await _profileService.FetchSelfProfileAsync(cancellationToken)).Select(() => _profileService.StreamerUser);

    private async Task LoadIconAsync(StreamerUser user)
    {
        if (user.IconUrl != "" && await _images.GetImageAsync(user.IconUrl, Lifetime) is { Ok: true } image)
            ShowIcon(image.Result);
    }

    private void ShowIcon(ImageTexture? icon)
    {
        if (_icon != null)
            _icon.Destroy();
        _icon = icon;
        _editProfileView.ProfileImage.Texture = icon;
        _settingsView.ProfileImage.Texture = icon;
    }

    /// <param name="IsPosing">Whether the user is taking a new profile photo.</param>
    private sealed record OpenEditor(string? Name, bool IsPosing);
}
