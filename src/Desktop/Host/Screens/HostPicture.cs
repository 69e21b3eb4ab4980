/*
 * Holds one downloaded texture at a time and destroys it when another takes its place; the latest
 * address decides whether a response still counts.
 */
namespace Tesmira.Desktop;

/// <summary>Loads a picture, such as somebody's profile picture, from a URL onto one of the host's screens.</summary>
internal sealed class HostPicture : Component
{
    [Authored]
    private readonly TextureImage _picture;

    private readonly NetworkImageRepository _pictures = new(new Core.HttpClient());
    private string _address = "";
    private bool _hasFailed;

    public void Show(string address)
    {
        if (address == _address && !_hasFailed)
            return;
        _address = address;
        FetchAsync(address).Forget();
    }

    protected override void OnEnable()
    {
        // A failed download is tried again when the component is next enabled.
        if (_hasFailed)
            Show(_address);
    }

    protected override void OnDestroy() => Replace(null);

    private async Task FetchAsync(string address)
    {
        _hasFailed = false;
        Replace(null);
        var picture = await _pictures.GetImageAsync(address, Lifetime);
        // If A's picture arrives after Show(B), it is destroyed unseen; if A fails late,
        // _hasFailed stays as it is, since it speaks only for B.
        if (address != _address && picture.Ok)
            picture.Result.Destroy();
        else if (picture.Ok)
            Replace(picture.Result);
        else if (address == _address)
            _hasFailed = true;
    }

    private void Replace(Texture? picture)
    {
        if (_picture.Texture != null)
            _picture.Texture.Destroy();
        _picture.Texture = picture;
        _picture.Owner.Active = picture != null;
    }
}
