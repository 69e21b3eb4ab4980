using Tesmira.Desktop;

if (args.Contains("--help"))
{
    Console.WriteLine(ProgramOptions.Help);
    return 0;
}

ProgramOptions options;
try
{
    options = ProgramOptions.Read(args);
}
catch (FormatException error)
{
    Console.Error.WriteLine($"{error.Message}\n{ProgramOptions.Help}");
    return 2;
}

using var host = AppHost.Start(options.ForApp());
if (options.HasHost)
    HostApp.Start(options.Host);
var journey = options.Journey is { } file ? Journey.RunAsync(file) : null;
if (options.Seconds is { } seconds)
    QuitAfterAsync(seconds).Forget();
host.Run();
return journey is { IsCompletedSuccessfully: true, Result: false } ? 1 : 0;

static async Task QuitAfterAsync(float seconds)
{
    await App.Frame.Delay(seconds, clock: Clock.Real);
    App.Lifecycle.Quit();
}
