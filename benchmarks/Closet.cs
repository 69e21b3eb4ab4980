/*
 * Opens the closet on top of a started Home and takes its own timings while setting up; the usual
 * frame measurement then runs over the table of 500 items that is left on screen. MeasureChange
 * makes one change and steps the app until the avatar has been reloaded. The figures travel from
 * SetUp to Measure as text in _report.
 */
using System.Diagnostics;
using R3;
using Tesmira.Avatars;
using Tesmira.Features;

namespace Benchmarks;

/// <summary>The closet: how soon a tap and a colour show, what 200 changes leave in memory, and then a grid of 500 items at rest.</summary>
public sealed class Closet : Home
{
    private const int Changes = 200;

    private string _report = "";

    private static Container Services => Container.Of(App.Scene.Get<Tesmira.Desktop.MainInstaller>()!.Owner);

    public override bool IsLong => true;

    public override void SetUp()
    {
        base.SetUp();
        RootNavigator.GetRouter().Transition(WindowType.Closet);
        WaitUntilIdle();
        var closet = Services.Resolve<ClosetService>();
        var window = App.Scene.Get<ClosetPresenter>()!;
        App.Scene.Get<TabController>()!.ChangePageImmediate(PartsSetCategory.Tops);
        var all = ClosetPresenter.CreateListByMode(closet.PartsSets.CurrentValue, closet.CustomMode.Value, closet.SelectedOriginal.CurrentValue)!;
        var tops = all.FindAll(set => set is { CategoryEnum: PartsSetCategory.Tops, IsBlank: false });

        // The first rounds fetch the bundles and fill the caches.
        Wear(tops.Count * 3);
        var before = GC.GetTotalMemory(forceFullCollection: true);
        var taps = Wear(Changes);
        var grown = (GC.GetTotalMemory(forceFullCollection: true) - before) / 1e6;
        var colour = MeasureChange(() => closet.SelectTexture(ColorUtil.HairColors[3], PartsSetCategory.Hair, -1, isForceOverwrite: true));

        var table = App.Scene.GetAll<ClosetTableView>().First(page => page.Category == PartsSetCategory.Tops);
        // The 500 items have ids of their own but borrow the thumbnails of the real tops in turn.
        table.ReloadClosetCells([.. Enumerable.Range(0, 500).Select(id => new PartsSet { Id = id, Thumbnail = tops[id % tops.Count].Thumbnail })]);
        WaitUntilIdle();
        _report =
            $"\n  a tap is worn after {taps[Changes / 2]:F0} ms (median; worst {taps[^1]:F0}), a colour after {colour.Frames} frames;"
            + $" {Changes} changes leave {grown:F1} MB of managed memory; 500 items have {table.Owner.GetAllBelow<ClosetCell>(inactiveToo: true).Count()} rows";

        // Goes round the tops, so that neighbouring picks differ when there are several, and
        // returns the times sorted: index 100 of 200 is the median and the last is the worst.
        List<double> Wear(int count) =>
            [.. Enumerable.Range(0, count).Select(i => MeasureChange(() => window.SelectPartsSetOnTable(tops[i % tops.Count])).Milliseconds).Order()];
    }

    /// <summary>
    /// The left side is evaluated first, so the text is read after the measurement and not before
    /// SetUp has filled it.
    /// </summary>
    public override string Measure() => base.Measure() + _report;

    private static (double Milliseconds, int Frames) MeasureChange(Action change)
    {
        // Subscribed before the change is made, so a reload that is announced during the call
        // itself is not missed.
        var worn = Services.Resolve<AvatarService>().LocalAvatarReloaded.FirstAsync();
        var clock = Stopwatch.StartNew();
        var frames = 0;
        change();
        while (!worn.IsCompleted)
        {
            if (clock.Elapsed.TotalSeconds > 30)
                throw new TimeoutException("The change does not show.");
            // The app advances only when it is stepped here; a plain wait for the task would block
            // the thread that has to complete it.
            AppHost.Current.Step();
            Thread.Sleep(1);
            frames++;
        }
        return (clock.Elapsed.TotalMilliseconds, frames);
    }

    /// <summary>
    /// Waits by count and not by a condition: 300 steps with 2 ms between them, so at least 0.6
    /// seconds.
    /// </summary>
    private static void WaitUntilIdle()
    {
        for (var frame = 0; frame < 300; frame++)
        {
            AppHost.Current.Step();
            Thread.Sleep(2);
        }
    }
}
