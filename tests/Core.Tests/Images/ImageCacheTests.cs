/*
 * Tests two picture caches against a small local web server: one that shares pictures in memory
 * and one that keeps them as files in a folder. Most checks count the requests that reach the
 * server, since that tells a cached picture from a downloaded one. Tasks move on while the test
 * runs the program through app.Finish or app.Frames. A restart is played by making a new file
 * cache over the same folder, so that nothing but the files carries over.
 */
namespace Tesmira.Core;

public sealed class ImageCacheTests : IDisposable
{
    /// <summary>
    /// Each test gets a folder of its own, because xUnit makes a new instance of the class for each
    /// test. It need not exist: Dispose deletes it only if a test has made it.
    /// </summary>
    private readonly string _folder = Path.Combine(Path.GetTempPath(), Path.GetRandomFileName());

    private static void AnswerPicture(System.Net.HttpListenerContext context)
    {
        var picture = new ImageTexture(2, 3);
        TinyServer.Answer(context, 200, picture.Encode(ImageFormat.Png), "image/png");
    }

    [Fact]
    public void Equal_pictures_are_shared_until_the_cache_is_cleared()
    {
        using var app = TestApp.Start();
        using var server = new TinyServer(AnswerPicture);
        using var cache = new NetworkImageCacheService(new NetworkImageRepository(new HttpClient()), null!, new ErrorHandler());
        var url = server.Address + "face";
        using var impatient = new CancellationTokenSource();
        var first = cache.GetCacheWithResizeAsync(url, 100, impatient.Token);
        var second = cache.GetCacheWithResizeAsync(url + "/", 100, default);
        // The first caller leaves while the second still waits for the same picture. Its leaving
        // must not stop the shared download.
        impatient.Cancel();

        var picture = app.Finish(second);
        Assert.True(first.IsCanceled);
        // The size is part of the address: asking for width 100 is the same as asking for the
        // address with "/100" at its end, and a slash that is already there is not doubled.
        Assert.Same(picture, app.Finish(cache.GetCacheAsync(url + "/100", default)));
        Assert.Single(server.Requests);

        cache.ClearCache();
        // The cleared picture is looked at only after a frame has run. The next call must then
        // bring a new one that is alive.
        app.Frames();
        Assert.False(picture!.Alive);
        Assert.True(app.Finish(cache.GetCacheAsync(url + "/100", default))!.Alive);
    }

    [Fact]
    public void A_picture_whose_download_was_cancelled_is_requested_again()
    {
        using var app = TestApp.Start();
        var isThere = false;
        using var server = new TinyServer(context =>
        {
            if (isThere)
                AnswerPicture(context);
            else
                TinyServer.Answer(context, 404, "");
        });
        var errors = new ErrorHandler();
        var failures = 0;
        using var counting = errors.OnEntry.Subscribe(_ => failures++);
        using var cache = new NetworkImageCacheService(new NetworkImageRepository(new HttpClient()), null!, errors);
        using var closed = new CancellationTokenSource();
        // The only caller leaves at once, yet the download goes on and its errors are still
        // counted.
        var first = cache.GetCacheAsync(server.Address + "face", closed.Token);
        closed.Cancel();
        // Waits for three reported errors before the server gets its picture, so that the last
        // call can only succeed by asking anew.
        app.Finish(App.Frame.Until(() => failures == 3), withinSeconds: 30);
        app.Frames();
        Assert.True(first.IsCanceled);
        isThere = true;
        Assert.NotNull(app.Finish(cache.GetCacheAsync(server.Address + "face", default)));
    }

    [Fact]
    public void Stored_pictures_outlast_the_program_unless_they_are_damaged()
    {
        using var app = TestApp.Start();
        using var server = new TinyServer(AnswerPicture);

        int WidthAfterRestart()
        {
            using var cache = new NetworkImageFileCacheService(new NetworkImageRepository(new HttpClient()), _folder);
            return app.Finish(cache.GetTextureAsync(server.Address + "hat", default)).Width;
        }

        // From an address that the servers had last week.
        var old = Path.Combine(Directory.CreateDirectory(_folder).FullName, "old");
        File.WriteAllText(old, "");
        // Eight days is past the age at which the cache drops a file, as the check below shows.
        File.SetLastWriteTimeUtc(old, DateTime.UtcNow.AddDays(-8));

        // The first start downloads the picture and the second reads it from the folder, so the
        // server sees one request.
        Assert.Equal((2, 2), (WidthAfterRestart(), WidthAfterRestart()));
        Assert.Single(server.Requests);
        Assert.False(File.Exists(old));

        // Next to the picture lies a file that ends in ".info", which is skipped here.
        var file = Directory.GetFiles(_folder).Single(name => !name.EndsWith(".info"));
        var bytes = File.ReadAllBytes(file);
        // One missing byte at the end must be noticed. The picture is then downloaded again and
        // the file gets its full content back.
        File.WriteAllBytes(file, bytes[..^1]);
        Assert.Equal(2, WidthAfterRestart());
        Assert.Equal(2, server.Requests.Count);
        Assert.Equal(bytes, File.ReadAllBytes(file));

        // While this handle is open, nobody else can open the file. The cache must fall back to a
        // download instead of failing.
        using var unreadable = File.Open(file, FileMode.Open, FileAccess.ReadWrite, FileShare.None);
        Assert.Equal((2, 3), (WidthAfterRestart(), server.Requests.Count));
    }

    [Fact]
    public void A_picture_that_cannot_be_loaded_gets_a_placeholder_and_is_requested_again()
    {
        using var app = TestApp.Start();
        using var server = new TinyServer(context => TinyServer.Answer(context, 404, ""));
        using var cache = new NetworkImageFileCacheService(new NetworkImageRepository(new HttpClient()), _folder);
        for (var asked = 1; asked <= 2; asked++)
        {
            Assert.True(NetworkImageFileCacheService.IsDummy(app.Finish(cache.GetTextureAsync(server.Address + "hat", default))));
            // A placeholder is not kept, so the second call reaches the server as well, and
            // clearing finds nothing to remove.
            Assert.Equal(asked, server.Requests.Count);
        }
        Assert.Equal(0, cache.ClearCache());
    }

    [Fact]
    public void Waiting_for_a_picture_ends_when_the_server_works_again()
    {
        using var app = TestApp.Start();
        var asked = 0;
        using var server = new TinyServer(context =>
        {
            if (asked++ == 0)
                TinyServer.Answer(context, 500, "");
            else
                AnswerPicture(context);
        });
        using var cache = new NetworkImageFileCacheService(new NetworkImageRepository(new HttpClient()), _folder);
        // The tuple is filled from left to right, so asked is read after the wait: one failed
        // request and one good one.
        Assert.Equal((2, 2), (app.Finish(cache.WaitForTextureAsync(server.Address + "hat", default)).Width, asked));
    }

    public void Dispose()
    {
        if (Directory.Exists(_folder))
            Directory.Delete(_folder, recursive: true);
    }
}
