namespace Tesmira.Features;

/// <summary>
/// Shows whom the user is about to meet, and how far the download is. It lies outside the Download window, so that it stays until the
/// next window has somebody on stage and hides it.
/// </summary>
public sealed class DownloadProfileFloatingView : Component, IShowsWait
{
    private const int IconSize = 256;
    private const float FadeTime = 0.3f;

    [Authored]
    private readonly TextGraphic _userName;

    [Authored]
    private readonly TextGraphic _description;

    [Authored]
    private readonly TextureImage _image;

    [Authored]
    private readonly TextureImage _backImage;

    [Authored]
    private readonly CanvasGroup _canvasGroup;

    [Authored]
    private readonly BlurImageComponent _blurImage;

    [Inject]
    private readonly NetworkImageRepository _networkImageRepository;

    [Inject]
    private readonly AppLifecycleService _appLifecycleService;

    bool IShowsWait.FillsWindow => true;

    /// <summary>The view that is on screen, or null.</summary>
    public static DownloadProfileFloatingView? Find(UIManager uiManager) => uiManager.Owner.GetBelow<DownloadProfileFloatingView>(inactiveToo: true);

    public void Show() => FadeTo(1);

    /// <summary>Fades the view out and destroys it, unless it is shown again meanwhile.</summary>
    public void Hide() => FadeTo(0).Then(() => Owner.Destroy());

    public void Setup(string nickname, string description, string iconUrl)
    {
        _userName.Text = nickname;
        _description.Text = description;
        if (iconUrl != "")
            LoadIconAsync(iconUrl).Forget();
    }

    protected override void OnCreate() => _appLifecycleService.OnClosing.Subscribe(_ => Owner.Destroy()).AddTo(this);

    private Tween FadeTo(float alpha)
    {
        _canvasGroup.KillTweens();
        return _canvasGroup.FadeTo(alpha, FadeTime);
    }

    private async Task LoadIconAsync(string iconUrl)
    {
        var response = await _networkImageRepository.GetImageAsync(NetworkImageUtil.GetResizedUrl(iconUrl, IconSize), Lifetime);
        if (!response.Ok)
            return;
        ShowOwned(_image, response.Result);
        ShowOwned(_backImage, _blurImage.Blur(response.Result));
    }

    private void ShowOwned(TextureImage image, Texture texture)
    {
        image.Texture = texture;
        image.Owner.Active = true;
        Lifetime.Register(() => texture.Destroy());
    }

    public sealed class Factory : Factory<DownloadProfileFloatingView>
    {
        public DownloadProfileFloatingView ShowOn(UIManager uiManager)
        {
            // If content becomes outdated during a live, the Download window opens a second time, and there is a view already.
            if (Find(uiManager) is { } earlier)
                earlier.Owner.Destroy();
            var view = Create();
            view.Owner.SetParent(uiManager.MiddleCanvas, Keep.Local);
            view.Show();
            return view;
        }
    }
}
