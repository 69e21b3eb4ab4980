/*
 * Checks that a request fails with a network error when the connection stays silent for longer
 * than MostSilence, and that a slow transfer passes however long it takes in total. The test sends
 * one PUT through the app to a raw TCP listener, where ServeAsync plays one of the behaviours, and
 * compares the error code, 0 meaning no error. ServeAsync runs until the test cancels it.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Tesmira.Core;

public class SilenceTests
{
    private const int UploadSize = 32 << 20;

    /// <summary>Many pieces fit into the limit, and all of them take longer than it.</summary>
    private static readonly TimeSpan MostSilence = TimeSpan.FromSeconds(3);
    /// <summary>
    /// 0.375 s. Twelve pieces take 4.5 s, which is past the limit of 3 s, while a single gap stays
    /// far below it.
    /// </summary>
    private static readonly TimeSpan BetweenPieces = MostSilence / 8;

    public enum Server
    {
        SaysNothing,
        StopsInTheMiddle,
        DripsItsAnswer,
        ReadsNothing,
        ReadsSlowly,
    }

    [Theory]
    [InlineData(Server.SaysNothing, 0, ClientErrorCode.NetworkError)]
    [InlineData(Server.StopsInTheMiddle, 0, ClientErrorCode.NetworkError)]
    [InlineData(Server.DripsItsAnswer, 0, 0)]
    [InlineData(Server.ReadsNothing, UploadSize, ClientErrorCode.NetworkError)]
    [InlineData(Server.ReadsSlowly, UploadSize, 0)]
    public void Silence_is_a_network_error_however_long_the_rest_takes(Server behaviour, int upload, uint code)
    {
        using var app = TestApp.Start(new AppOptions { MostSilence = MostSilence });
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        // Set before Start so that the accepted connection takes it over. With 512 KiB here
        // against 32 MiB to send, the client's writes stall when the server reads nothing.
        listener.Server.ReceiveBufferSize = UploadSize / 64;
        listener.Start();
        using var end = new CancellationTokenSource();
        var serving = ServeAsync(listener, behaviour, upload, end.Token);

        var call = new HttpClient().PutAsync($"http://{listener.LocalEndpoint}/", headers: null, new byte[upload]);
        Assert.Equal(code, app.Finish(call, withinSeconds: 30).Error.Code);

        // The cancellation has to be what ends the server; another failure in ServeAsync would
        // surface here.
        end.Cancel();
        Assert.ThrowsAny<OperationCanceledException>(() => app.Finish(serving));
    }

    private static async Task ServeAsync(TcpListener listener, Server behaviour, int upload, CancellationToken cancel)
    {
        using var client = await listener.AcceptTcpClientAsync(cancel);
        var stream = client.GetStream();
        if (behaviour != Server.ReadsNothing)
            await ReadAsync(stream, upload, pieces: behaviour == Server.ReadsSlowly ? 12 : 1, cancel);
        if (behaviour is Server.StopsInTheMiddle or Server.DripsItsAnswer or Server.ReadsSlowly)
            await SayAsync("HTTP/1.1 200 OK\r\nContent-Length: 12\r\n\r\n");
        if (behaviour == Server.ReadsSlowly)
            await SayAsync("all received");
        for (var letter = 0; letter < (behaviour == Server.DripsItsAnswer ? 12 : 0); letter++)
        {
            await Task.Delay(BetweenPieces, cancel);
            await SayAsync("a");
        }
        // Keeps the connection open, since closing it would end the silence that the client has to
        // notice.
        await Task.Delay(Timeout.Infinite, cancel);

        async Task SayAsync(string text) => await stream.WriteAsync(Encoding.ASCII.GetBytes(text), cancel);
    }

    private static async Task ReadAsync(NetworkStream stream, int upload, int pieces, CancellationToken cancel)
    {
        // The 1000 extra bytes let 12 full reads get past the upload; 12 twelfths, rounded down,
        // would fall short of it.
        var buffer = new byte[upload / pieces + 1000];
        var all = 0;
        // Headers count too, so the loop ends at least one byte past the upload size. Without an
        // upload, the first byte of the request is enough.
        while (all <= upload)
        {
            all += await stream.ReadAtLeastAsync(buffer, Math.Min(buffer.Length, upload - all + 1), throwOnEndOfStream: false, cancel);
            await Task.Delay(pieces > 1 ? BetweenPieces : TimeSpan.Zero, cancel);
        }
    }
}
