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

Directory.CreateDirectory(options.DataFolder);
using var place = ServerPlace.Take(options.DataFolder);
if (place is null)
{
    // A program that starts its own servers writes their log, and is content with any that serve.
    if (options.LogFile is null)
        Console.WriteLine("Other servers already serve this data folder.");
    await ServerPlace.TellAsync(options.DataFolder, options.Behaviour);
    return 0;
}

if (!Directory.Exists(Path.Combine(options.ContentFolder, "master")))
{
    Console.Error.WriteLine($"{options.ContentFolder} holds no content. ./run builds it.");
    return 1;
}

if (options.LogFile is { } log)
    Console.SetOut(TextWriter.Synchronized(new StreamWriter(log) { AutoFlush = true }));
await using var servers = Servers.Build(options with { Port = options.Port > 0 ? options.Port : place.FormerPort() });
await servers.StartAsync();
place.Announce(servers.Address, servers.Key);
Console.WriteLine($"Serving {options.DataFolder} at {servers.Address}");
await servers.WaitForEndAsync();
return 0;
