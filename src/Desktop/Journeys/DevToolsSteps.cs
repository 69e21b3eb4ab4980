using Tesmira.DevTools;

namespace Tesmira.Desktop;

internal static class DevToolsSteps
{
    /// <summary>Waits until no tool of the debug menu is calling a server, so that the next press is not ignored.</summary>
    [Step("debug-idle")]
    public static Task DebugIdle(Journey journey) =>
        journey.UntilAsync(() =>
            App.Scene.Get<DebugView>() is { IsConnectingServer: false } ? true : throw new InvalidOperationException("The debug menu is busy.")
        );
}
