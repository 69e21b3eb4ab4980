using System.Diagnostics;
using Tesmira.Desktop;
using Tesmira.Worlds;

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

using var host = AppHost.Start(options.ForApp());
App.CameraDevices.VideoFile = options.Camera;
HostApp.Start(options.Host);

// Lives begin in the room unless the user chooses otherwise; a journey that is about the room says so.
if (options.Journey != null && !App.Preferences.Has(PreferenceKey.StreamingLocationKind))
    App.Preferences.Set(PreferenceKey.StreamingLocationKind, (int)LiveSettingsStreamingLocationKind.Booth);
if (options.Journey != null)
    new Journey(options.Pictures ?? ".").FollowInputAsync().Forget();
if (options.Seconds is { } seconds)
    QuitAfterAsync(seconds).Forget();
host.Run();
SaveRoom(host);
return 0;

// Whoever closes the window while decorating keeps what they have done. Servers that do not answer must not keep the program; frames are
// counted too, since a busy machine needs longer.
static void SaveRoom(AppHost host)
{
    if (App.Scene.Get<RoomController>() is { } room)
        room.SaveBeforeClosingAsync().Forget();
    // The room itself may have closed just before.
    if (App.Scene.Get<MainInstaller>() is not { } view)
        return;
    var saving = Container.Of(view.Owner).Resolve<RoomService>().Saving;
    var start = Stopwatch.GetTimestamp();
    for (var frame = 0; !saving.IsCompleted && (frame < 300 || Stopwatch.GetElapsedTime(start) < TimeSpan.FromSeconds(3)); frame++)
    {
        host.Step();
        Thread.Sleep(5);
    }
}

static async Task QuitAfterAsync(float seconds)
{
    await App.Frame.Delay(seconds, clock: Clock.Real);
    App.Lifecycle.Quit();
}
