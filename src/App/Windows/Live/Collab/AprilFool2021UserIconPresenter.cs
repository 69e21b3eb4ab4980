/*
 * Binds a reusable icon to one user at a time: their picture, their voice and their profile on a
 * tap. SetUser starts loading the picture, and OnUpdate meanwhile polls the loudness and passes
 * news to the view. Clear frees the icon for the next user. From the profile, the live's owner can
 * block a guest.
 */
namespace Tesmira.Features;

/// <summary>Shows one user in the grid, and highlights them while they speak.</summary>
public sealed class AprilFool2021UserIconPresenter : Component
{
    private const int UserIconSize = 256;

    [Authored]
    private readonly AprilFool2021UserIconView _view;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly StreamerRepository _streamerRepository;

    [Inject]
    private readonly NetworkImageCacheService _networkImageCacheService;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    private LoudnessWithVersion _prevLoudness = LoudnessWithVersion.Invalid;
    private CancellationTokenSource? _cts;
    private ProfileDialog? _profileDialog;

    public AprilFool2021UserIconView View => _view;

    /// <summary>Empty while the icon is free.</summary>
    public string PumloId { get; private set; } = "";

    public void SetUser(string pumloId)
    {
        PumloId = pumloId;
        Owner.Active = true;
        // Forgets the last user's reading, whose version says nothing about the new user's.
        _prevLoudness = LoudnessWithVersion.Invalid;
        SetUserAsync(pumloId, CancellationTokenSourceHelper.Recreate(ref _cts)).Forget();
    }

    public void Clear()
    {
        PumloId = "";
        Owner.Active = false;
        _view.Clear();
        CancellationTokenSourceHelper.SafeRelease(ref _cts);
    }

    protected override void OnUpdate()
    {
        var current = _liveService.GetLoudnessPercentage(PumloId);
        // A reading counts once. Without the version check, an old loud one would renew the
        // highlight in each frame.
        if (!current.IsValid || current.Version == _prevLoudness.Version)
            return;
        _prevLoudness = current;
        _view.Mute(current.Loudness == SarnetUtil.LoudnessPercentageMute);
        // Silence doesn't put out the rim, which runs out by itself; a change of the mute mark
        // does so at once.
        if (current.Loudness is not (0 or SarnetUtil.LoudnessPercentageMute))
            _view.Highlight();
    }

    protected override void OnDestroy()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _cts);
        // The profile would otherwise outlive the icon that opened it.
        if (_profileDialog != null)
            _profileDialog.NativeDialogClose();
    }

    private async Task SetUserAsync(string pumloId, CancellationToken cancellationToken)
    {
        // Takes away the former user's picture before the wait.
        _view.SetUserIcon(null);
        var response = await NetworkUtil.RetryAFewTimesAsync(
            cancel => _streamerRepository.FetchUserAsync(pumloId, cancel),
            _errorHandler,
            cancellationToken
        );
        // Without a result, a user or a picture address, the placeholder stays and a tap does
        // nothing, since the click is subscribed further down.
        if (response.Result?.Streamer is not { IconUrl.Length: > 0 } user)
            return;
        var texture = await _networkImageCacheService.GetCacheWithResizeAsync(user.IconUrl, UserIconSize, cancellationToken);
        // The icon may have passed to another user during the wait, even if the picture still
        // arrived.
        cancellationToken.ThrowIfCancellationRequested();
        _view.SetUserIcon(texture);
        _view.OnClickAsObservable().Subscribe(_ => ShowProfileDialog(user)).RegisterTo(cancellationToken);
    }

    private void ShowProfileDialog(StreamerUser user)
    {
        // The viewer must own the live and be looking at somebody else. For a guest who looks at
        // anyone, and for the owner's own profile, this is false and the block button is hidden.
        var canBlock = user.PumloId != _appDataHolder.PumloId && _liveService.MediaOwnerPumloId.Value == _appDataHolder.PumloId;
        _profileDialog = _dialogFactory.MakeDialog<ProfileDialog.Factory, ProfileDialog>();
        _profileDialog.ShowDialog(user, canBlock ? () => BlockAsync(user).Forget() : null);
    }

    private async Task BlockAsync(StreamerUser user)
    {
        // Tied to the component's lifetime and not to the user's token, so the request goes on if
        // the icon is freed meanwhile.
        var response = await _streamerRepository.BlockAsync(user.PumloId, Lifetime);
        if (_errorHandler.Accepts(response))
            (await _dialogFactory.MakeNoticeDialogAsync(Lifetime)).ShowDialog(Localizer.GetString(Label.ProfileBlockSuccess));
    }
}
