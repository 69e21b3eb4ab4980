/*
 * Fills one row with a live's texts and picture, and passes that live to the app when the row's
 * button is clicked. Show can be called again with another live, so a picture that arrives late is
 * checked against the live shown by then. The row owns its texture.
 */
namespace Tesmira.Desktop;

/// <summary>A live in the host's menu. Whoever taps it watches.</summary>
internal sealed class HostLive : Component
{
    [Authored]
    private readonly TextGraphic _title;

    [Authored]
    private readonly TextGraphic _owner;

    [Authored]
    private readonly TextGraphic _viewCount;

    [Authored]
    private readonly TextureImage _picture;

    private readonly NetworkImageRepository _pictures = new(new Core.HttpClient());
    private LiveOnAir? _live;

    public void Show(LiveOnAir live)
    {
        // Must run before _live changes. With the same icon the texture stays, so a new view count
        // alone fetches nothing.
        if (live.OwnerIcon != _live?.OwnerIcon)
            ShowPictureAsync(live.OwnerIcon).Forget();
        _live = live;
        (_title.Text, _owner.Text) = (live.Title, live.OwnerName);
        _viewCount.Text = live.WatchCount.ToString("N0", Localizer.Culture);
    }

    protected override void OnStart() => Owner.Require<Button>().Clicked.Subscribe(_ => HostApp.Current.Watch(_live!)).AddTo(this);

    protected override void OnDestroy() => ReplacePicture(null);

    private async Task ShowPictureAsync(string address)
    {
        ReplacePicture(null);
        var picture = await _pictures.GetImageAsync(address, Lifetime);
        // A picture for an address the row has since left is destroyed, as nothing else would
        // release it.
        if (picture.Ok && address == _live?.OwnerIcon)
            ReplacePicture(picture.Result);
        else if (picture.Ok)
            picture.Result.Destroy();
    }

    private void ReplacePicture(Texture? picture)
    {
        if (_picture.Texture != null)
            _picture.Texture.Destroy();
        (_picture.Texture, _picture.Owner.Active) = (picture, picture != null);
    }
}
