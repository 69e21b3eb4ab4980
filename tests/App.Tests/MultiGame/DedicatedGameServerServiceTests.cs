/*
 * Runs the service against a TCP listener on the loopback address, where the test decides which
 * bytes the server sends and when. Messages in both directions are JSON texts that end with a zero
 * byte, and a connection attempt succeeds after the server's first frame. A hand-driven clock
 * replaces real time, so a timeout comes when the test moves the timestamp or rings a timer.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using static Tesmira.Features.DedicatedGameServerService;

namespace Tesmira.Features;

public class DedicatedGameServerServiceTests
{
    private static readonly HandShakeSchema Hello = new("secret", "anna", "dev2");

    [Fact]
    public void Frames_are_reassembled_from_any_pieces_and_buffered_until_someone_subscribes()
    {
        using var app = TestApp.Start();
        using var listener = Listen(out var port);
        var link = new DedicatedGameServerService(new StoppedClock());
        var connecting = link.Connect("127.0.0.1", port, Hello);
        // No answer has come yet, so this message has to wait. The bytes read at the end show it
        // leaving after the greeting.
        link.SendData(new { EarlyBird = 1 });
        using var server = app.Finish(listener.AcceptSocketAsync());
        var bytes = Encoding.UTF8.GetBytes("{}\0{\"key\":\"snap_shot\"}\0[1]\0junk\0{\"key\":\"あ\"}\0");

        // The cut falls inside a character: あ takes three bytes in UTF-8, and the four held back
        // are its last byte, the quote, the brace and the zero. Decoding each piece by itself
        // would spoil the key.
        server.Send(bytes[..^4]);
        app.Finish(connecting);
        app.Frames(3);
        var replaced = link.OnNewData.ToLiveList();
        var keys = link.OnNewData.Select(message => (string?)message?["key"]).ToLiveList();
        server.Send(bytes[^4..]);
        // Four of the five frames reach subscribers. The sum is 4 only if the second subscription
        // takes over from the first; otherwise the last message would count in both lists.
        app.Finish(App.Frame.Until(() => replaced.Count + keys.Count == 4));

        Assert.Equal(["snap_shot", null, null, "あ"], replaced.Select(message => (string?)message?["key"]).Concat(keys));
        Assert.Equal("あ", keys[^1]);
        var expected = "{\"auth_token\":\"secret\",\"user_id\":\"anna\",\"env\":\"dev2\"}\0{\"early_bird\":1}\0";
        var sent = new byte[expected.Length];
        app.Finish(new NetworkStream(server).ReadExactlyAsync(sent).AsTask());
        Assert.Equal(expected, Encoding.UTF8.GetString(sent));
        link.Destroy();
    }

    [Fact]
    public void A_connection_is_given_up_when_the_server_refuses_or_is_silent_or_never_completes_a_frame()
    {
        using var app = TestApp.Start();
        var clock = new StoppedClock();
        var link = new DedicatedGameServerService(clock);
        using var listener = Listen(out var port);
        Assert.Throws<DedicatedGameServerConnectException>(() => app.Finish(link.Connect("127.0.0.1", 1, Hello)));

        var unanswered = link.Connect("127.0.0.1", port, Hello);
        using var silent = app.Finish(listener.AcceptSocketAsync());
        app.Finish(App.Frame.Until(() => silent.Available > 0));
        app.Frames(3);
        // This reaches only the newest timer, so the wait for an answer must have begun before it.
        clock.RingLastTimer();
        Assert.Throws<DedicatedGameServerConnectException>(() => app.Finish(unanswered));

        var connecting = link.Connect("127.0.0.1", port, Hello);
        using var endless = app.Finish(listener.AcceptSocketAsync());
        endless.Send("{}\0{\"key\":"u8);
        app.Finish(connecting);
        var errors = link.OnReceivedError.ToLiveList();
        // Six seconds pass at once, as TimestampFrequency is the number of ticks per second. The
        // bytes sent next do not end the frame, so newly arriving data does not prevent the
        // timeout.
        clock.Timestamp += 6 * clock.TimestampFrequency;
        endless.Send("\"more"u8);
        app.Finish(App.Frame.Until(() => errors.Count > 0));

        Assert.IsType<DedicatedGameServerTimeoutException>(Assert.Single(errors));
        Assert.Equal(ConnectionState.Error, link.GetState());
    }

    private static TcpListener Listen(out int port)
    {
        // Port 0 lets the system choose a free port, which is known after Start.
        var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        port = ((IPEndPoint)listener.LocalEndpoint).Port;
        return listener;
    }

    private sealed class StoppedClock : TimeProvider
    {
        public long Timestamp { get; set; }
        public Action RingLastTimer { get; private set; } = () => { };

        public override long GetTimestamp() => Timestamp;

        /// <summary>
        /// The infinite due time keeps the real timer from firing by itself; the callback runs when
        /// a test calls RingLastTimer.
        /// </summary>
        public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
        {
            RingLastTimer = () => callback(state);
            return base.CreateTimer(callback, state, Timeout.InfiniteTimeSpan, period);
        }
    }
}
