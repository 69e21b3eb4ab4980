/*
 * Tests of the live stream over web sockets: one test opens connections with OpenAsync and reads
 * them with NextAsync, against servers started for it alone. NextAsync puts two things into one
 * number: results below 256 are the first byte of a frame, and those from 1000 up are close codes.
 * The test numbers its frames in that first byte, so that it can read order, gaps and the end of
 * the stream from a plain list of numbers. The publisher and both viewers must be connected before
 * the first frame is sent.
 */
using System.Net.WebSockets;

namespace Tesmira.LocalServers;

public class StreamTests
{
    /// <summary>
    /// Connects as the signed-in user by copying the authorization of their HTTP client, which must
    /// therefore have one. The address becomes ws: because ClientWebSocket does not connect to
    /// http:. If the server refuses the handshake, ConnectAsync throws WebSocketException, on which
    /// the test relies for Ben's attempt to publish.
    /// </summary>
    internal static async Task<ClientWebSocket> OpenAsync(HttpClient user, string path, string? channel = null)
    {
        var socket = new ClientWebSocket();
        socket.Options.SetRequestHeader("Authorization", user.DefaultRequestHeaders.Authorization!.ToString());
        socket.Options.SetRequestHeader("X-NOBRIN-SARNET-CHANNEL", channel);
        await socket.ConnectAsync(new Uri(new Uri(user.BaseAddress!.ToString().Replace("http:", "ws:")), path), OneMinute);
        return socket;
    }

    /// <summary>The first byte of the next frame, or the code with which the server hangs up.</summary>
    private static async Task<int> NextAsync(ClientWebSocket socket)
    {
        // A frame may arrive in several parts, which are appended until EndOfMessage. It has to
        // fit into these 1,048,576 bytes; the test's frames have 200,000.
        var buffer = new byte[1 << 20];
        var length = 0;
        while (true)
        {
            var part = await socket.ReceiveAsync(buffer.AsMemory(length), OneMinute);
            length += part.Count;
            if (part.MessageType == WebSocketMessageType.Close)
                return (int)socket.CloseStatus!;
            if (part.EndOfMessage)
                return buffer[0];
        }
    }

    [Fact]
    public async Task Motion_reaches_every_viewer_in_order_and_a_slow_one_delays_nobody()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        var ben = await servers.SignInAsync("ben");
        var eva = await servers.SignInAsync("eva");
        var live = await LiveTests.CreateAsync(anna);
        var path = $"stream/{live}/";
        // The live exists but has not started, so this viewer is let in and then hung up on with
        // 4003.
        using var early = await OpenAsync(ben, path + "view");
        Assert.Equal(4003, await NextAsync(early));
        await LiveTests.CallAsync(anna, "v1/live/start", live);
        using var publisher = await OpenAsync(anna, path + "publish");
        using var quick = await OpenAsync(ben, path + "view");
        using var slow = await OpenAsync(eva, path + "view");
        await Assert.ThrowsAsync<WebSocketException>(() => OpenAsync(ben, path + "publish"));

        var frame = new byte[200_000];
        // The first byte is both the loop counter and the number of the frame, 0 to 99. Waiting
        // for the quick viewer after each send shows that the slow one, who reads nothing yet,
        // holds nobody up.
        for (frame[0] = 0; frame[0] < 100; frame[0]++)
        {
            await publisher.SendAsync(frame, WebSocketMessageType.Binary, true, OneMinute);
            Assert.Equal(frame[0], await NextAsync(quick));
        }

        await LiveTests.CallAsync(anna, "v1/live/finish", live);
        var seen = new List<int>();
        // An empty list does not match the pattern either, so at least one read takes place; the
        // loop ends with the close code.
        while (seen is not [.., >= 1000])
            seen.Add(await NextAsync(slow));
        Assert.Equal(seen.Order(), seen);
        // Without losses there would be 101 entries, 100 frames and the close code. At most 99
        // means that at least two frames were dropped for the slow viewer, yet the newest one, 99,
        // must still come just before 4003.
        Assert.InRange(seen.Count, 2, 99);
        Assert.Equal([99, 4003], seen[^2..]);
        Assert.Equal((4003, 4003), (await NextAsync(quick), await NextAsync(publisher)));
    }
}
