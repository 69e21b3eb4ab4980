using System.Net.Http.Headers;

namespace Tesmira.LocalServers;

/// <summary>One data folder is served by one process. The file "servers/address" tells programs where it listens.</summary>
public sealed class DataFolderLock : IDisposable
{
    private readonly FileStream _lock;
    private readonly string _addressFile;

    private DataFolderLock(FileStream @lock, string addressFile)
    {
        _lock = @lock;
        _addressFile = addressFile;
    }

    /// <summary>False once somebody has deleted, moved or replaced the folder, although the system still lets us write into the old files.</summary>
    private bool IsHeld => File.Exists(_lock.Name) && File.GetLastWriteTimeUtc(_lock.Name) == File.GetLastWriteTimeUtc(_lock.SafeFileHandle);

    /// <summary>Locks the folder, or returns null when another process has it. The system releases the lock even after a crash.</summary>
    public static DataFolderLock? TryAcquire(string dataFolder)
    {
        var folder = Directory.CreateDirectory(Path.Combine(dataFolder, "servers")).FullName;
        if (!OperatingSystem.IsWindows())
            // Other users of the machine must not read the host's key.
            File.SetUnixFileMode(folder, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
        var file = Path.Combine(folder, "lock");
        try
        {
            var @lock = new FileStream(file, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
            return new DataFolderLock(@lock, Path.Combine(folder, "address"));
        }
        catch (IOException) when (File.Exists(file))
        {
            return null;
        }
    }

    /// <summary>
    /// Writes the address, and on a second line the key that only this user's programs can read. Writes it again when it is lost or
    /// damaged: nobody could find these servers then, nor start others. Completes early when the data folder is no longer the one that was
    /// locked. Servers that went on then would confirm what is never found again.
    /// </summary>
    public async Task AnnounceAsync(string address, string key, DamagedFiles damaged, CancellationToken cancel)
    {
        var text = $"{address}\n{key}\n";
        var isAnnounced = false;
        var lastError = "";
        while (!cancel.IsCancellationRequested)
        {
            try
            {
                if (!IsHeld)
                    return;
                if (!File.Exists(_addressFile) || File.ReadAllText(_addressFile) != text)
                {
                    // Killed servers leave their address behind. Later, another one comes with a whole folder that was put in place of ours.
                    var isOther = HoldsAddress();
                    if (isOther && isAnnounced)
                        return;
                    if (!isOther && File.Exists(_addressFile))
                        damaged.SetAside(_addressFile, "it holds no address");
                    Write(text);
                }
                isAnnounced = true;
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                // Connected programs keep working.
                if (lastError != error.Message)
                    Console.WriteLine($"No program can find these servers for now: {error.Message}");
                lastError = error.Message;
            }
            await Task.Delay(TimeSpan.FromSeconds(1), cancel).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
        }
    }

    /// <summary>Hands commands for <see cref="FaultInjection"/> to the process that has the folder.</summary>
    public static async Task SendCommandsAsync(string dataFolder, IReadOnlyList<string> commands)
    {
        if (commands.Count == 0)
            return;
        var lines = await File.ReadAllLinesAsync(Path.Combine(dataFolder, "servers", "address"));
        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false }) { BaseAddress = new Uri(lines[0]) };
        http.DefaultRequestHeaders.Authorization = new AuthenticationHeaderValue("Bearer", lines[1]);
        foreach (var command in commands)
            (await http.PostAsync("host/behave", new StringContent(command))).EnsureSuccessStatusCode();
    }

    public void Dispose()
    {
        if (IsHeld)
            File.Delete(_addressFile);
        _lock.Dispose();
    }

    private bool HoldsAddress() =>
        File.Exists(_addressFile)
        && File.ReadAllLines(_addressFile) is [var address, not ""]
        && address.StartsWith("http://127.0.0.1:")
        && Uri.IsWellFormedUriString(address, UriKind.Absolute);

    private void Write(string text)
    {
        // Under another name first: a program that reads the file meanwhile must find it complete.
        var temporaryFile = _addressFile + ".new";
        using (var file = new StreamWriter(temporaryFile, NewFile()))
            file.Write(text);
        File.Move(temporaryFile, _addressFile, overwrite: true);
    }

    private static FileStreamOptions NewFile()
    {
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        return options;
    }
}
