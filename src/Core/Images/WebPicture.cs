namespace Tesmira.Core;

/// <summary>Shows a picture by address. Until it has come, and without one, the placeholder shows.</summary>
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
        ShowAsync(url).Forget();
    }

    private async Task ShowAsync(string url)
    {
        var texture = url == "" ? null : await _networkImageCacheService.GetCacheAsync(url, Lifetime);
        if (url != _url)
            return;

        _picture.Texture = texture;
        _picture.Owner.Active = texture != null;
        if (_placeholder != null)
            _placeholder.Active = texture == null;
        if (texture == null)
            _url = ""; // the next call tries again
    }
}
