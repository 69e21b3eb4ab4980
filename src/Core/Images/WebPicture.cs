namespace Tesmira.Core;

/// <summary>Shows the image at a URL. Until it has loaded, and without a URL, the placeholder shows.</summary>
public sealed class WebPicture : Component
{
    [Authored]
    private readonly TextureImage _picture;

    [Authored]
    private readonly SceneObject? _placeholder;

    [Inject]
    private readonly NetworkImageCacheService _networkImageCacheService;

    private string _url = "";

    public void Show(string url)
    {
        if (url == _url)
            return;
        _url = url;
        // Otherwise the previous user's face would stay beside a new name while the new image loads.
        SetTexture(null);
        if (url != "")
            ShowAsync(url).Forget();
    }

    private async Task ShowAsync(string url)
    {
        var texture = await _networkImageCacheService.GetCacheAsync(url, Lifetime);
        if (url != _url)
            return;
        SetTexture(texture);
        if (texture == null)
            _url = ""; // the next call tries again
    }

    private void SetTexture(Texture? texture)
    {
        _picture.Texture = texture;
        _picture.Owner.Active = texture != null;
        if (_placeholder != null)
            _placeholder.Active = texture == null;
    }
}
