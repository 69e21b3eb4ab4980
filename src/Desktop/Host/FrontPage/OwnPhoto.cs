namespace Tesmira.Desktop;

/// <summary>A photo that <see cref="UserPortrait"/> has taken of the user's avatar. It is hidden until there is one.</summary>
internal sealed class OwnPhoto : Component, IPortrait
{
    /// <summary>The avatar's pose in the photo; empty for the portrait.</summary>
    [Authored]
    private readonly string _pose = "";

    private DateTime _time;

    /// <summary>Shows the photo as it is now.</summary>
    public void Refresh()
    {
        var file = new FileInfo(UserPortrait.FileOf(_pose));
        // A new user may have no photo but the portrait yet.
        if (!file.Exists)
            file = new FileInfo(UserPortrait.FileOf(""));
        if (!file.Exists)
            Owner.Active = false;
        if (!file.Exists || file.LastWriteTimeUtc == _time)
            return;
        _time = file.LastWriteTimeUtc;
        try
        {
            var photo = ImageTexture.Decode(File.ReadAllBytes(file.FullName));
            var image = Owner.Require<TextureImage>();
            if (image.Texture != null)
                image.Texture.Destroy();
            image.Texture = photo;
            Owner.Active = true;
        }
        catch (Exception error) when (error is IOException or InvalidDataException)
        {
            App.Log.Warning($"{file} cannot be shown: {error.Message}");
        }
    }
}
