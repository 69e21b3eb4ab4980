/*
 * Serves one data folder from start to end. The arguments become options, and the lock on the
 * folder decides whether this process serves or passes its fault commands to the one that already
 * does. While it serves, the announcement of the address runs beside the servers, and whichever
 * finishes first starts the end of both. The process returns 0 after help, a handover or a normal
 * end, 2 for arguments that cannot be read and 1 when serving fails.
 */
using Microsoft.Data.Sqlite;
using Tesmira.LocalServers;

if (args.Contains("--help"))
{
    Console.WriteLine(ServerOptions.Help);
    return 0;
}

ServerOptions options;
try
{
    options = ServerOptions.Read(args);
}
catch (FormatException error)
{
    Console.Error.WriteLine($"{error.Message}\n{ServerOptions.Help}");
    return 2;
}

try
{
    Directory.CreateDirectory(options.DataFolder);
    // Declared before the servers and so disposed after them: the folder stays locked until they
    // have shut down.
    using var folderLock = DataFolderLock.TryAcquire(options.DataFolder);
    if (folderLock is null)
    {
        // A program that starts servers passes a log file, and any servers of this folder will do for it.
        if (options.LogFile is null)
            Console.WriteLine("Other servers already serve this data folder.");
        await DataFolderLock.SendCommandsAsync(options.DataFolder, options.FaultCommands);
        return 0;
    }
    Console.SetOut(RequestLog.Open(options.LogFile));
    if (!Directory.Exists(Path.Combine(options.ContentFolder, "master")))
        throw new DirectoryNotFoundException($"{options.ContentFolder} holds no content. ./run builds it.");
    var damaged = new DamagedFiles();
    await using var servers = Servers.Build(options with { LogFile = null }, damaged);
    await servers.StartAsync();
    Console.WriteLine($"{DateTime.Now:yyyy-MM-dd HH:mm:ss} Serving {options.DataFolder} at {servers.Address}");
    using var end = new CancellationTokenSource();
    var announcing = folderLock.AnnounceAsync(servers.Address, servers.Key, damaged, end.Token);
    var ending = servers.WaitForEndAsync();
    if (await Task.WhenAny(ending, announcing) == announcing)
    {
        Console.WriteLine($"{options.DataFolder} was deleted or replaced, so these servers end. Programs start new ones.");
        servers.End();
    }
    await ending;
    // The announcement would otherwise run on. It is awaited too, so that it has stopped before
    // the token source and the lock are disposed.
    await end.CancelAsync();
    await announcing;
    return 0;
}
catch (Exception error) when (error is IOException or SqliteException && new DriveInfo(options.DataFolder).AvailableFreeSpace == 0)
{
    // Written here, since the disk has no room for it in the log.
    Console.Error.WriteLine($"The disk is full: {options.DataFolder} cannot be served.");
    return 1;
}
catch (Exception error)
{
    // The host shows its user the last line.
    Console.WriteLine($"{error}\n{error.Message.ReplaceLineEndings(" ")}");
    return 1;
}
