/*
 * Runs the built program as a child process on a temporary data folder, with content borrowed from
 * a RunningServers that stays alive beside it. The constructor blocks until the program has
 * written its address file, then builds Host from the address and key in it. SignInAsync uses Host
 * to obtain further clients, one for each user.
 */
using System.Diagnostics;
using System.Net.Http.Headers;
using System.Net.Http.Json;

namespace Tesmira.LocalServers;

/// <summary>Servers in a process of their own, as the program starts them.</summary>
internal sealed class ServerProcess : IAsyncDisposable
{
    private readonly string _data = Directory.CreateTempSubdirectory("tesmira-process").FullName;
    private readonly RunningServers _content;
    private readonly Process _process;
    private readonly string _key;

    private ServerProcess(RunningServers content, string log)
    {
        _content = content;
        var program = new ProcessStartInfo(Path.Combine(AppContext.BaseDirectory, "Tesmira.LocalServers"))
        {
            ArgumentList = { "--data", _data, "--content", content.ContentFolder, "--log", log, "--alone" },
            Environment = { ["ASPNETCORE_TEMP"] = Path.Combine(_data, "none") },
        };
        _process = Process.Start(program)!;
        var address = Path.Combine(_data, "servers", "address");
        // The file's appearance is the sign that the program is up. The loop also ends when the
        // process exits, so a failed start reaches the assertion instead of waiting forever.
        while (!File.Exists(address) && !_process.HasExited)
            Thread.Sleep(50);
        Assert.False(_process.HasExited);
        var lines = File.ReadAllLines(address);
        _key = lines[1];
        Host = Client(lines[0], _key);
    }

    /// <summary>Asks as the program's host does.</summary>
    public HttpClient Host { get; }

    /// <summary>The most memory that it ever had, in MB.</summary>
    public long PeakMegabytes
    {
        get
        {
            // A Process caches its figures, so without Refresh an old peak could be returned. The
            // shift divides bytes by 1,048,576 and rounds down: 209,715,200 becomes 200.
            _process.Refresh();
            return _process.PeakWorkingSet64 >> 20;
        }
    }

    /// <param name="log">Where it writes its log.</param>
    /// <param name="prepare">Puts more into the data folder of the content first, as for <see cref="RunningServers.StartAsync"/>.</param>
    public static async Task<ServerProcess> StartAsync(string log, Action<string>? prepare = null) =>
        new(await RunningServers.StartAsync(prepare: prepare), log);

    public async Task<HttpClient> SignInAsync(string user)
    {
        var session = await (await Host.PostAsync($"host/session/{user}", null)).Content.ReadFromJsonAsync<Session>();
        return Client(Host.BaseAddress!.ToString(), session!.SessionToken);
    }

    public async ValueTask DisposeAsync()
    {
        // Kill returns before the process is gone. Its end is awaited because files that it still
        // holds open can prevent the folder's deletion. The content goes last, since the process
        // was started on its folder.
        _process.Kill();
        await _process.WaitForExitAsync();
        _process.Dispose();
        Directory.Delete(_data, recursive: true);
        await _content.DisposeAsync();
    }

    private static HttpClient Client(string address, string token) =>
        new() { BaseAddress = new Uri(address), DefaultRequestHeaders = { Authorization = new AuthenticationHeaderValue("Bearer", token) } };
}
