using Tesmira.LocalServers;

if (!ServerOptions.TryRead(args, out var options, out var problem))
{
    Console.Error.WriteLine(problem);
    Console.Error.WriteLine(ServerOptions.Help);
    return 2;
}

Directory.CreateDirectory(options.DataFolder);
using var place = ServerPlace.Take(options.DataFolder);
if (place is null)
{
    Console.WriteLine("Other servers already serve this data folder.");
    return 0;
}

if (options.LogFile is { } log)
    Console.SetOut(TextWriter.Synchronized(new StreamWriter(log) { AutoFlush = true }));
await using var servers = Servers.Build(options);
await servers.StartAsync();
place.Announce(servers.Address, servers.Key);
Console.WriteLine($"Serving {options.DataFolder} at {servers.Address}");
await servers.WaitForEndAsync();
return 0;
