/*
 * Checks how MyResources loads assets from bundles and how long those bundles count as used. Each
 * load names an owner, an AssetBundleMemoryUnLoader, and the shared
 * UnifiedAssetBundleMemoryUnLoader adds up the owners of each bundle. The other tests make the
 * local server fail, recover or hold its answers, and watch its list of requests to see when a
 * download is retried, given up or queued. The app has to be kept running meanwhile, which Finish,
 * Frames and Seconds do.
 */
using Engine.Tests;

namespace Tesmira.Core;

public sealed class MyResourcesTests
{
    private static UnifiedAssetBundleMemoryUnLoader Shared => UnifiedAssetBundleMemoryUnLoader.Shared;

    [Fact]
    public void A_bundle_counts_as_used_until_its_last_owner_has_gone()
    {
        using var bundles = new TestBundleServer();
        bundles.Add("cloth", [], "cloth.txt", "cotton");
        // The shirt depends on the cloth, so each owner of the shirt holds the cloth as well.
        bundles.Add("shirt", ["cloth"], "shirt.txt", "white");
        using var app = bundles.Start();
        var window = new AssetBundleMemoryUnLoader();
        var avatar = new AssetBundleMemoryUnLoader();

        string? Load(string path, AssetBundleMemoryUnLoader owner) =>
            app.Finish(MyResources.LoadAssetBundleAsync<TextAsset>(path, owner, CancellationToken.None))?.Text;

        Assert.Equal("white", Load("shirt", window));
        Assert.Equal("white", Load("shirt", window));
        Assert.Equal("white", Load("shirt", avatar));
        Assert.Equal("cotton", Load("cloth", avatar));
        // The shirt has two owners, and the second load by the window does not raise the shared
        // count. The cloth has three holds: one through the shirt for each owner and one from the
        // direct load.
        Assert.Equal((2, 3), (Shared.ReferenceCountOf("shirt"), Shared.ReferenceCountOf("cloth")));

        window.Clear("shirt");
        // The window loaded the shirt twice, so the first Clear leaves it an owner and the second
        // ends that.
        Assert.Equal(2, Shared.ReferenceCountOf("shirt"));
        window.Clear("shirt");
        // One Clear too many must not take away the hold of the avatar.
        window.Clear("shirt");
        Assert.Equal(1, Shared.ReferenceCountOf("shirt"));

        // Drops all holds at once. The load after it counts from zero, so the earlier holds of the
        // avatar are not added.
        Shared.InvalidateAll();
        Load("shirt", avatar);
        Assert.Equal((1, 1), (Shared.ReferenceCountOf("shirt"), Shared.ReferenceCountOf("cloth")));
        window.Dispose();
        avatar.Dispose();
        // The counts are read after a pause, so they need not fall at the very moment of Dispose.
        app.Seconds(1.1f);
        Assert.Equal((0, 0), (Shared.ReferenceCountOf("shirt"), Shared.ReferenceCountOf("cloth")));
    }

    [Fact]
    public void A_missing_or_broken_asset_gives_null_and_a_failed_download_is_retried()
    {
        using var bundles = new TestBundleServer();
        bundles.Add("note", [], "note.txt", "hello");
        bundles.Add("odd", [], "odd.prefab.xml", "<Nothing />");
        using var app = bundles.Start();
        using var owner = new AssetBundleMemoryUnLoader();

        // A name that is not in the list gives a plain false instead of an exception.
        Assert.Equal((false, null), app.Finish(MyResources.TryLoadAssetBundleAsync<TextAsset>("gone", owner, default)));
        Assert.Null(app.Finish(MyResources.LoadAssetBundleAsync<ObjectTemplate>("odd.prefab", owner, default)));
        app.ExpectError("odd.prefab.xml");
        app.ExpectError("'odd.prefab' cannot be used");

        bundles.Status = 500;
        var load = MyResources.LoadAssetBundleAsync<TextAsset>("note", owner, default);
        // A second request shows that the answer 500 was taken as passing and tried again. The 404
        // that follows ends the attempts.
        while (bundles.Requests.Count < 2)
            app.Frames();
        bundles.Status = 404;
        Assert.Null(app.Finish(load, withinSeconds: 30));
        app.ExpectError("'note' cannot be used");
        bundles.Status = 0;
        // The failure is not remembered: the same name loads once the server works again.
        Assert.Equal("hello", app.Finish(MyResources.LoadAssetBundleAsync<TextAsset>("note", owner, default))?.Text);
    }

    [Fact]
    public void Waiting_for_a_file_ends_when_only_that_file_keeps_failing()
    {
        using var bundles = new TestBundleServer();
        bundles.Broken = bundles.Add("sock", [], "sock.txt", "blue");
        bundles.Add("shoe", [], "shoe.txt", "brown");
        using var app = bundles.Start();
        using var owner = new AssetBundleMemoryUnLoader();

        var sock = MyResources.LoadAssetBundleAsync<TextAsset>("sock", owner, default);
        // Seven requests for one file must not be enough to give up as long as nothing else has
        // succeeded.
        while (bundles.Requests.Count < 7)
            app.Seconds(1);
        // So far the whole server may be failing, so the load goes on trying.
        Assert.False(sock.IsCompleted);

        // This success shows that the server works, so the trouble lies with the sock alone and
        // its load may end with null.
        Assert.Equal("brown", app.Finish(MyResources.LoadAssetBundleAsync<TextAsset>("shoe", owner, default))?.Text);
        Assert.Null(app.Finish(sock, withinSeconds: 40));
        app.ExpectError("'sock' cannot be used");
        // The other file is stored by now, so this time no download shows that the server works.
        Assert.Null(app.Finish(MyResources.LoadAssetBundleAsync<TextAsset>("sock", owner, default), withinSeconds: 60));
        app.ExpectError("'sock' cannot be used");
    }

    [Fact]
    public void At_most_thirty_downloads_run_at_once_and_a_cancelled_one_frees_its_slot()
    {
        using var bundles = new TestBundleServer();
        foreach (var i in Enumerable.Range(0, 40))
            bundles.Add($"note{i}", [], $"note{i}.txt", $"{i}");
        using var app = bundles.Start();
        using var owner = new AssetBundleMemoryUnLoader();
        using var impatient = new CancellationTokenSource();
        var gate = new TaskCompletionSource();
        // No answer comes until the gate opens, so each started download keeps its slot.
        bundles.Gate = gate.Task;

        var loads = Enumerable
            .Range(0, 40)
            .Select(i => MyResources.LoadAssetBundleAsync<TextAsset>($"note{i}", owner, i is 3 or 35 ? impatient.Token : default))
            .ToArray();
        while (bundles.Requests.Count < 30)
            app.Frames();
        // Gives a thirty-first request time to show up if the limit did not hold.
        app.Seconds(0.5f);
        Assert.Equal(30, bundles.Requests.Count);

        impatient.Cancel();
        // Cancelling load 3 frees one slot, and one more request follows although the gate is
        // still closed.
        while (bundles.Requests.Count < 31)
            app.Frames();
        gate.SetResult();
        // The 40 loads without the two cancelled ones.
        Assert.Equal(38, loads.Where((_, i) => i is not (3 or 35)).Count(load => app.Finish(load)?.Text != null));
        Assert.All([loads[3], loads[35]], load => Assert.True(load.IsCanceled));
    }

    /// <summary>
    /// The limit doubles from 1000 with each attempt: attempt 4 gives 1000 * 16 = 16000. It stops
    /// at 32000, and a large number such as 40 must not overflow on the way.
    /// </summary>
    [Theory]
    [InlineData(0, 1000)]
    [InlineData(4, 16000)]
    [InlineData(40, 32000)]
    public void Pauses_between_attempts_grow_up_to_half_a_minute(int attempt, int limit)
    {
        var pauses = Enumerable.Range(0, 2000).Select(_ => MyResources.CalcRetryDelayMilliseconds(attempt)).ToArray();
        // The pauses are random between 500 and the limit. With 2000 of them, the smallest and the
        // largest practically come close to both ends: for attempt 0 at most 550 and at least 900.
        Assert.InRange(pauses.Min(), 500, 500 + limit / 20);
        Assert.InRange(pauses.Max(), limit * 9 / 10, limit - 1);
    }
}
