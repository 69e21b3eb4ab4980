using System.Net;
using System.Net.Http.Headers;
using System.Net.Sockets;

namespace Tesmira.LocalServers;

/// <summary>One data folder is served by one process. It tells programs in the file "servers/address" where it listens.</summary>
public sealed class ServerPlace : IDisposable
{
    private readonly FileStream _lock;
    private readonly string _addressFile;

    private ServerPlace(FileStream @lock, string addressFile) => (_lock, _addressFile) = (@lock, addressFile);

    /// <summary>Takes the folder, or gives null when another process has it. The system frees it even after a crash.</summary>
    public static ServerPlace? Take(string dataFolder)
    {
        var folder = Directory.CreateDirectory(Path.Combine(dataFolder, "servers")).FullName;
        try
        {
            var @lock = new FileStream(Path.Combine(folder, "lock"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
            return new ServerPlace(@lock, Path.Combine(folder, "address"));
        }
        catch (IOException)
        {
            return null;
        }
    }

    /// <summary>
    /// Where the last process listened if it was killed: connections that programs had to it find the new one there. 0 when nobody
    /// knows, or somebody else listens there by now.
    /// </summary>
    public int FormerPort()
    {
        if (!File.Exists(_addressFile) || !Uri.TryCreate(File.ReadLines(_addressFile).FirstOrDefault(), UriKind.Absolute, out var former))
            return 0;
        try
        {
            using var probe = new TcpListener(IPAddress.Loopback, former.Port);
            probe.Start();
            return former.Port;
        }
        catch (SocketException)
        {
            return 0;
        }
    }

    /// <summary>Writes the address, and on a second line the key that only this user's programs can read.</summary>
    public void Announce(string address, string key)
    {
        var written = _addressFile + ".new";
        using (var file = new FileStream(written, NewFile()))
        using (var text = new StreamWriter(file))
            text.Write($"{address}\n{key}\n");
        File.Move(written, _addressFile, overwrite: true);
    }

    /// <summary>Hands commands for <see cref="Behaviour"/> to the process that has the folder.</summary>
    public static async Task TellAsync(string dataFolder, IReadOnlyList<string> commands)
    {
        if (commands.Count == 0)
            return;
        var announced = await File.ReadAllLinesAsync(Path.Combine(dataFolder, "servers", "address"));
        using var http = new HttpClient { BaseAddress = new Uri(announced[0]) };
        http.DefaultRequestHeaders.Authorization = new AuthenticationHeaderValue("Bearer", announced[1]);
        foreach (var command in commands)
            (await http.PostAsync("host/behave", new StringContent(command))).EnsureSuccessStatusCode();
    }

    public void Dispose()
    {
        // Somebody may have deleted the whole folder meanwhile.
        if (File.Exists(_addressFile))
            File.Delete(_addressFile);
        _lock.Dispose();
    }

    private static FileStreamOptions NewFile()
    {
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        return options;
    }
}
