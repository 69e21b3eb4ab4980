/*
 * Checks how App.Bundles finds, downloads, stores and opens bundles that a TestBundleServer offers
 * over HTTP or straight from its folder. Adding a bundle returns the hash that names its file: the
 * finished one is bundles/hash.zip in the data folder, and .part is appended during the download.
 * The server notes each request with the offset it starts from, and Gate, CutAfter, Status and
 * Damage make it wait, break off, refuse or send bad data. Loads need running frames, so tests
 * start them, step the app, and let Finish run it until the task ends or throws.
 */
namespace Engine.Tests;

public sealed class AssetBundleTests
{
    private const string Lamp = """<Object name="Lamp"><Lamp power="2" /></Object>""";

    /// <summary>
    /// Byte i holds i times the shade, cut to a byte, so byte 1 is the shade itself. PNG loses
    /// nothing, and a loaded picture can be told by that byte.
    /// </summary>
    private static byte[] Picture(byte shade)
    {
        var texture = new ImageTexture(64, 64);
        for (var i = 0; i < texture.Pixels.Length; i++)
            texture.Pixels[i] = (byte)(i * shade);
        return texture.Encode(ImageFormat.Png);
    }

    /// <summary>
    /// Finish rethrows the load's exception, whose kind is what most callers here compare.
    /// </summary>
    private static AssetLoadError ErrorOf(TestApp app, Task load) => Assert.Throws<AssetLoadException>(() => app.Finish(load)).Kind;

    [Fact]
    public void References_are_found_in_their_bundle_and_its_dependencies_before_built_in_files()
    {
        using var bundles = new TestBundleServer();
        using var builtIn = new AssetFolder().With("a.png", Picture(1)).With("b.png", Picture(1)).With("c.png", Picture(1));
        // The dependencies form a ring, hat to shared to deep and back to hat, so the search has
        // to stop at bundles it has already visited.
        bundles.Add("deep", ["hat"], ("b.png", Picture(3)));
        bundles.Add("shared", ["deep"], ("a.png", Picture(2)));
        bundles.Add(
            "hat",
            ["shared"],
            ("Hat.asset.xml", """<Pictures a="a.png" b="b.png" c="c.png" own="own.png" />"""u8.ToArray()),
            ("own.png", Picture(4)),
            ("Stand.prefab.xml", "<Object />"u8.ToArray())
        );
        using var app = bundles.Start(
            new AppOptions { AssetRoots = [builtIn.Path], ComponentAssemblies = [typeof(Pictures).Assembly] },
            bundles.Folder
        );

        Assert.True(App.Bundles.Contains("Hat.asset"));
        Assert.False(App.Bundles.IsStored("Hat.asset"));
        // Dependencies come before the bundles that need them. From deep the walk goes to hat and
        // on to shared, which leads back to deep, so the order is shared, hat, deep.
        Assert.Equal(["shared", "hat", "deep"], App.Bundles.Missing(["deep"]).Select(bundle => bundle.Name));
        var hat = app.Finish(App.Bundles.LoadAsync<Pictures>("Hat.asset"));

        // a comes from shared (2), b from deep through shared (3), c only from the built-in files
        // (1) and own from hat itself (4). The built-in a and b, both of shade 1, must lose.
        Assert.Equal([2, 3, 1, 4], new[] { hat.A, hat.B, hat.C, hat.Own }.Select(picture => ((ImageTexture)picture).Pixels[1]));
        Assert.Same(App.Assets.Load<Texture>("c"), hat.C);
        Assert.True(App.Bundles.IsStored("Hat.asset"));
        Assert.Empty(App.Bundles.Missing(["hat"]));

        // The template keeps its bundle in memory. Without it, the garbage collector could take the bundle after Unload.
        var stand = app.Finish(App.Bundles.LoadAsync<ObjectTemplate>("Stand.prefab"));
        // Unloading must not destroy assets that are still in use, and loading again has to return
        // the same object, not a second copy.
        App.Bundles.Unload("hat");
        App.Bundles.Unload("shared");
        Assert.True(hat.Alive && hat.A.Alive);
        Assert.Same(hat, app.Finish(App.Bundles.LoadAsync<Pictures>("Hat.asset")));
        GC.KeepAlive(stand);
    }

    [Fact]
    public void Bundles_are_downloaded_from_the_servers_new_address()
    {
        using TestBundleServer before = new(),
            after = new();
        before.Add("note", [], "note.txt", "hello");
        after.Add("note", [], "note.txt", "hello");
        using var app = before.Start();
        // The old server fails from here on, after the app has started with it, so the text can
        // only come from the new one.
        before.Status = 500;

        // A Uri made with "/" keeps only the server's root, so both servers are named without the
        // path to their bundles.
        App.Bundles.FollowServer(new Uri(before.Address, "/"), new Uri(after.Address, "/"));

        Assert.Equal("hello", app.Finish(App.Bundles.LoadAsync<TextAsset>("note")).Text);
    }

    [Fact]
    public void Equal_requests_share_one_download_and_cancelling_one_does_not_end_it_for_the_others()
    {
        using var bundles = new TestBundleServer();
        var shared = bundles.Add("shared", [], "note.txt", "hello");
        var lamp = bundles.Add("lamp", ["shared"], "Lamp.prefab.xml", Lamp);
        using var app = bundles.Start(new AppOptions { ComponentAssemblies = [typeof(Lamp).Assembly] });
        var events = new List<BundleProgress>();
        using var _ = App.Bundles.Downloads.Subscribe(events.Add);
        // The gate holds back the answers, so that all three loads are waiting on the same
        // downloads when one is cancelled.
        var gate = new TaskCompletionSource();
        bundles.Gate = gate.Task;
        using var impatient = new CancellationTokenSource();

        var given = App.Bundles.LoadAsync<ObjectTemplate>("Lamp.prefab", impatient.Token);
        var first = App.Bundles.LoadAsync<ObjectTemplate>("Lamp.prefab");
        var second = App.Bundles.LoadAsync<TextAsset>("note");
        app.Frames(3);
        // This is the load that was started first, so the download it set off must go on for the
        // other two.
        impatient.Cancel();
        gate.SetResult();

        Assert.Equal(2, app.Finish(first).Root.Require<Lamp>().Power);
        Assert.Equal("hello", app.Finish(second).Text);
        Assert.ThrowsAny<OperationCanceledException>(() => app.Finish(given));
        // One request for each bundle, although shared is wanted both for its own text and as a
        // dependency of lamp.
        Assert.Equal([$"{shared} from 0", $"{lamp} from 0"], bundles.Requests);
        // A bundle reports its start and its end here, and shared is finished before lamp begins.
        Assert.Equal(
            [("shared", false), ("shared", true), ("lamp", false), ("lamp", true)],
            events.Select(progress => (progress.BundleName, progress.Finished))
        );
    }

    [Fact]
    public void An_interrupted_download_resumes_where_it_stopped()
    {
        using var bundles = new TestBundleServer();
        var hash = bundles.Add("map", [], ("map.bytes", new byte[300_000]));
        using var app = bundles.Start();

        // The connection breaks after 100,000 bytes. The load fails and the bundle doesn't count
        // as stored, but what has arrived is kept for the next attempt.
        bundles.CutAfter = 100_000;
        Assert.Equal(AssetLoadError.DownloadFailed, ErrorOf(app, App.Bundles.LoadAsync<TextAsset>("map")));
        Assert.False(App.Bundles.IsStored("map"));
        bundles.CutAfter = 0;

        Assert.Equal(300_000, app.Finish(App.Bundles.LoadAsync<TextAsset>("map")).Bytes.Length);
        Assert.Equal(2, bundles.Requests.Count);
        // Only an offset other than zero is required, since how much reached the disk before the
        // break may vary.
        Assert.Matches($"^{hash} from [1-9]", bundles.Requests[1]);
    }

    [Fact]
    public void A_second_program_waits_for_the_bundle_that_the_first_downloads()
    {
        using var bundles = new TestBundleServer();
        using var data = new AssetFolder();
        var note = bundles.Add("note", [], "note.txt", "hello");
        using var app = bundles.Start(new AppOptions { DataFolder = data.Path });
        var stored = Path.Combine(data.Path, "bundles", note + ".zip");
        Task<TextAsset> load;

        // Plays the other program, which keeps the unfinished file locked while it downloads.
        using (File.Open(stored + ".part", FileMode.Create, FileAccess.ReadWrite, FileShare.None))
        {
            load = App.Bundles.LoadAsync<TextAsset>("note");
            app.Frames(3);
            // The finished bundle appears while the lock is still held. Once the lock is released,
            // the waiting load has to notice the file and use it, without a request of its own.
            File.Copy(Path.Combine(bundles.Folder.LocalPath, "main", note + ".zip"), stored);
        }

        Assert.Equal("hello", app.Finish(load).Text);
        Assert.Empty(bundles.Requests);
    }

    [Fact]
    public void A_bundle_is_opened_once_the_program_that_downloads_it_releases_it()
    {
        using var bundles = new TestBundleServer();
        using var data = new AssetFolder();
        var note = bundles.Add("note", [], "note.txt", "hello");
        using var app = bundles.Start(new AppOptions { DataFolder = data.Path });
        var stored = Path.Combine(data.Path, "bundles", note + ".zip");
        File.Copy(Path.Combine(bundles.Folder.LocalPath, "main", note + ".zip"), stored);
        Task<TextAsset> load;

        // The bundle is complete but locked, so opening it fails for now, and the load has to try
        // again rather than give up.
        using (File.Open(stored, FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        {
            load = App.Bundles.LoadAsync<TextAsset>("note");
            app.Frames(3);
            // Keeps the lock for some real time as well, since three frames may pass before work
            // in the background reaches the file.
            Thread.Sleep(100);
        }

        Assert.Equal("hello", app.Finish(load).Text);
    }

    [Fact]
    public void A_bundle_that_is_requested_several_times_is_opened_once()
    {
        if (!OperatingSystem.IsLinux())
            Assert.Skip("Only Linux tells which files a program has open.");
        using var bundles = new TestBundleServer();
        var shared = bundles.Add("shared", [], "binding.txt", "what all pages need");
        // Forty pages that need the same bundle, loaded together, give many chances to open it
        // twice.
        string[] pages = [.. Enumerable.Range(0, 40).Select(number => $"page{number}")];
        foreach (var page in pages)
            bundles.Add(page, ["shared"], $"{page}.txt", page);
        using var app = bundles.Start(address: bundles.Folder);

        var texts = app.Finish(Task.WhenAll(pages.Select(page => App.Bundles.LoadAsync<TextAsset>(page))));

        // Task.WhenAll returns results in the order of its tasks, so they can be compared with the
        // pages directly.
        Assert.Equal(pages, texts.Select(text => text.Text));
        // Linux shows each open file of the process as a link in this folder. A link may have
        // vanished since the listing, hence the check for null.
        Assert.Single(Directory.GetFiles("/proc/self/fd"), file => new FileInfo(file).LinkTarget?.EndsWith($"{shared}.zip") == true);
    }

    [Fact]
    public void No_other_program_writes_into_a_bundle_during_its_download()
    {
        using var bundles = new TestBundleServer();
        using var data = new AssetFolder();
        var note = bundles.Add("note", [], "note.txt", "hello");
        using var app = bundles.Start(new AppOptions { DataFolder = data.Path });
        var answer = new TaskCompletionSource();
        bundles.Gate = answer.Task;

        var load = App.Bundles.LoadAsync<TextAsset>("note");
        // Once the server has seen the request, the download is under way, and the gate keeps it
        // from finishing.
        while (bundles.Requests.Count == 0)
            app.Frames(1);
        // Assert.Throws wants exactly this type, so a FileNotFoundException for a missing .part
        // file would not pass.
        Assert.Throws<IOException>(() => File.Open(Path.Combine(data.Path, "bundles", note + ".zip.part"), FileMode.Open, FileAccess.ReadWrite));

        answer.SetResult();
        Assert.Equal("hello", app.Finish(load).Text);
    }

    [Fact]
    public void A_damaged_bundle_is_never_used()
    {
        using var bundles = new TestBundleServer();
        using var data = new AssetFolder();
        var options = new AppOptions { DataFolder = data.Path };
        var note = bundles.Add("note", [], "note.txt", "hello");
        var broken = bundles.Add("broken", [], "broken.txt", "oh");
        var stored = Path.Combine(data.Path, "bundles", note + ".zip");
        bundles.Damage(broken);
        using (var app = bundles.Start(options))
        {
            Assert.Equal(AssetLoadError.CrcMismatched, ErrorOf(app, App.Bundles.LoadAsync<TextAsset>("broken")));
            // Stores the bundle without loading anything from it, so that its file can be spoiled
            // while no app is running.
            app.Finish(App.Bundles.DownloadAsync(App.Bundles.Missing(["note"]), 10));
        }
        // The length stays the same, so only a check of the content can notice the damage.
        File.WriteAllBytes(stored, new byte[new FileInfo(stored).Length]);
        File.WriteAllText(stored + ".part", "left by a crash");

        using (var app = bundles.Start(options))
            Assert.Equal("hello", app.Finish(App.Bundles.LoadAsync<TextAsset>("note")).Text);
        // The leftover text is 15 bytes long, so the download first resumes from 15. The joined
        // file fails its check, and the bundle is fetched again from 0.
        Assert.Equal([$"{note} from 15", $"{note} from 0"], bundles.Requests);
    }

    [Fact]
    public void The_list_survives_a_restart_and_bundles_that_it_no_longer_names_are_removed()
    {
        using var bundles = new TestBundleServer();
        using var data = new AssetFolder();
        var options = new AppOptions { DataFolder = data.Path };
        var old = bundles.Add("old", [], "old.txt", "old");
        using (var app = bundles.Start(options))
            app.Finish(App.Bundles.LoadAsync<TextAsset>("old"));

        using (TestApp.Start(options))
        {
            // Naming version 2 doesn't discard the stored list: until a newer one has arrived, the
            // old list and its bundles remain usable.
            App.Bundles.Source = new BundleSource("main", bundles.Address, "2");
            Assert.Equal("1/a", App.Bundles.List!.Version);
            Assert.True(App.Bundles.IsStored("old"));
        }

        using var next = new TestBundleServer();
        next.Add("new", [], "new.txt", "new");
        // The new list names only "new", so the file of the old bundle is deleted.
        using var last = next.Start(options, version: "2");
        Assert.Equal("2", App.Bundles.StoredList("main")!.Version);
        Assert.False(File.Exists(Path.Combine(data.Path, "bundles", old + ".zip")));

        // Clearing removes the list as well as the bundles, and without a list a load fails before
        // it looks for a bundle.
        last.Finish(App.Bundles.ClearAsync());
        Assert.Null(App.Bundles.StoredList("main"));
        Assert.Equal(AssetLoadError.AssetBundleListIsNotReady, ErrorOf(last, App.Bundles.LoadAsync<TextAsset>("new")));
    }

    [Fact]
    public void A_damaged_stored_list_of_another_source_does_not_stop_updates()
    {
        using var bundles = new TestBundleServer();
        using var data = new AssetFolder();
        // JSON that breaks off, stored for a source other than the one this app uses.
        data.With("bundles/lists/other.json", "{");
        bundles.Add("note", [], "note.txt", "hello");
        using var app = bundles.Start(new AppOptions { DataFolder = data.Path });
        Assert.Equal("hello", app.Finish(App.Bundles.LoadAsync<TextAsset>("note")).Text);
    }

    [Fact]
    public void Unreadable_stored_files_are_downloaded_again()
    {
        // Windows has no Unix file modes, and a privileged process may read files whatever their
        // mode.
        if (OperatingSystem.IsWindows() || Environment.IsPrivilegedProcess)
            Assert.Skip("Whoever may read everything never meets this.");
        using var bundles = new TestBundleServer();
        using var data = new AssetFolder();
        var options = new AppOptions { DataFolder = data.Path };
        bundles.Add("note", [], "note.txt", "hello");
        using (var first = bundles.Start(options))
            first.Finish(App.Bundles.LoadAsync<TextAsset>("note"));
        foreach (var file in Directory.GetFiles(Path.Combine(data.Path, "bundles"), "*", SearchOption.AllDirectories))
            if (!OperatingSystem.IsWindows())
                File.SetUnixFileMode(file, UnixFileMode.None);

        // A stored list that can't be read counts as absent and doesn't keep the app from
        // starting.
        using (TestApp.Start(options))
            Assert.Null(App.Bundles.StoredList("main"));
        using var next = bundles.Start(options);
        // The first load meets the unreadable bundle and fails. The second must succeed, so the
        // failure has to clear the way for a new download.
        Assert.Equal(AssetLoadError.AssetLoadFailed, ErrorOf(next, App.Bundles.LoadAsync<TextAsset>("note")));
        Assert.Equal("hello", next.Finish(App.Bundles.LoadAsync<TextAsset>("note")).Text);
    }

    [Fact]
    public void Each_reason_for_a_failed_load_has_its_own_error()
    {
        using var bundles = new TestBundleServer();
        bundles.Add("note", [], "note.txt", "hello");
        // The list has no bundle called nobody, so lost can be neither complete nor loaded. The
        // question whether it is stored is still answered, with false.
        bundles.Add("lost", ["nobody"], "lost.txt", "");
        bundles.Add("late", ["note"], "late.txt", "");
        using var app = bundles.Start();

        Assert.Equal(AssetLoadError.NotContained, ErrorOf(app, App.Bundles.LoadAsync<TextAsset>("nothing")));
        Assert.False(App.Bundles.IsStored("lost"));
        Assert.Equal(AssetLoadError.NoAssetBundleFoundInList, ErrorOf(app, App.Bundles.LoadAsync<TextAsset>("lost")));
        // Status 503 counts as maintenance and 403 as a refusal. While note can't be fetched, late
        // fails with an error that blames its dependencies.
        bundles.Status = 503;
        Assert.True(Assert.Throws<AssetLoadException>(() => app.Finish(App.Bundles.LoadAsync<TextAsset>("note"))).InMaintenance);
        Assert.Equal(AssetLoadError.FailedToLoadDependentBundles, ErrorOf(app, App.Bundles.LoadAsync<TextAsset>("late")));
        bundles.Status = 403;
        Assert.True(Assert.Throws<AssetLoadException>(() => app.Finish(App.Bundles.LoadAsync<TextAsset>("note"))).Refused);
        // The server answers normally again, so the bundle arrives, but its text file can't be
        // loaded as a Texture.
        bundles.Status = 0;
        Assert.Equal(AssetLoadError.NullAssetFound, ErrorOf(app, App.Bundles.LoadAsync<Texture>("note")));
    }
}

/// <summary>
/// Filled from the attributes of Hat.asset.xml, each naming a picture file, so that one load shows
/// where every reference was found.
/// </summary>
public sealed class Pictures : DataAsset
{
    [Authored]
    public Texture A { get; set; }

    [Authored]
    public Texture B { get; set; }

    [Authored]
    public Texture C { get; set; }

    [Authored]
    public Texture Own { get; set; }
}
