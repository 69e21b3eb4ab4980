namespace Tesmira.Desktop;

/// <summary>A live that is on air now.</summary>
internal sealed record LiveOnAir(int Id, string Owner, string OwnerName, string OwnerIcon, string Title, int WatchCount, bool IsAgeRestricted);

/// <summary>A live in the front page's list. A tap opens it for watching.</summary>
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

    private LiveOnAir _live = null!;

    public void Show(LiveOnAir live)
    {
        _face.Show(live.OwnerIcon);
        _live = live;
        _title.Text = live.Title;
        _owner.Text = live.OwnerName;
        _viewCount.Text = live.WatchCount.ToString("N0", Localizer.Culture);
    }

    protected override void OnStart() => Owner.Require<Button>().Clicked.Subscribe(_ => WatchAsync(_live).Forget()).AddTo(this);

    private static async Task WatchAsync(LiveOnAir live)
    {
        var host = HostApp.Current;
        if (!live.IsAgeRestricted || await host.Get<AgeQuestion>().AskAsync())
            host.Launch("ClientRenderingViewer", new { MediaId = live.Id });
    }
}
