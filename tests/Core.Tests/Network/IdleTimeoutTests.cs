/*
 * Tests the limit on silence in network calls: a call fails when nothing moves for too long,
 * however long the whole transfer may take. ServeAsync plays a server on a raw TCP socket, so that
 * it can stall at any point of the exchange, and the enum chooses where. The last tests call
 * IdleTimeout.WatchAsync directly and check that a response that is ready at once still waits for
 * a later frame.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Tesmira.Core;

public class IdleTimeoutTests
{
    /// <summary>
    /// 32 MiB, far more than the receive buffer set below, so the upload stalls when the server
    /// stops reading.
    /// </summary>
    private const int UploadSize = 32 << 20;

    private const string Answer = "all received";

    private static readonly TimeSpan MaxIdleTime = TimeSpan.FromSeconds(2);

    /// <summary>All pieces of an upload or an answer together take longer than the limit.</summary>
    private static readonly TimeSpan BetweenPieces = MaxIdleTime * 1.5 / Answer.Length;

    public enum Server
    {
        SaysNothing,
        StopsInTheMiddle,
        DripsItsAnswer,
        ReadsNothing,
        ReadsSlowly,
    }

    [Fact]
    public void Time_in_which_the_program_was_suspended_does_not_count_as_silence_of_the_server()
    {
        using var app = TestApp.Start(new AppOptions { NetworkTimeout = MaxIdleTime });
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        using var end = new CancellationTokenSource();
        // Runs on a pool thread, so the server goes on sending while this thread sleeps.
        Task.Run(() => ServeAsync(listener, Server.DripsItsAnswer, upload: 0, end.Token)).Forget();

        var call = new HttpClient().PutAsync($"http://{listener.LocalEndpoint}/", headers: null, []);
        // Blocks the thread of the program for twice the limit, as if it had been suspended. The
        // call must still succeed.
        Thread.Sleep(MaxIdleTime * 2);

        Assert.True(app.Finish(call).Ok);
        end.Cancel();
    }

    [Theory]
    [InlineData(Server.SaysNothing, 0, ClientErrorCode.NetworkError)]
    [InlineData(Server.StopsInTheMiddle, 0, ClientErrorCode.NetworkError)]
    [InlineData(Server.DripsItsAnswer, 0, 0)]
    [InlineData(Server.ReadsNothing, UploadSize, ClientErrorCode.NetworkError)]
    [InlineData(Server.ReadsSlowly, UploadSize, 0)]
    public void A_silent_server_is_a_network_error_but_a_slow_transfer_is_not(Server behaviour, int upload, uint code)
    {
        using var app = TestApp.Start(new AppOptions { NetworkTimeout = MaxIdleTime });
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        // A small buffer of 512 KiB makes the client feel soon that nobody reads.
        listener.Server.ReceiveBufferSize = UploadSize / 64;
        listener.Start();
        using var end = new CancellationTokenSource();
        var serving = ServeAsync(listener, behaviour, upload, end.Token);

        var call = new HttpClient().PutAsync($"http://{listener.LocalEndpoint}/", headers: null, new byte[upload]);
        Assert.Equal(code, app.Finish(call, withinSeconds: 30).Error.Code);

        end.Cancel();
        // The server holds its connection until it is cancelled, so this is its normal end.
        // Another exception would show that the server itself had failed.
        Assert.ThrowsAny<OperationCanceledException>(() => app.Finish(serving));
    }

    [Fact]
    public void An_immediate_response_arrives_only_after_the_caller_has_subscribed()
    {
        using var app = TestApp.Start();
        var game = new ReactiveProperty<string>("none");
        List<string> received = [];

        // Subscribing reports "none" at once, so the room is started while Subscribe is still
        // running. If the response came in the same moment, the value would change before the
        // subscription is complete.
        using var listening = game.Subscribe(now =>
        {
            received.Add(now);
            if (now == "none")
                StartRoomAsync().Forget();
        });
        app.Frames(2);

        Assert.Equal(["none", "room"], received);

        async Task StartRoomAsync() => game.Value = await IdleTimeout.WatchAsync(static _ => Task.FromResult("room"), default);
    }

    [Fact]
    public void A_call_that_is_cancelled_before_the_next_frame_gets_no_response()
    {
        using var app = TestApp.Start();
        using var going = new CancellationTokenSource();
        // The response is ready already, but it is handed over in a later frame, and the cancel
        // comes before that.
        var answer = IdleTimeout.WatchAsync(static _ => Task.FromResult("late"), going.Token);
        going.Cancel();
        Assert.ThrowsAny<OperationCanceledException>(() => app.Finish(answer));
    }

    private static async Task ServeAsync(TcpListener listener, Server behaviour, int upload, CancellationToken cancel)
    {
        using var client = await listener.AcceptTcpClientAsync(cancel);
        var stream = client.GetStream();
        // An upload is read in twelve pieces or as fast as it comes. ReadsNothing leaves even the
        // header of the request unread.
        if (behaviour != Server.ReadsNothing)
            await ReadAsync(stream, upload, pieces: behaviour == Server.ReadsSlowly ? Answer.Length : 1, cancel);
        // The header promises twelve bytes. StopsInTheMiddle sends none of them, so the client
        // waits for a body that does not come.
        if (behaviour is Server.StopsInTheMiddle or Server.DripsItsAnswer or Server.ReadsSlowly)
            await SayAsync($"HTTP/1.1 200 OK\r\nContent-Length: {Answer.Length}\r\n\r\n");
        if (behaviour == Server.ReadsSlowly)
            await SayAsync(Answer);
        foreach (var letter in behaviour == Server.DripsItsAnswer ? Answer : "")
        {
            await Task.Delay(BetweenPieces, cancel);
            await SayAsync(letter.ToString());
        }
        // Keeps the connection open. Closing it would tell the client that the answer has ended,
        // which is not silence.
        await Task.Delay(Timeout.Infinite, cancel);

        async Task SayAsync(string text) => await stream.WriteAsync(Encoding.ASCII.GetBytes(text), cancel);
    }

    private static async Task ReadAsync(NetworkStream stream, int upload, int pieces, CancellationToken cancel)
    {
        // The extra 1000 bytes leave room for the header, so twelve full pieces are enough: 12 *
        // 2,797,202 is more than the 33,554,432 bytes of the upload.
        var buffer = new byte[upload / pieces + 1000];
        var all = 0;
        // Reads at least one byte more than the upload, since the header comes first and counts,
        // too. Without an upload, one byte is enough.
        while (all <= upload)
        {
            all += await stream.ReadAtLeastAsync(buffer, Math.Min(buffer.Length, upload - all + 1), throwOnEndOfStream: false, cancel);
            await Task.Delay(pieces > 1 ? BetweenPieces : TimeSpan.Zero, cancel);
        }
    }
}
