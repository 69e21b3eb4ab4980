namespace Tesmira.Desktop;

/// <summary>The front page's list of lives that are on air, refreshed while it is shown.</summary>
internal sealed class HostLives : Component, ICellSource
{
    private const float SecondsBetweenPolls = 2;
    private const float RowHeight = 64;

    /// <summary>The half row shows that the list scrolls.</summary>
    private const float MaxVisibleRows = 2.5f;

    [Authored]
    private readonly HostLive _row;

    [Authored]
    private readonly SceneObject _nobody;
    private IReadOnlyList<LiveOnAir> _lives = [];
    private CancellationTokenSource? _end;

    int ICellSource.Count => _lives.Count;

    float ICellSource.SizeOf(int index) => RowHeight;

    Component ICellSource.CellFor(int index, CellList list)
    {
        var row = list.Take(_row);
        row.Show(_lives[index]);
        return row;
    }

    /// <summary>Returns the lives of others; null if the servers don't answer.</summary>
    public static async Task<IReadOnlyList<LiveOnAir>?> FetchAsync(CancellationToken cancel)
    {
        try
        {
            var lives = await HostApp.Current.Servers.GetAsync<LiveOnAir[]>($"lives?viewer={HostApp.Current.PumloId}", cancel);
            return [.. lives.Where(static live => !HostApp.Current.IsUser(live.Owner))];
        }
        catch (Exception) when (!cancel.IsCancellationRequested)
        {
            return null;
        }
    }

    /// <summary>Passes on the lives of others from the next frame on, again and again, until it is cancelled.</summary>
    public static async Task FollowAsync(Action<IReadOnlyList<LiveOnAir>> show, CancellationToken cancel)
    {
        await App.Frame.Next(cancel); // a new screen is active for an instant before it is hidden
        while (true)
        {
            if (await FetchAsync(cancel) is { } lives)
                show(lives);
            await App.Frame.Delay(SecondsBetweenPolls, cancel, Clock.Real);
        }
    }

    protected override void OnEnable() => FollowAsync(Show, CancellationTokenSourceHelper.Recreate(ref _end)).Forget();

    protected override void OnDisable() => CancellationTokenSourceHelper.SafeRelease(ref _end);

    private void Show(IReadOnlyList<LiveOnAir> lives)
    {
        if (lives.SequenceEqual(_lives))
            return;
        // Enter would open another live than the one that the tab key has chosen.
        if (App.Ui.Focus != null && App.Ui.Focus.IsBelow(Owner) && !lives.Select(IdOf).SequenceEqual(_lives.Select(IdOf)))
            App.Ui.Focus = null;
        _lives = lives;
        _nobody.Active = lives.Count == 0;
        Owner.Require<LayoutItem>().PreferredHeight = RowHeight * MathF.Min(lives.Count, MaxVisibleRows);
        var list = Owner.Require<CellList>();
        list.Source = this;
        list.Reload(1 - Owner.Require<ScrollView>().Fraction.Y);

        static int IdOf(LiveOnAir live) => live.Id;
    }
}
