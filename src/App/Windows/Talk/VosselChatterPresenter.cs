namespace Tesmira.Features;

/// <summary>Fills a member's cell: what their avatar's camera films while their video is on, else their card.</summary>
public sealed class VosselChatterPresenter : Component
{
    private const int UserIconSize = 256;
    private readonly CompositeDisposable _following = [];

    [Authored]
    private readonly VosselChatterView _view;

    [Authored]
    private readonly BlurImageComponent _blurImageComponent;

    [Inject]
    private readonly VosselService _vosselService;

    [Inject]
    private readonly VosselRepository _vosselRepository;

    [Inject]
    private readonly NetworkImageCacheService _imageCache;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    private VosselAvatar? _avatar;
    private VosselChatterState _state;
    private CancellationTokenSource? _profileLoad;
    private RenderTarget? _blurred;
    private RenderTarget? _texture;
    private (int Width, int Height) _preferredSize;

    /// <summary>Whether the card is shown instead of the avatar. Also if the member's look is missing: the card at least names them.</summary>
    private bool IsHidden => _state.ShouldHideAvatar || !_avatar!.IsReady.CurrentValue || _avatar.Avatar.IsMissing.CurrentValue;

    /// <summary>Whether the avatar will appear as soon as its look and its first pose have arrived.</summary>
    private bool IsAwaited =>
        !_state.ShouldHideAvatar
        && !_avatar!.Avatar.IsMissing.CurrentValue
        && (!_avatar.IsReady.CurrentValue || _avatar.Avatar.IsLoading.CurrentValue);

    protected override void OnCreate()
    {
        _view.Avatar.WhereNotNull().Subscribe(SetAvatar).AddTo(this);
        _view.OnRemoveFromParent.Subscribe(_ => RemoveFromParent()).AddTo(this);
        _view.OnTextureSizeChanged.Subscribe(UpdateAvatarTextureForAnimation).AddTo(this);
        _view.OnRectAnimationFinished.Subscribe(_ => UpdateAvatarTextureForFixed()).AddTo(this);
        _vosselService.IsCalling.Subscribe(isCalling => _view.SetProfileIconVisible(!isCalling)).AddTo(this);
    }

    /// <summary>Avatars stay loaded while the view is closed, but needn't be rendered.</summary>
    protected override void OnDisable()
    {
        if (_avatar != null)
            _avatar.Hide();
    }

    protected override void OnDestroy()
    {
        ReleaseAvatar();
        Release(_blurred);
        Release(_texture);
    }

    private static void Release(Texture? texture)
    {
        if (texture != null)
            texture.Destroy();
    }

    private void SetAvatar(VosselAvatar avatar)
    {
        ReleaseAvatar();
        _avatar = avatar;
        _state = default;
        ShowTexture();
        _view.SetNickname("");
        _view.SetProfileBackground(null);
        _view.SetProfileIcon(null);
        Observable
            .Merge<bool>(avatar.IsReady, avatar.Avatar.IsLoading, avatar.Avatar.IsMissing)
            .Subscribe(_ => UpdateState(avatar))
            .AddTo(_following);
        _vosselService.OnChatterStateChanged.Where(id => id == avatar.PumloId).Subscribe(_ => UpdateState(avatar)).AddTo(_following);
        _vosselService
            .OnChatterLoudnessChanged.Where(id => id == avatar.PumloId)
            .Prepend(avatar.PumloId)
            .Subscribe(id => _view.SetLoudness(_vosselService.GetChatterLoudness(id)))
            .AddTo(_following);
        SetupProfile(avatar.PumloId);
    }

    private void ReleaseAvatar()
    {
        _following.Clear();
        CancellationTokenSourceHelper.SafeRelease(ref _profileLoad);
        if (_avatar != null)
            _avatar.SetRenderTargetTexture(null);
        _avatar = null;
    }

    private void RemoveFromParent()
    {
        ReleaseAvatar();
        _view.FadeOut(() => Owner.Destroy());
    }

    private void UpdateState(VosselAvatar avatar)
    {
        var state = _vosselService.GetChatterState(avatar.PumloId);
        var hasReturned = _state.IsMiniplayer && !state.IsMiniplayer;
        _state = state; // before the avatar is loaded again, which calls this method
        // While a member has the talk in the mini player, they can change their look or name.
        if (hasReturned)
        {
            avatar.LoadAvatar();
            SetupProfile(avatar.PumloId);
        }
        _view.ShowProfile(IsHidden);
        _view.ShowLoading(IsAwaited);
        _view.ShowMicMuted(state.IsMicMuted);
        if (IsHidden)
            avatar.Hide();
        else
            avatar.Show();
    }

    private void SetupProfile(string pumloId) => SetupProfileAsync(pumloId, CancellationTokenSourceHelper.Recreate(ref _profileLoad)).Forget();

    private async Task SetupProfileAsync(string pumloId, CancellationToken cancel)
    {
        var response = await NetworkUtil.SilentRetryAsync(end => _vosselRepository.FetchVosselStreamerInfoAsync(pumloId, end), _errorHandler, cancel);
        if (!response.Ok)
            return;
        _view.SetNickname(response.Result.Nickname ?? "");
        if (
            response.Result.IconUrl is not { Length: > 0 } url
            || await _imageCache.GetCacheWithResizeAsync(url, UserIconSize, cancel) is not { } icon
        )
            return;
        Release(_blurred);
        // Twice, so that only calm colours are left of clothes and hair: the card can be as wide as half the window.
        var onceBlurred = _blurImageComponent.Blur(icon);
        _blurred = _blurImageComponent.Blur(onceBlurred);
        onceBlurred.Destroy();
        _view.SetProfileBackground(_blurred);
        _view.SetProfileIcon(icon);
    }

    /// <summary>A cell that gets narrower keeps its wide texture while it slides, so that nothing is cut off above and below.</summary>
    private void UpdateAvatarTextureForAnimation((int Width, int Height) size)
    {
        _preferredSize = size;
        if (_texture == null || (float)size.Width / size.Height >= (float)_texture.Width / _texture.Height)
            CreateAndSetAvatarTexture();
    }

    private void UpdateAvatarTextureForFixed()
    {
        if (_avatar != null && _texture != null && (_texture.Width, _texture.Height) != _preferredSize)
            CreateAndSetAvatarTexture();
    }

    private void CreateAndSetAvatarTexture()
    {
        Release(_texture);
        _texture = new RenderTarget(_preferredSize.Width, _preferredSize.Height, depthBits: 24);
        ShowTexture();
    }

    private void ShowTexture()
    {
        _avatar!.SetRenderTargetTexture(_texture);
        _view.SetAvatarTexture(_texture);
    }
}
