/*
 * Runs AssetBundleDownloader against a local TestBundleServer that can be told to cut, refuse or
 * hold back its answers. A test first fills the server, then starts the app from it and lets the
 * app run until the download task ends. The nested View plays the user: it notes progress and
 * questions, and its OnFailure hook lets a test repair the server at the moment a failure is
 * shown. The TestHost receives the reports about failures. The test framework makes a new instance
 * of the class for each case, so these fields are not shared between cases.
 */
using System.Text.Json;
using Engine.Tests;

namespace Tesmira.Core;

public sealed class AssetDownloaderTests : IDisposable
{
    /// <summary>
    /// Must stay above the 40,000 bytes after which a test cuts the download, or nothing would be
    /// left to resume.
    /// </summary>
    private const int Size = 100_000;
    private readonly TestBundleServer _bundles = new();
    private readonly TestHost _host = new();
    private readonly View _view = new();

    private sealed class View : IAssetDownloadViewDelegate
    {
        public List<double> Progress { get; } = [];
        public List<long> Asked { get; } = [];
        public bool Answer { get; set; } = true;
        public int Failures { get; private set; }
        public Action OnFailure { get; set; } = () => { };

        public void ShowLocalCheckProgress(double progress) { }

        public void ShowPreDownloadProgress(double progress) { }

        public void ShowDownloadProgress(double progress, long totalSize) => Progress.Add(progress);

        public Task<bool> ConfirmStartDownloadAsync(long totalSize, CancellationToken cancellationToken)
        {
            Asked.Add(totalSize);
            return Task.FromResult(Answer);
        }

        public async Task ShowDownloadFailedAsync(CancellationToken cancellationToken)
        {
            // Counted before the hook runs, because one test reads Failures inside its hook to
            // decide whether the server recovers.
            Failures++;
            OnFailure();
            // Keeps the task open for a frame, so the downloader really has to wait for the user
            // here.
            await App.Frame.Next(cancellationToken);
        }
    }

    private string Url => _bundles.Address + "/main/Android/1/a/main.json";

    private AssetBundleDownloader MakeDownloader() => new(new HttpClient(), new EventTracker(_host));

    private void Fill(params string[] names)
    {
        // The bytes start at the length of the name, so names of different length get different
        // contents. The cast keeps the low byte: 9 * 31 = 279 becomes 23.
        foreach (var name in names)
            _bundles.Add(name, [], (name + ".txt", [.. Enumerable.Range(name.Length, Size).Select(i => (byte)(i * 31))]));
    }

    [Fact]
    public void Broken_downloads_are_shown_to_the_user_once_and_resume_where_they_stopped()
    {
        // The "avatar" bundle lies outside the two prefixes and is not downloaded here. That is
        // why ShouldUpdate without prefixes still says true at the end.
        Fill("master/a", "shader/bc", "avatar");
        using var app = _bundles.Start();
        var downloader = MakeDownloader();
        Assert.True(downloader.ShouldUpdate(Url, ["master", "shader"]));

        _bundles.CutAfter = 40_000;
        // Lifts the cut as soon as the failure is shown, so the next attempt can complete.
        _view.OnFailure = () => _bundles.CutAfter = 0;
        Assert.True(app.Finish(downloader.StartAsync(Url, _view, long.MaxValue, ["master", "shader"], default)));

        Assert.Equal(1, _view.Failures);
        // Both bundles go on at byte 40,000 instead of starting again, though the user saw a
        // single failure for the two.
        Assert.Equal(2, _bundles.Requests.Count(request => request.EndsWith("from 40000")));
        // Progress must not run backwards, not even when a download is resumed.
        Assert.Equal(_view.Progress.Order(), _view.Progress);
        Assert.Equal(1, _view.Progress[^1]);
        var reports = _host.Events.Select(report => JsonSerializer.Serialize(report)).ToArray();
        Assert.Equal(2, reports.Count(report => report.Contains("asset_pre_download_failed") && report.Contains("DownloadFailed")));
        Assert.False(downloader.ShouldUpdate(Url, ["master", "shader"]));
        Assert.True(downloader.ShouldUpdate(Url, null));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_single_bundle_that_keeps_failing_does_not_block_the_start(bool isAllElseStored)
    {
        Fill("master/a", "shader/bc");
        _bundles.Broken = _bundles.Add("shader/game", [], "game.txt", "of a game that nobody plays");
        using var app = _bundles.Start();
        // With the rest stored beforehand, no other download can succeed in this run and show that
        // the server works. The start must get past the broken bundle all the same.
        if (isAllElseStored)
            app.Finish(App.Bundles.DownloadAsync(App.Bundles.Missing(["master/a", "shader/bc"]), 1));
        Assert.True(app.Finish(MakeDownloader().StartAsync(Url, _view, long.MaxValue, ["master", "shader"], default)));
        // The second failure is the last one the user sees; after it the start goes on without the
        // bundle.
        Assert.Equal(2, _view.Failures);
    }

    [Fact]
    public void The_program_does_not_start_without_its_first_content()
    {
        Fill("master/a", "shader/bc");
        using var app = _bundles.Start();
        _bundles.Status = 500;
        // The server recovers at the fifth failure. Until then the downloader has to go on trying,
        // because here all the content is missing and not just one bundle.
        _view.OnFailure = () => _bundles.Status = _view.Failures < 5 ? 500 : 0;
        Assert.True(app.Finish(MakeDownloader().StartAsync(Url, _view, long.MaxValue, ["master", "shader"], default)));
        Assert.Empty(App.Bundles.Missing(["master/a", "shader/bc"]));
    }

    /// <summary>
    /// The limit is the size of the bundle plus aboveSize. A download that just reaches the limit
    /// is asked about, one that stays a byte below it is not, so the refusal in the last row has no
    /// effect.
    /// </summary>
    [Theory]
    [InlineData(0, true, true)]
    [InlineData(0, false, false)]
    [InlineData(1, false, true)]
    public void The_user_is_asked_before_a_large_download(long aboveSize, bool answer, bool finished)
    {
        Fill("master");
        using var app = _bundles.Start();
        var size = App.Bundles.List!.Bundles[0].Size;
        _view.Answer = answer;

        Assert.Equal(finished, app.Finish(MakeDownloader().StartAsync(Url, _view, size + aboveSize, null, default)));

        Assert.Equal(aboveSize == 0 ? [size] : [], _view.Asked);
        // After a refusal the bundle must still be missing.
        Assert.Equal(finished ? 0 : 1, App.Bundles.Missing(["master"]).Count);
    }

    [Fact]
    public void A_newer_download_cancels_an_older_one()
    {
        Fill("master");
        using var app = _bundles.Start();
        var downloader = MakeDownloader();
        var gate = new TaskCompletionSource();
        // Holds back the answers, so the older download cannot be finished before the newer one
        // starts.
        _bundles.Gate = gate.Task;
        var older = downloader.StartAsync(Url, _view, long.MaxValue, null, default);
        app.Frames(3);
        var newer = downloader.StartAsync(Url, _view, long.MaxValue, null, default);
        gate.SetResult();

        Assert.True(app.Finish(newer));
        // The older task has to end as cancelled, not as a success or a failure.
        Assert.True(older.IsCanceled);
    }

    /// <summary>
    /// The name of the list file gives the identity, and the folder of that name ends the address.
    /// In the second row the name also occurs in the host, which must not be taken for the folder.
    /// The version is what lies between the platform and the file, so it may contain a slash.
    /// </summary>
    [Theory]
    [InlineData("https://a.example/x/abc/Android/1.2/abc.json", "abc", "https://a.example/x", "1.2")]
    [InlineData("https://main.example/main/Android/7/b/main.json", "main", "https://main.example/", "7/b")]
    [InlineData("https://a.example/abc.json", null, null, null)]
    public void The_source_of_bundles_is_read_from_the_address_of_their_list(string url, string? identity, string? address, string? version)
    {
        if (identity is null)
            Assert.Throws<ArgumentException>(() => BundleListAddress.Read(url));
        else
            Assert.Equal(new BundleSource(identity, new Uri(address!), version!), BundleListAddress.Read(url));
    }

    public void Dispose() => _bundles.Dispose();
}
