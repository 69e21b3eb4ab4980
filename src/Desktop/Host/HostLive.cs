namespace Tesmira.Desktop;

/// <summary>A live in the host's menu. Whoever taps it watches.</summary>
internal sealed class HostLive : Component
{
    [Authored]
    private readonly TextGraphic _title = null!;

    [Authored]
    private readonly TextGraphic _owner = null!;

    [Authored]
    private readonly TextGraphic _viewCount = null!;
    private LiveOnAir? _live;

    public void Show(LiveOnAir live)
    {
        _live = live;
        (_title.Text, _owner.Text) = (live.Title, live.OwnerName);
        _viewCount.Text = live.WatchCount.ToString("N0", Localizer.Culture);
    }

    protected override void OnStart() => Owner.Require<Button>().Clicked.Subscribe(_ => HostApp.Current.Watch(_live!)).AddTo(this);
}
