/*
 * Starts the servers as a process of their own, opens a hundred matches over HTTP and then plays
 * them all at once over TCP. StartMatchAsync gets each player a port and a ticket; PlayAsync sends
 * the ticket, answers the game's messages and collects the time from each pick to its response.
 * All players share one clock, which sets the warm-up, the end and the first picks. MeasureAsync
 * merges the waits into one sorted list for the report and removes the process and its folder at
 * the end.
 */
using System.Diagnostics;
using System.Net.Http.Json;
using System.Net.Sockets;
using System.Text;
using System.Text.Json.Nodes;

namespace Benchmarks;

/// <summary>
/// A hundred matches at once on servers of their own, each with a player who fights a fish every two or three seconds, far more often than
/// people do. Measures at the socket how long a pick waits for its answer.
/// </summary>
internal static class FishingServer
{
    public const string Name = "fishing-server";
    private const int Matches = 100;
    /// <summary>
    /// Picks sent in this time are played but not counted. Together with Length, a run takes about
    /// 20 seconds.
    /// </summary>
    private static readonly TimeSpan WarmUp = TimeSpan.FromSeconds(4);
    private static readonly TimeSpan Length = TimeSpan.FromSeconds(16);

    public static async Task<string> MeasureAsync()
    {
        var folder = Directory.CreateTempSubdirectory("tesmira-bench").FullName;
        var program = Path.Combine(AppContext.BaseDirectory, "servers", "Tesmira.LocalServers.dll");
        using var servers = Process.Start(
            "dotnet",
            [program, "--data", folder, "--content", Tesmira.Core.AppSetup.ContentFolder, "--log", Path.Combine(folder, "log.txt")]
        );
        try
        {
            // This file shows that the servers are up: its first line is the base address and its
            // second the token for the host's requests. If the process ends before writing it, the
            // loop throws and does not wait for ever.
            var file = Path.Combine(folder, "servers", "address");
            while (!File.Exists(file))
            {
                if (servers.HasExited)
                    throw new InvalidOperationException("The servers did not start.");
                await Task.Delay(50);
            }
            var address = File.ReadAllLines(file);
            using var host = new HttpClient
            {
                BaseAddress = new Uri(address[0]),
                DefaultRequestHeaders = { { "Authorization", "Bearer " + address[1] } },
            };
            // Returns as soon as the headers are in, without waiting for the body, and the
            // response is held until the matches are over.
            using var alive = await host.GetAsync("host/alive", HttpCompletionOption.ResponseHeadersRead);
            var players = new List<(int Port, JsonNode Ticket)>();
            for (var i = 0; i < Matches; i++)
                players.Add(await StartMatchAsync(host, $"angler-{i}"));
            var clock = Stopwatch.StartNew();
            var processor = servers.TotalProcessorTime;
            // The first picks are spread over two seconds, so that the matches don't all ask at
            // the same moment: match 0 picks at 1 s, match 50 at 2 s and match 99 at 2.98 s.
            var waits = (
                await Task.WhenAll(players.Select((player, i) => PlayAsync(player.Port, player.Ticket, clock, firstPickAt: 1 + 2.0 * i / Matches)))
            )
                .SelectMany(each => each)
                .Order()
                .ToList();
            // Processor time over elapsed time, so 1.5 would print as 150% of one core.
            var load = (servers.TotalProcessorTime - processor) / clock.Elapsed;
            return $"{Name}: {waits.Count} picks in {Matches} matches; median {waits[waits.Count / 2]:0.0} ms, 99th percentile {waits[waits.Count * 99 / 100]:0.0} ms (at most 50), worst {waits[^1]:0.0} ms; the servers use {load:P0} of a core";
        }
        finally
        {
            // Runs after a failure too. The process must have ended before its data folder is
            // deleted, since it may still have files open there.
            servers.Kill();
            servers.WaitForExit();
            Directory.Delete(folder, recursive: true);
        }
    }

    /// <summary>
    /// The order matters: the session token signs the later requests, the live needs the media id,
    /// and that id goes into a header before the fishing requests are made. The ticket is asked for
    /// last, for the match just created.
    /// </summary>
    private static async Task<(int, JsonNode)> StartMatchAsync(HttpClient host, string name)
    {
        var token = (string)(await PostAsync(host, "host/session/" + name, new { }))["sessionToken"]!;
        using var user = new HttpClient
        {
            BaseAddress = host.BaseAddress,
            DefaultRequestHeaders = { { "Authorization", "Bearer " + token }, { "x-pumlo-session-token", token } },
        };
        var mediaId = (int)(await PostAsync(user, "gateway/api/v1/media/create", new { title = "Fishing" }))["payload"]!["media"]!["mediaId"]!;
        await PostAsync(user, "gateway/api/v1/live/start", new { mediaId });
        user.DefaultRequestHeaders.Add("x-pumlo-media-id", $"{mediaId}");
        var port = (int)(await PostAsync(user, "fishing/dedicatedgameserver/allocate", new { }))["port"]!;
        await PostAsync(user, "fishing/match/create", new { match_id = name, location_id = 1 });
        return (port, await PostAsync(user, "fishing/user/token/create", new { match_id = name }));
    }

    private static async Task<JsonNode> PostAsync(HttpClient client, string path, object body) =>
        (await (await client.PostAsJsonAsync(path, body)).EnsureSuccessStatusCode().Content.ReadFromJsonAsync<JsonNode>())!;

    /// <summary>Returns the waits in milliseconds.</summary>
    private static async Task<List<double>> PlayAsync(int port, JsonNode ticket, Stopwatch clock, double firstPickAt)
    {
        // Small messages leave at once; otherwise the socket might hold them back to join them,
        // and that delay would count as the server's.
        using var socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        await socket.ConnectAsync("127.0.0.1", port);
        socket.Send(Encoding.UTF8.GetBytes(ticket.ToJsonString() + '\0'));
        var waits = new List<double>();
        var buffer = new byte[65_536];
        var unread = "";
        var fish = 0;
        var pickAt = firstPickAt;
        var pickedAt = TimeSpan.Zero;
        // Stops when the time is up or the server closes the connection, which reads as zero
        // bytes. The time is looked at only between reads.
        while (clock.Elapsed < WarmUp + Length && await socket.ReceiveAsync(buffer) is > 0 and var count)
        {
            var now = clock.Elapsed;
            // Messages end with a zero character and may be split over reads. If "A", zero, "B"
            // arrives, A is handled now and B waits in unread for its remainder; a read that ends
            // with the zero leaves unread empty.
            var frames = (unread + Encoding.UTF8.GetString(buffer, 0, count)).Split('\0');
            unread = frames[^1];
            foreach (var message in frames[..^1].Select(frame => JsonNode.Parse(frame)!))
            {
                var value = message["value"]!;
                switch ((string?)message["key"])
                {
                    // Keeps the latest fish reported in state 1 as the one to pick next; until
                    // there is one, the id is 0.
                    case "fish_info" when (int)value["state"]! == 1:
                        fish = (int)value["fish_shadow_id"]!;
                        break;
                    case "fish_pick_response":
                        // The arrival time was taken before parsing, so work on the client's
                        // messages stays out of the wait.
                        if (pickedAt > WarmUp)
                            waits.Add((now - pickedAt).TotalMilliseconds);
                        Send("fish_hit", value);
                        break;
                    case "fish_hit_response":
                        Send("fish_catch", value);
                        break;
                    case "event_list":
                        foreach (var played in value.AsArray())
                            Send("event_pop", played!);
                        break;
                }
            }
            // A pick is sent only after something has been received, so the gap is two seconds
            // plus the time to the next message.
            if (now.TotalSeconds < pickAt)
                continue;
            pickAt = now.TotalSeconds + 2;
            pickedAt = clock.Elapsed;
            Send("fish_pick", new JsonObject { ["fish_shadow_id"] = fish });
        }
        return waits;

        // Copies the ids from the message being answered, and sends 0 for one that it lacks. The
        // space between the last two braces is needed: two together would be read as the end of an
        // interpolation.
        void Send(string key, JsonNode about) =>
            socket.Send(
                Encoding.UTF8.GetBytes(
                    $$"""{"key":"{{key}}","value":{"fish_shadow_id":{{about["fish_shadow_id"] ?? 0}},"event_id":{{about["event_id"] ?? 0}},"bet_id":1} }"""
                        + '\0'
                )
            );
    }
}
