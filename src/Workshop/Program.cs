using System.Diagnostics;
using System.Runtime.InteropServices;
using Tesmira.Workshop;

// "WORD …", then options of the program. Shows the pieces whose names contain all words, or opens the one that they identify.
string[] words = [.. args.TakeWhile(static word => !word.StartsWith("--"))];
if (words is ["bodies", var folder, .. var sheets])
    return BodySheets.Make(Path.GetFullPath(folder), sheets);
if (words is ["windows", var windowFolder, .. var windows])
    return WindowSheets.Make(Path.GetFullPath(windowFolder), windows);
ProgramOptions options;
try
{
    options = ProgramOptions.Read(["--data", Path.Combine(AppSetup.ContentFolder, "..", "workshop"), .. args[words.Length..]]);
}
catch (FormatException error)
{
    Console.Error.WriteLine($"{error.Message}\n{ProgramOptions.Help}");
    return 2;
}

// "dotnet watch" restarts the program by the first, its terminal ends both by the second.
var isToldToEnd = false;
using var restart = PosixSignalRegistration.Create(PosixSignal.SIGTERM, _ => isToldToEnd = true);
using var end = PosixSignalRegistration.Create(PosixSignal.SIGINT, _ => isToldToEnd = true);
var servers = Task.Run(() => InProcessServers.StartAsync(options.Host.DataFolder)).GetAwaiter().GetResult();
using (var host = AppHost.Start(Bench.WithTools(options.ForApp()) with { Title = "Workshop", SideWidth = 400, RemembersWindow = false }))
{
    HostApp.Start(options.Host with { StartsServers = false });
    using var bench = new Bench();
    WorkshopPanel.Create(bench, servers, string.Join(' ', words));
    host.Run();
}
Task.Run(async () => await servers.DisposeAsync()).Wait();

// Once its window is closed, "dotnet watch" would wait for the next saved file.
if (!isToldToEnd && Environment.GetEnvironmentVariable("TESMIRA_WATCH") is { } watch)
    Process.Start("kill", watch).WaitForExit();
return 0;
