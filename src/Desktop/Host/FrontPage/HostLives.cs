namespace Tesmira.Desktop;

/// <summary>The lives that one can watch now, on the front page; up to date while that is shown.</summary>
internal sealed class HostLives : Component, ICellSource
{
    private const float SecondsBetweenLooks = 2;
    private const float RowHeight = 64;

    /// <summary>More are reached by scrolling, which the half one tells.</summary>
    private const float MostRowsInSight = 2.5f;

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

    protected override void OnEnable() => FollowAsync(CancellationTokenSourceHelper.Recreate(ref _end)).Forget();

    protected override void OnDisable() => CancellationTokenSourceHelper.SafeRelease(ref _end);

    private async Task FollowAsync(CancellationToken cancel)
    {
        await App.Frame.Next(cancel); // a screen is shown for no time when it is made
        while (true)
        {
            Show(await FetchAsync(cancel));
            await App.Frame.Delay(SecondsBetweenLooks, cancel, Clock.Real);
        }
    }

    /// <summary>While the servers do not answer there is nothing to watch.</summary>
    private static async Task<IReadOnlyList<LiveOnAir>> FetchAsync(CancellationToken cancel)
    {
        try
        {
            var lives = await HostApp.Current.Servers.GetAsync<LiveOnAir[]>("lives", cancel);
            return [.. lives.Where(static live => !HostApp.Current.IsUser(live.Owner))];
        }
        catch (Exception) when (!cancel.IsCancellationRequested)
        {
            return [];
        }
    }

    private void Show(IReadOnlyList<LiveOnAir> lives)
    {
        if (lives.SequenceEqual(_lives))
            return;
        _lives = lives;
        _nobody.Active = lives.Count == 0;
        Owner.Require<LayoutItem>().PreferredHeight = RowHeight * MathF.Min(lives.Count, MostRowsInSight);
        var list = Owner.Require<CellList>();
        list.Source = this;
        list.Reload(1 - Owner.Require<ScrollView>().Fraction.Y);
    }
}
