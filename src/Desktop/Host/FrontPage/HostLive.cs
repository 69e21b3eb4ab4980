namespace Tesmira.Desktop;

/// <summary>A live that somebody gives now.</summary>
internal sealed record LiveOnAir(int Id, string Owner, string OwnerName, string OwnerIcon, string Title, int WatchCount);

/// <summary>A live on the front page. Whoever taps it watches.</summary>
internal sealed class HostLive : Component
{
    [Authored]
    private readonly TextGraphic _title;

    [Authored]
    private readonly TextGraphic _owner;

    [Authored]
    private readonly TextGraphic _viewCount;

    [Authored]
    private readonly HostPicture _face;

    private int _mediaId;

    public void Show(LiveOnAir live)
    {
        _face.Show(live.OwnerIcon);
        (_mediaId, _title.Text, _owner.Text) = (live.Id, live.Title, live.OwnerName);
        _viewCount.Text = live.WatchCount.ToString("N0", Localizer.Culture);
    }

    protected override void OnStart() =>
        Owner.Require<Button>().Clicked.Subscribe(_ => HostApp.Current.Launch("ClientRenderingViewer", new { MediaId = _mediaId })).AddTo(this);
}
