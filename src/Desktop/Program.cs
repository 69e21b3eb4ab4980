using System.Diagnostics;
using Tesmira.Desktop;

// The exit code by which ./run recognises a missing display.
const int NoDisplay = 3;

if (args.Contains("--help"))
{
    Console.WriteLine(ProgramOptions.Help);
    return 0;
}

ProgramOptions options;
try
{
    options = ProgramOptions.Read(args);
    if (options.Journey is { } file and not ProgramOptions.StandardInput)
        return JourneyRunner.RunAsync(file, options, args).GetAwaiter().GetResult() ? 0 : 1;
}
catch (FormatException error)
{
    Console.Error.WriteLine($"{error.Message}\n{ProgramOptions.Help}");
    return 2;
}

StartProfile.Begin(options.Host.UserFolder);
using var host = AppHost.Start(options.ForApp());
App.CameraDevices.VideoFile = options.Camera;

// First, so that missing servers start while the window opens.
HostApp.Start(options.Host with { RequiresSignUp = options.Host.RequiresSignUp || options.Journey is null });
try
{
    host.OpenWindow();
}
catch (WindowException error)
{
    Console.Error.WriteLine(error.Message);
    Console.Error.WriteLine("Without a display the program can play journeys: --offscreen --journey FILE (docs/journeys.md).");
    return NoDisplay;
}

if (options.Journey != null)
    new Journey(options.Pictures ?? ".").FollowInputAsync().Forget();
if (options.Seconds is { } seconds)
    QuitAfterAsync(seconds).Forget();
host.Run();
Finish(host);
return 0;

// Stops waiting for servers that don't answer after three seconds and 300 frames, and after ten seconds while something is being saved. Frames
// count too, since a busy machine needs longer.
static void Finish(AppHost host)
{
    var finishing = HostApp.FinishAsync();
    var start = Stopwatch.GetTimestamp();
    for (var frame = 0; !finishing.IsCompleted && (frame < 300 || Stopwatch.GetElapsedTime(start).TotalSeconds < Limit()); frame++)
    {
        host.Step();
        Thread.Sleep(5);
    }

    static int Limit() => App.UnsavedWork.IsSaving ? 10 : 3;
}

static async Task QuitAfterAsync(float seconds)
{
    await App.Frame.Delay(seconds, clock: Clock.Real);
    App.Lifecycle.Quit();
}
