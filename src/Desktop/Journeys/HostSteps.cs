namespace Tesmira.Desktop;

/// <summary>Steps that act as the host or disturb the servers, and check how the view responds.</summary>
internal static class HostSteps
{
    /// <summary>Goes to a window that no button leads to.</summary>
    [Step("open")]
    public static void Open(string name) => RootNavigator.GetRouter().Transition(Enum.Parse<WindowType>(name));

    /// <summary>Waits for a window of this <see cref="WindowType"/> to be on top.</summary>
    [Step("window")]
    public static Task Window(Journey journey, string name, float seconds)
    {
        if (!Enum.TryParse<WindowType>(name, out var type))
            throw new FormatException($"There is no window {name}.");
        return journey.UntilAsync(
            () =>
                RootNavigator.GetRouter().Top is var top && top == type ? true : throw new InvalidOperationException($"The window {top} is on top."),
            seconds
        );
    }

    /// <summary>The host sends the view an event.</summary>
    [Step("host")]
    public static void SendToView(string json) => HostApp.Current.SendToView(json);

    /// <summary>The host opens the view with a launch option, such as "AssetDownloadAll".</summary>
    [Step("launch")]
    public static void Launch(string option) => HostApp.Current.Launch(option);

    /// <summary>The same with details, such as "ClientRenderingViewer {"MediaId":1}".</summary>
    [Step("launch")]
    public static void Launch(string option, string param) => HostApp.Current.Launch(option, param);

    /// <summary>Waits for an event that the view sends; earlier ones are discarded.</summary>
    [Step("expect-host")]
    public static Task Expect(Journey journey, string name, string action, float seconds) =>
        journey.UntilAsync(
            () =>
            {
                var index = journey.ViewEvents.FindIndex(viewEvent => viewEvent.Name == name && viewEvent.Action == action);
                if (index < 0)
                    throw new InvalidOperationException(
                        $"The host heard {string.Join(", ", journey.ViewEvents.Select(viewEvent => $"{viewEvent.Name} {viewEvent.Action}").Distinct())}."
                    );
                journey.ViewEvents.RemoveRange(0, index + 1);
                return true;
            },
            seconds
        );

    /// <summary>Makes the local servers misbehave: "stop", "start", "fault PATH=500", "delay 2000", "well" and so on.</summary>
    [Step("servers")]
    public static async Task Behave(Journey journey, string command)
    {
        await (await journey.UntilAsync(() => HostApp.Current.Servers)).SendCommandAsync(command);
        if (command.StartsWith("coins", StringComparison.Ordinal))
            await HostApp.Current.RefreshProfileAsync();
    }

    /// <summary>Ends the servers as a power cut would, and waits until the host has signed in at new ones.</summary>
    [Step("kill-servers")]
    public static async Task KillServers(Journey journey)
    {
        var servers = await journey.UntilAsync(() => HostApp.Current.Servers);
        using (var process = System.Diagnostics.Process.GetProcessById(await servers.GetAsync<int>("process", CancellationToken.None)))
            process.Kill();
        await journey.UntilAsync(() => HostApp.Current.Servers != servers ? true : throw new InvalidOperationException("No new servers answer."), 60);
    }

    /// <summary>The user double-clicks the window's close button, as many do.</summary>
    [Step("close-window")]
    public static void CloseWindow()
    {
        App.Lifecycle.RequestClose();
        App.Lifecycle.RequestClose();
    }

    /// <summary>Waits until the servers have noticed that a connection of this user has ended. Only then do they log it.</summary>
    [Step("missed")]
    public static Task Missed(Journey journey, string user, string address) =>
        journey.UntilAsync(() =>
            HostApp.Current.Servers.ReadLog().Split('\n').Any(line => line.Contains($" {user} ") && line.Contains($" {address} "))
                ? true
                : throw new InvalidOperationException($"{user} is still connected to {address}.")
        );

    /// <summary>Waits until the servers have granted a call whose address ends like this.</summary>
    [Step("served")]
    public static Task Served(Journey journey, string address, float seconds) =>
        journey.UntilAsync(
            () =>
                HostApp.Current.Servers.ReadLog().Contains(address + " 200 ", StringComparison.Ordinal)
                    ? true
                    : throw new InvalidOperationException($"Nobody has called {address}."),
            seconds
        );
}
