namespace Tesmira.Desktop;

/// <summary>The lives that one can watch now, in the host's menu; up to date while that is shown.</summary>
internal sealed class HostLives : Component, ICellSource
{
    private const float SecondsBetweenLooks = 2;
    private const float RowHeight = 64;

    /// <summary>More are reached by scrolling, which the half one tells.</summary>
    private const float MostRowsInSight = 3.5f;

    [Authored]
    private readonly HostLive _row;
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
        for (; ; await App.Frame.Delay(SecondsBetweenLooks, cancel, Clock.Real))
            Show(await FetchAsync(cancel));
    }

    /// <summary>While the servers do not answer there is nothing to watch.</summary>
    private static async Task<IReadOnlyList<LiveOnAir>> FetchAsync(CancellationToken cancel)
    {
        try
        {
            return await HostApp.Current.FetchLivesAsync(cancel);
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
        Owner.Require<LayoutItem>().PreferredHeight = RowHeight * MathF.Min(lives.Count, MostRowsInSight);
        var list = Owner.Require<CellList>();
        list.Source = this;
        list.Reload(1 - Owner.Require<ScrollView>().Fraction.Y);
    }
}
