/*
 * Serves bundles to a test over a real HTTP listener, with failures the test can switch on. Add
 * packs files into an archive in the folder and remembers its list entry; Start then writes the
 * list, starts an app and makes it read that list. ServeAsync runs in the background from the
 * constructor on, and AnswerAsync answers from the same folder, subject to Gate, Broken, Status
 * and CutAfter. Bundles added after Start are not listed until Start is called again.
 */
using System.IO.Compression;
using System.IO.Hashing;
using System.Net;
using System.Security.Cryptography;
using System.Text;

namespace Engine.Tests;

/// <summary>A content server for one test: a folder that is also served over HTTP, with whatever trouble the test wants.</summary>
public sealed class TestBundleServer : IDisposable
{
    private readonly AssetFolder _folder = new();
    private readonly List<string> _entries = [];
    private readonly List<string> _names = [];
    private HttpListener _server = new();

    public TestBundleServer()
    {
        var port = Random.Shared.Next(20000, 60000);
        while (!TryListen(port))
            port++;
        Address = new Uri($"http://localhost:{port}/content");
        // Nobody awaits the loop. Closing the listener in Dispose makes the pending wait for a
        // request fail, and that ends it.
        _ = ServeAsync();
    }

    public Uri Address { get; }
    public Uri Folder => new(_folder.Path);

    /// <summary>Every request as "NAME from BYTE".</summary>
    public List<string> Requests { get; } = [];

    /// <summary>Ends answers after so many bytes; 0 sends all.</summary>
    public int CutAfter { get; set; }

    /// <summary>Answers everything with this status when it is not 0.</summary>
    public int Status { get; set; }

    /// <summary>The hash of a bundle whose requests always fail with status 500.</summary>
    public string? Broken { get; set; }

    /// <summary>Holds answers back until it ends.</summary>
    public Task Gate { get; set; } = Task.CompletedTask;

    /// <summary>Packs a bundle. Assets are named by their path without the real extension.</summary>
    public string Add(string name, string[] dependsOn, params (string Path, byte[] Bytes)[] files)
    {
        using var memory = new MemoryStream();
        using (var zip = new ZipArchive(memory, ZipArchiveMode.Create, leaveOpen: true))
            foreach (var (path, bytes) in files)
            {
                using var entry = zip.CreateEntry(path, CompressionLevel.NoCompression).Open();
                entry.Write(bytes);
            }
        // The archive's directory is written when zip is disposed, so the bytes may be taken only
        // after that block.
        var content = memory.ToArray();
        // The first 32 of 64 hex digits also name the file. The archive holds entry times, so the
        // hash can differ between runs and callers need the returned one.
        var hash = Convert.ToHexStringLower(SHA256.HashData(content))[..32];
        _folder.With($"main/{hash}.zip", content);
        _names.Add(name);
        _entries.Add(
            $$"""
            { "bundleName": "{{name}}", "assetNames": [{{Quoted(files.Select(file => Path.ChangeExtension(file.Path, null)))}}],
              "dependsBundleNames": [{{Quoted(dependsOn)}}], "crc": {{Crc32.HashToUInt32(content)}}, "hash": "{{hash}}", "size": {{content.Length}} }
            """
        );
        return hash;
    }

    public string Add(string name, string[] dependsOn, string path, string text) => Add(name, dependsOn, (path, Encoding.UTF8.GetBytes(text)));

    /// <summary>Starts an app that uses the list of what was added so far.</summary>
    public TestApp Start(AppOptions? options = null, Uri? address = null, string version = "1/a")
    {
        var list = $$"""{ "identity": "main", "target": "Android", "version": "{{version}}", "assetBundles": [{{string.Join(',', _entries)}}] }""";
        _folder.With($"main/Android/{version}/main.json", list);
        _folder.With($"main/Android/{version}/pre_download.json", $$"""{ "name": "pre_download", "bundleNames": [{{Quoted(_names)}}] }""");
        var app = TestApp.Start(options);
        App.Bundles.Source = new BundleSource("main", address ?? Address, version);
        app.Finish(App.Bundles.UpdateListAsync());
        // Drops the requests made for the list, so a test sees those that come after this point.
        Requests.Clear();
        return app;
    }

    /// <summary>
    /// Writes zeros of the same length: the size still matches the list, but the checksum and hash
    /// do not.
    /// </summary>
    public void Damage(string hash) =>
        _folder.With($"main/{hash}.zip", new byte[new FileInfo(Path.Combine(_folder.Path, "main", hash + ".zip")).Length]);

    public void Dispose()
    {
        _server.Close();
        _folder.Dispose();
    }

    private static string Quoted(IEnumerable<string> texts) => string.Join(", ", texts.Select(text => $"\"{text}\""));

    private bool TryListen(int port)
    {
        try
        {
            // A listener that could not start is of no further use.
            _server = new HttpListener();
            _server.Prefixes.Add($"http://localhost:{port}/");
            _server.Start();
            return true;
        }
        catch (HttpListenerException)
        {
            return false;
        }
    }

    private async Task ServeAsync()
    {
        // Not awaited, so an answer held by Gate does not block other requests.
        while (_server.IsListening)
            _ = AnswerAsync(await _server.GetContextAsync());
    }

    private async Task AnswerAsync(HttpListenerContext context)
    {
        var path = context.Request.Url!.AbsolutePath["/content/".Length..];
        // Reads the open form of a range: bytes=100- gives 100, and no header gives 0.
        var from = int.Parse(context.Request.Headers["Range"]?["bytes=".Length..].TrimEnd('-') ?? "0");
        // Answers can overlap, so adding needs the lock. A request is noted before Gate holds it.
        lock (Requests)
            Requests.Add($"{Path.GetFileNameWithoutExtension(path)} from {from}");
        await Gate;
        var content = File.ReadAllBytes(Path.Combine(_folder.Path, path))[from..];
        var response = context.Response;
        var status = Path.GetFileNameWithoutExtension(path) == Broken ? 500 : Status;
        if (status != 0)
        {
            response.StatusCode = status;
            response.Close();
            return;
        }
        response.StatusCode = from > 0 ? 206 : 200;
        // With a file of 250 bytes and from = 100, 150 bytes remain and the header is bytes
        // 100-249/250.
        if (from > 0)
            response.Headers["Content-Range"] = $"bytes {from}-{from + content.Length - 1}/{from + content.Length}";
        response.ContentLength64 = content.Length;
        if (CutAfter == 0 || content.Length <= CutAfter)
        {
            response.Close(content, willBlock: false);
            return;
        }
        // The full length was already announced, so the client sees a broken transfer. CutAfter
        // counts per answer: with 100 and a file of 250 bytes, a client that resumes gets 100, 100
        // and then the last 50 as a complete answer.
        await response.OutputStream.WriteAsync(content.AsMemory(0, CutAfter));
        await response.OutputStream.FlushAsync();
        response.Abort();
    }
}
