namespace Tesmira.Desktop;

/// <summary>Loads a picture, such as somebody's profile picture, from a URL onto one of the host's screens.</summary>
internal sealed class HostPicture : Component
{
    [Authored]
    private readonly TextureImage _picture;

    private readonly NetworkImageRepository _pictures = new(new Core.HttpClient());
    private string _address = "";

    public void Show(string address)
    {
        if (address == _address)
            return;
        _address = address;
        FetchAsync(address).Forget();
    }

    protected override void OnDestroy() => Replace(null);

    private async Task FetchAsync(string address)
    {
        Replace(null);
        var picture = await _pictures.GetImageAsync(address, Lifetime);
        if (address != _address && picture.Ok)
            picture.Result.Destroy();
        else if (picture.Ok)
            Replace(picture.Result);
        else if (address == _address)
            _address = ""; // the next call tries again
    }

    private void Replace(Texture? picture)
    {
        if (_picture.Texture != null)
            _picture.Texture.Destroy();
        _picture.Texture = picture;
        _picture.Owner.Active = picture != null;
    }
}
