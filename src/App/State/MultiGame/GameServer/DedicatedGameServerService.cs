/*
 * Carries JSON messages to and from a game server over one socket at a time. Connect opens the
 * socket, sends the handshake, starts the read loop and waits for the first frame; only then does
 * the write loop start to empty the send queue. Incoming frames and failures go out through two
 * mailboxes. The loops hold their own Connection and compare it with the current one after each
 * wait, so closing a link is enough to silence them.
 */
using System.Buffers;
using System.Net.Sockets;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Threading.Channels;

namespace Tesmira.Features;

/// <summary>
/// A TCP link to a game server. Each frame is JSON in UTF-8, ended by a NUL. No call blocks, and all that the link publishes
/// arrives on the thread that connected. It neither reconnects nor notices silence: its users do.
/// </summary>
/// <param name="clock">Measures the time-outs; null for the system's clock.</param>
public sealed class DedicatedGameServerService(TimeProvider? clock = null)
{
    /// <summary>How many waiting messages leave together in one write.</summary>
    private const int MaxBufferingSendDataCount = 5;
    private const int BufferSize = 4096;
    private static readonly TimeSpan ConnectionTimeout = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan NegotiationTimeout = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan SendTimeout = TimeSpan.FromSeconds(1.5);
    private static readonly TimeSpan DataExchangeTimeout = TimeSpan.FromSeconds(5);

    private readonly TimeProvider _clock = clock ?? TimeProvider.System;
    private readonly Mailbox<JsonObject?> _messages = new();
    private readonly Mailbox<Exception> _errors = new();
    /// <summary>
    /// Null while the link is closed. A loop whose connection differs from this one has been closed
    /// or replaced, and must neither publish nor change the state.
    /// </summary>
    private Connection? _connection;
    private ConnectionState _state;
    private bool _isStatisticsRunning;
    private long _readBytes;
    private long _writtenBytes;

    public enum ConnectionState
    {
        /// <summary>
        /// Also the state while the socket is still opening, so a second Connect at that point is
        /// not refused but replaces the first.
        /// </summary>
        Default,
        Negotiating,
        Connected,
        Error,
        Disconnected,
        Destroyed,
    }

    /// <summary>The frames after the server's first; null for one that holds no JSON object.</summary>
    public Observable<JsonObject?> OnNewData => _messages;

    /// <summary>The failure that ended an established connection.</summary>
    public Observable<Exception> OnReceivedError => _errors;

    public ConnectionState GetState() => _state;

    /// <summary>Completes when the server has answered the handshake.</summary>
    public async Task Connect(string hostname, int port, HandShakeSchema handShakeSchema)
    {
        if (_state is ConnectionState.Negotiating or ConnectionState.Connected or ConnectionState.Destroyed)
        {
            // Built before Close, because the text quotes the state that Close changes. The
            // refused call ends an existing link too.
            var refusal = new InvalidOperationException($"A link that is {_state} cannot connect.");
            Close(ConnectionState.Error);
            throw refusal;
        }
        // Drops what an earlier link left undelivered, and a connection that another call is still
        // opening.
        Close(ConnectionState.Default);
        var connection = new Connection();
        _connection = connection;
        try
        {
            await OpenAsync(connection, hostname, port);
            _state = ConnectionState.Negotiating;
            // Written directly and not through the queue, so that the handshake comes first even
            // if SendData was called while the socket opened.
            await WriteAsync(connection, Frame(handShakeSchema));
            // Must run before the wait below, since this loop is what completes Answered.
            ReadFramesAsync(connection).Forget();
            using var timeout = new CancellationTokenSource(NegotiationTimeout, _clock);
            using var _ = timeout.Token.Register(() => connection.Answered.TrySetResult(false));
            // False after five seconds or when the stream ends early. The second test catches a
            // link that was closed although the answer had arrived.
            if (!await connection.Answered.Task || _connection != connection)
                throw new DedicatedGameServerConnectException();
            _state = ConnectionState.Connected;
            WriteFramesAsync(connection).Forget();
        }
        // A later call may have closed this connection and opened its own, which must live on.
        catch when (_connection == connection)
        {
            Close(ConnectionState.Error);
            throw;
        }
    }

    /// <summary>Queues a message, from any thread. It leaves once the link is connected.</summary>
    public void SendData(object message) => _connection?.SendQueue.Writer.TryWrite(Frame(message));

    public void Disconnect() => Close(ConnectionState.Disconnected);

    /// <summary>Closes the link for good.</summary>
    public void Destroy() => Close(ConnectionState.Destroyed);

    public void StartStatistics()
    {
        _isStatisticsRunning = true;
        _readBytes = 0;
        _writtenBytes = 0;
    }

    public void StopStatistics() => _isStatisticsRunning = false;

    public long GetCurrentReadBytes() => _readBytes;

    public long GetCurrentWrittenBytes() => _writtenBytes;

    private async Task OpenAsync(Connection connection, string hostname, int port)
    {
        using var timeout = new CancellationTokenSource(ConnectionTimeout, _clock);
        try
        {
            await connection.Socket.ConnectAsync(hostname, port, timeout.Token);
            // The link may have been closed or replaced while the socket opened. Throwing here
            // keeps Connect from setting Negotiating for an abandoned connection.
            ObjectDisposedException.ThrowIf(_connection != connection, connection);
        }
        catch (Exception error)
        {
            // A cancelled attempt and a refused one both end up here, and the token tells them
            // apart.
            throw timeout.IsCancellationRequested ? new DedicatedGameServerTimeoutException() : new DedicatedGameServerConnectException(error);
        }
    }

    private async Task ReadFramesAsync(Connection connection)
    {
        var buffer = new byte[BufferSize];
        var frame = new ArrayBufferWriter<byte>();
        long? incompleteSince = null;
        while (await ReadAsync(connection, buffer) is > 0 and var count)
        {
            var rest = buffer.AsMemory(0, count);
            // One read can hold several frames or none. The connection is tested for each, because
            // Post runs the receiver at once, and that may close the link.
            while (_connection == connection && rest.Span.IndexOf((byte)0) is >= 0 and var end)
            {
                // Joins what earlier reads left. If "ab" was kept and "c", NUL, "d" arrive, this
                // frame is "abc" and "d" begins the next.
                frame.Write(rest.Span[..end]);
                // The first frame only answers the handshake.
                if (!connection.Answered.TrySetResult(true) && _connection == connection)
                    _messages.Post(Parse(frame.WrittenSpan));
                frame.ResetWrittenCount();
                incompleteSince = null;
                rest = rest[(end + 1)..];
            }
            // The remainder has to be copied, since the next read overwrites the buffer.
            frame.Write(rest.Span);
            if (frame.WrittenCount == 0)
                continue;
            // Keeps the time of the first unfinished piece, so that a frame trickling in does not
            // renew its own limit. The age is tested when bytes arrive: a frame begun at 0 s and
            // still open at a read at 6 s fails the link.
            incompleteSince ??= _clock.GetTimestamp();
            if (_clock.GetElapsedTime(incompleteSince.Value) > DataExchangeTimeout)
                Fail(connection, new DedicatedGameServerTimeoutException());
        }
        // Lets a waiting Connect fail as soon as the stream ends, and changes nothing once the
        // handshake was answered.
        connection.Answered.TrySetResult(false);
    }

    /// <summary>0 when nothing more will come, for whatever reason.</summary>
    private async ValueTask<int> ReadAsync(Connection connection, byte[] buffer)
    {
        try
        {
            var count = await connection.Socket.ReceiveAsync(buffer.AsMemory());
            _readBytes += _isStatisticsRunning ? count : 0;
            // Bytes for an abandoned connection count as the end, which stops the read loop.
            return _connection == connection ? count : 0;
        }
        catch (Exception error) when (error is SocketException or ObjectDisposedException)
        {
            return 0;
        }
    }

    private async Task WriteFramesAsync(Connection connection)
    {
        var queue = connection.SendQueue.Reader;
        var batch = new ArrayBufferWriter<byte>();
        try
        {
            // Gives false once Dispose has completed the queue and it is empty. If messages
            // remain, writing to the disposed socket throws, and Fail ignores that for a closed
            // connection.
            while (await queue.WaitToReadAsync())
            {
                // Each frame brings its own NUL, so frames can simply be joined: 12 waiting
                // messages leave in writes of 5, 5 and 2.
                batch.ResetWrittenCount();
                for (var i = 0; i < MaxBufferingSendDataCount && queue.TryRead(out var frame); i++)
                    batch.Write(frame);
                await WriteAsync(connection, batch.WrittenMemory);
            }
        }
        catch (Exception error)
        {
            Fail(connection, error as DedicatedGameServerTimeoutException ?? (Exception)new DedicatedGameServerDataExchangeException(error));
        }
    }

    private async Task WriteAsync(Connection connection, ReadOnlyMemory<byte> bytes)
    {
        using var timeout = new CancellationTokenSource(SendTimeout, _clock);
        try
        {
            var count = await connection.Socket.SendAsync(bytes, timeout.Token);
            _writtenBytes += _isStatisticsRunning ? count : 0;
        }
        catch (OperationCanceledException) when (timeout.IsCancellationRequested)
        {
            throw new DedicatedGameServerTimeoutException();
        }
    }

    /// <summary>Closes the connection and reports the failure, unless it was closed already.</summary>
    private void Fail(Connection connection, Exception error)
    {
        if (_connection != connection)
            return;
        // Close empties both mailboxes, so the error must be posted after it or it would be lost.
        Close(ConnectionState.Error);
        _errors.Post(error);
    }

    private void Close(ConnectionState state)
    {
        var connection = _connection;
        // Cleared before Dispose, so that a loop woken by the disposal already finds itself
        // abandoned.
        _connection = null;
        // Destroyed is final: no later Close replaces it, and Connect refuses it.
        if (_state != ConnectionState.Destroyed)
            _state = state;
        _messages.Clear();
        _errors.Clear();
        connection?.Dispose();
    }

    /// <summary>
    /// JSON escapes control characters inside strings, so the only zero byte is the one at the end.
    /// </summary>
    private static byte[] Frame(object message) => [.. JsonSerializer.SerializeToUtf8Bytes(message, GameJson.Format), 0];

    /// <summary>
    /// Broken JSON, an empty frame and valid JSON of another kind, such as [1], all give null, so
    /// one bad frame does not end the read loop.
    /// </summary>
    private static JsonObject? Parse(ReadOnlySpan<byte> frame)
    {
        try
        {
            return JsonNode.Parse(frame) as JsonObject;
        }
        catch (JsonException)
        {
            return null;
        }
    }

    private sealed class Connection : IDisposable
    {
        public Socket Socket { get; } = new(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        /// <summary>
        /// Unbounded, so TryWrite succeeds until Dispose completes the queue; later messages are
        /// dropped.
        /// </summary>
        public Channel<byte[]> SendQueue { get; } = Channel.CreateUnbounded<byte[]>();

        /// <summary>Whether the server's first frame came in time.</summary>
        public TaskCompletionSource<bool> Answered { get; } = new();

        public void Dispose()
        {
            SendQueue.Writer.TryComplete();
            Socket.Dispose();
        }
    }
}
