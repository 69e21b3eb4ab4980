/*
 * Tests of live video, two of them against running servers and one directly on a LiveVideo. Send
 * and Watch start ffmpeg through Run, and EndOf turns the end of such a process into its exit
 * code, where 0 means success. The test picture and tone have no end of their own, so a sender
 * stops when its connection fails or is closed, and waiting for that end is itself a check. ffmpeg
 * must be on the path.
 */
using System.Diagnostics;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>ffmpeg sends as streaming software does, and watches as a player does.</summary>
public class VideoTests
{
    /// <summary>
    /// Bounds the wait for a process and the reading in the test without ffmpeg, so that a hang
    /// becomes a failure.
    /// </summary>
    private static readonly TimeSpan ProcessTimeout = TimeSpan.FromMinutes(2);

    [Fact]
    public async Task A_video_reaches_viewers_until_the_live_ends_and_requires_its_stream_key()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        var order = new JsonObject
        {
            ["title"] = "Hello",
            ["isCustomRtmp"] = true,
            ["broadcastingMethod"] = 0,
        };
        var media = (await LiveTests.CallAsync(anna, "v1/media/create", order))["media"]!;
        var live = (int)media["mediaId"]!;
        var address = media["streamingServer"]!["publishEndpoint"]!;
        // With a wrong key the server has to turn the sender away; otherwise this endless video
        // would run into the timeout.
        Assert.NotEqual(0, await EndOf(Send($"{address}/wrong")));

        var withKey = $"{address}/{media["streamingServer"]!["streamingKey"]}";
        // Not awaited, since the sender has to go on while the live is started and watched.
        var sender = Send(withKey);
        await LiveTests.CallAsync(anna, "v1/live/start", live);
        var player = (await LiveTests.StatusAsync(ben, live)).StreamingServer.ViewEndpoint;
        Assert.Equal(0, await EndOf(Watch(player)));
        Assert.NotEqual(0, await EndOf(Watch(player + "0")));
        // One viewing that succeeded and one at a wrong address leave the count at 1.
        Assert.Equal(1, (await LiveTests.StatusAsync(ben, live)).WatchCount);

        // Whoever comes later takes over, and the first learns that nobody sees them any more.
        var later = Send(withKey);
        // What counts is that the first sender ends at all; its exit code is left open. The viewer
        // on the next line then gets the later sender's video from the same address.
        await EndOf(sender);
        Assert.Equal(0, await EndOf(Watch(player)));

        await LiveTests.CallAsync(anna, "v1/live/finish", live);
        await EndOf(later);
    }

    /// <summary>The limit counts bytes, not frames: two thousand of the largest frames are 8 GB.</summary>
    [Fact]
    public async Task A_viewer_who_reads_nothing_of_a_video_is_disconnected_before_much_is_queued()
    {
        var timeout = new CancellationTokenSource(ProcessTimeout).Token;
        var video = new LiveVideo();
        video.TryAdd(new RtmpMessage(RtmpKind.Video, 0, [0x17, 1]));
        var deaf = video.WatchAsync(timeout).GetAsyncEnumerator(timeout);
        // An async enumerator does nothing before its first MoveNextAsync. This step makes the
        // viewer join before the flood and takes the small first message, which is not counted in
        // waited.
        await deaf.MoveNextAsync();

        // 50 messages of 2 MiB make 100 MiB, well above the 40 MiB (41,943,040 bytes) that may
        // have been waiting.
        for (var i = 0; i < 50; i++)
            video.TryAdd(new RtmpMessage(RtmpKind.Video, 0, new byte[2 << 20]));

        var waited = 0;
        // The video has not ended yet, so this loop can finish only if the viewer was cut off;
        // otherwise the token cancels it after two minutes.
        while (await deaf.MoveNextAsync())
            waited += deaf.Current.Length;
        Assert.InRange(waited, 1, 40 << 20);
        video.End();
        // Someone who comes after the end still gets something, and what is kept for them stays
        // within the same 40 MiB.
        Assert.InRange(await video.WatchAsync(timeout).Select(tag => tag.Length).SumAsync(timeout), 1, 40 << 20);
    }

    [Fact]
    public async Task Streaming_software_need_not_be_set_up_again_after_a_restart()
    {
        // Another program may take the port just then.
        for (var tries = 5; ; tries--)
        {
            await using var servers = await RunningServers.StartAsync();
            var before = servers.Get<VideoServer>().Allocate();
            await servers.RestartAsync();
            // The service is fetched again because the restart builds new servers; only the data
            // folder connects the two allocations.
            var after = servers.Get<VideoServer>().Allocate();
            if (tries > 0 && !after.Equals(before))
                continue;
            Assert.Equal(before, after);
            return;
        }
    }

    /// <summary>
    /// -re sends at the speed of playback, as a live source would, instead of as fast as possible.
    /// With -g 30 at 30 frames a second there is a key frame at least once a second, from which a
    /// new viewer can start decoding.
    /// </summary>
    private static Process Send(string address) =>
        Run(
            "-re -f lavfi -i testsrc=size=64x48:rate=30 -re -f lavfi -i sine "
                + $"-pix_fmt yuv420p -c:v libx264 -preset ultrafast -g 30 -c:a aac -f flv {address}"
        );

    /// <summary>
    /// Both -map options make ffmpeg fail if picture or sound is missing, so exit code 0 proves
    /// that both arrived. -t 1 ends the viewing after one second of an otherwise endless video.
    /// </summary>
    private static Process Watch(string address) => Run($"-i {address} -map 0:v -map 0:a -t 1 -f null -");

    /// <summary>
    /// -nostdin keeps ffmpeg from reading the console of the test run.
    /// </summary>
    private static Process Run(string arguments) => Process.Start("ffmpeg", $"-v error -nostdin {arguments}");

    /// <summary>
    /// Throws TimeoutException if the process outlives ProcessTimeout. The process is disposed
    /// here, so it can be waited for just once.
    /// </summary>
    private static async Task<int> EndOf(Process process)
    {
        using (process)
        {
            await process.WaitForExitAsync().WaitAsync(ProcessTimeout);
            return process.ExitCode;
        }
    }
}
