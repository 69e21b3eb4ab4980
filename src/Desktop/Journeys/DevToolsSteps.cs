using Tesmira.DevTools;

namespace Tesmira.Desktop;

internal static class DevToolsSteps
{
    /// <summary>No tool of the debug menu talks to a server any more, so the next press counts.</summary>
    [Step("debug-idle")]
    public static Task DebugIdle(Journey journey) =>
        journey.UntilAsync(() =>
            App.Scene.Get<DebugView>() is { IsConnectingServer: false } ? true : throw new InvalidOperationException("The debug menu is busy.")
        );
}
