/*
 * Runs a live on the main thread at sixty frames a second while fifty viewers work on pool
 * threads. Each viewer signs in, listens on two sockets and writes comments. Every 3,600 frames, a
 * minute at full pace, a line shows the memory of both sides and the messages that have reached
 * the program. One token ends the viewers.
 */
using System.Diagnostics;
using System.Net.WebSockets;
using Tesmira.Desktop;
using Tesmira.Features;

namespace Benchmarks;

/// <summary>Fifty viewers follow motion and chat and write twenty comments a second; memory must stay level in the program and the servers.</summary>
public sealed class CrowdForTenMinutes : OnAir
{
    private const int Viewers = 50;
    private const int CommentsPerSecond = 20;
    private const int Minutes = 10;

    public override bool IsLong => true;

    public override string Measure()
    {
        using var app = TestApp.Start(Options!);
        SetUp();
        using var end = new CancellationTokenSource();
        var servers = HostApp.Current.Servers;
        var media = Get<LiveService>().OnAirMedia!;
        var messageCount = 0;
        using var hearing = Get<ChatService>().OnAddData.Subscribe(_ => messageCount++);
        var crowd = Task.WhenAll(Enumerable.Range(0, Viewers).Select(number => Task.Run(() => WatchAsync(servers, media, number, end.Token))));
        var clock = Stopwatch.StartNew();
        // The crowd counts as completed only when all viewers have ended, so one that fails does
        // not end the run.
        for (var frame = 1; frame <= Minutes * 3600 && !crowd.IsCompleted; frame++)
        {
            app.Frames();
            // Frame 600 is due 10,000 ms after the start. A late frame skips the sleep, so the
            // loop catches up.
            Thread.Sleep((int)Math.Max(0, frame * 1000 / 60.0 - clock.Elapsed.TotalMilliseconds));
            if (frame % 3600 != 0)
                continue;
            // Started on the pool, so that its awaits don't need the main thread, which blocks
            // here.
            var theirs = Task.Run(() => servers.GetAsync<long>("memory", default)).Result;
            Console.WriteLine(
                $"  minute {frame / 3600}: program {GC.GetTotalMemory(true) / 1e6:0.0} MB, servers {theirs / 1e6:0.0} MB, {messageCount} messages"
            );
        }
        end.Cancel();
        TearDown();
        return $"{Name}: {crowd.Exception?.InnerException?.Message ?? "done"}";
    }

    private static async Task WatchAsync(ServerLink servers, Media media, int number, CancellationToken end)
    {
        var session = await servers.SignInAsync(new HostOptions { User = $"fan{number}" }, null, end);
        await Task.WhenAll(ListenAsync(media.CommentServer.EndpointUrl), ListenAsync(media.SarnetServer.ViewEndpoint), WriteAsync());

        async Task ListenAsync(string address)
        {
            using var socket = new ClientWebSocket();
            socket.Options.SetRequestHeader("Authorization", "Bearer " + session.SessionToken);
            await socket.ConnectAsync(new Uri(address), end);
            var buffer = new byte[4096];
            // What arrives is overwritten unread. The loop ends only by an exception, such as the
            // one from cancelling.
            while (true)
                await socket.ReceiveAsync(buffer, end);
        }

        async Task WriteAsync()
        {
            // Viewers start 50 ms apart, the last after 2,450 ms, and each writes every 2.5
            // seconds; that spreads the twenty comments evenly over a second.
            await Task.Delay(number * 1000 / CommentsPerSecond, end);
            using var pace = new PeriodicTimer(TimeSpan.FromSeconds((double)Viewers / CommentsPerSecond));
            for (var count = 0; await pace.WaitForNextTickAsync(end); count++)
                await servers.CallAsync(
                    session,
                    "v1/live/comment",
                    new { comment = $"かわいい 🎉 number {count} of fan {number}", media.MediaId },
                    end
                );
        }
    }
}
