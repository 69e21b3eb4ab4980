using System.Diagnostics;
using System.Text.Json;

namespace Tesmira.Desktop;

/// <summary>Steps that start, restart and check the games of a live.</summary>
internal static class GameSteps
{
    private static Container View => MainInstaller.View;
    private static MultiGameService Games => View.Resolve<MultiGameService>();
    private static LiveService Live => View.Resolve<LiveService>();

    [Step("no-game")]
    public static Task NoGame(Journey journey) =>
        journey.UntilAsync(() =>
            (Games.LiveGame is null && Live.PlayingLiveGameId == 0 && !View.Resolve<LoadingManager>().Loading.CurrentValue)
                ? true
                : throw new InvalidOperationException("A game, or its loading cover, is still there.")
        );

    /// <summary>Starts a game that the servers do not list, on this device.</summary>
    [Step("play-game")]
    public static Task PlayGame(string serviceName, string minVersion)
    {
        Games.StartMultiGame(
            LiveGamingMedia.From(Live.OnAirMedia)!,
            new()
            {
                GameId = int.MaxValue,
                ServiceName = serviceName,
                MinVersion = minVersion,
            }
        );
        return Task.CompletedTask;
    }

    /// <summary>Restarts the current game this many times. Fails if objects, bundles or sockets pile up. Prints how long a start takes.</summary>
    [Step("restart-game")]
    public static async Task RestartGame(Journey journey, float times)
    {
        var json = JsonSerializer.Serialize(Games.LiveGame, JsonSerializerOptions.Web);
        var starts = new List<double>();
        var first = "";
        var managers = new List<WeakReference>();
        for (var round = 0; round < times; round++)
        {
            managers.Add(new(Games.MultiGameManager));
            Games.StopMultiGame(forceQuit: false);
            await NoGame(journey);
            if (round == 1)
                first = await StableResourceCountsAsync();
            if (round == times - 1)
                await journey.UntilAsync(() =>
                    ResourceCounts() == first ? true : throw new InvalidOperationException($"First {first}, now {ResourceCounts()}.")
                );
            var watch = Stopwatch.StartNew();
            HostApp.Current.SendToView("LiveGame", "Select", new { json });
            // The lobby card of the previous game can still be there.
            await journey.UntilAsync(() =>
                Games.IsActive.CurrentValue ? AppDriver.FindVisible("LobbyCard") : throw new InvalidOperationException("The game has not begun.")
            );
            starts.Add(watch.Elapsed.TotalSeconds);
        }
        GC.Collect();
        // A task or a subscription that outlives its game keeps the manager alive.
        if (managers.Count(manager => manager.IsAlive) is > 2 and var alive)
            throw new InvalidOperationException($"{alive} of {times} games are still in memory.");
        Console.WriteLine($"A start took {starts.Average():F2} s, at most {starts.Max():F2} s; between games: {first}");
    }

    private static async Task<string> StableResourceCountsAsync()
    {
        string before;
        do
        {
            before = ResourceCounts();
            await App.Frame.Delay(1);
        } while (before != ResourceCounts());
        return before;
    }

    private static string ResourceCounts() =>
        $"{App.Scene.Roots.Sum(root => root.SelfAndBelow().Count())} objects, {App.Bundles.HeldCount} bundles, "
        + $"{View.Resolve<WebSocketServiceListService>().GetAllWebSocketServices().Count(socket => socket.Connected.CurrentValue)} sockets";
}
