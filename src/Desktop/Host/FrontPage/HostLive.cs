namespace Tesmira.Desktop;

/// <summary>A live that is on air now.</summary>
/// <param name="GameId">The game or world in which it takes place, else 0.</param>
internal sealed record LiveOnAir(
    int Id,
    string Owner,
    string OwnerName,
    string OwnerIcon,
    string Title,
    int WatchCount,
    bool IsAgeRestricted,
    int GameId
);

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

    private LiveOnAir? _live;

    /// <summary>Tells the user if the live has ended meanwhile.</summary>
    public static async Task WatchAsync(int id, CancellationToken cancel)
    {
        var host = HostApp.Current;
        var lives = await host.AwaitWithSpinnerAsync(HostLives.FetchAsync(cancel));
        if (lives?.FirstOrDefault(live => live.Id == id) is not { } wanted)
            host.ShowToast(Localizer.GetString(lives is null ? Label.ServerErrorNetworkError : Label.LiveWatchEnded));
        else if (!wanted.IsAgeRestricted || await host.Get<AgeQuestion>().AskAsync())
            host.Launch("ClientRenderingViewer", new { MediaId = id });
    }

    public void Show(LiveOnAir live)
    {
        _face.Show(live.OwnerIcon);
        _live = live;
        _title.Text = live.Title;
        _owner.Text = live.OwnerName;
        ShowViewCount();
    }

    protected override void OnStart() => Owner.Require<Button>().Clicked.Subscribe(_ => WatchAsync(_live!.Id, Lifetime).Forget()).AddTo(this);

    /// <summary>The page is switched off and on again when the language changes.</summary>
    protected override void OnEnable() => ShowViewCount();

    private void ShowViewCount() => _viewCount.Text = Localizer.GetFormattedString(Label.LiveViewCount, _live?.WatchCount ?? 0);
}
