using System.Buffers;
using System.Net.Sockets;
using System.Text.Json;
using System.Text.Json.Serialization;
using System.Threading.Channels;

namespace Tesmira.LocalServers;

/// <summary>One socket of the game server. Frames are JSON, each ended by a NUL. Whatever it receives can harm only this connection.</summary>
internal sealed class PlayerConnection(Socket socket, MatchRooms rooms, Matchmaker matchmaker, Maintenances maintenances, FaultInjection faults)
    : IPlayerLink
{
    private const int MaxFrameBytes = 8192;
    private const int MaxQueuedMessages = 2048;

    /// <summary>Many times what a player sends. A connection that sends more is throttled, so that the others aren't flooded.</summary>
    private const int MaxFramesPerSecond = 200;
    private static readonly TimeSpan HandshakeTimeout = TimeSpan.FromSeconds(20);

    /// <summary>
    /// Programs send a heartbeat every two seconds, but a slow machine may need many for a single frame. Those that were killed are noticed at once.
    /// </summary>
    private static readonly TimeSpan IdleTimeout = TimeSpan.FromMinutes(1);

    /// <summary>A unit that waits in its room sends nothing, and gives up after 200 seconds.</summary>
    private static readonly TimeSpan MatchmakingTimeout = TimeSpan.FromMinutes(5);
    private static readonly GameMessage Heartbeat = new("heart_beat", "");

    private readonly Channel<GameMessage> _outbox = Channel.CreateBounded<GameMessage>(MaxQueuedMessages);
    private readonly CancellationTokenSource _end = new();
    private (MatchRoom Room, Seat Seat)? _player;

    /// <summary>The host who is looking for a battle over this connection.</summary>
    private Ticket? _matchmakingTicket;
    private (long Start, int Frames) _rateWindow;

    /// <summary>Closes the connection of a player who doesn't read what they are sent.</summary>
    public void Send(GameMessage message)
    {
        if (!_outbox.Writer.TryWrite(message))
            Close();
    }

    /// <summary>The match calls this inside its lock, so the connection is closed on another thread.</summary>
    public void Close() => _ = _end.CancelAsync();

    public async Task ServeAsync(CancellationToken stopping)
    {
        using var stop = stopping.Register(Close);
        using var stream = new NetworkStream(socket, ownsSocket: true);
        _end.CancelAfter(HandshakeTimeout);
        await Task.WhenAll(RunThenCloseAsync(() => ReadAsync(stream)), RunThenCloseAsync(() => WriteAsync(stream)));
        matchmaker.Leave(this);
        if (!stopping.IsCancellationRequested)
            await RunThenCloseAsync(() => Task.Run(() => Play((match, seat) => match.Leave(seat)), CancellationToken.None));
    }

    private async Task RunThenCloseAsync(Func<Task> work)
    {
        try
        {
            await work();
        }
        catch (Exception error) when (error is OperationCanceledException or IOException or SocketException) { }
        catch (Exception error)
        {
            SocketServer.Report(error);
        }
        Close();
    }

    private async Task ReadAsync(NetworkStream stream)
    {
        var buffer = new byte[MaxFrameBytes];
        var filled = 0;
        while (filled < buffer.Length && await stream.ReadAsync(buffer.AsMemory(filled), _end.Token) is > 0 and var count)
        {
            var rest = buffer.AsMemory(0, filled + count);
            while (rest.Span.IndexOf((byte)0) is >= 0 and var end)
            {
                await ThrottleAsync();
                if (faults.Breaks("game-server"))
                    return;
                if (_player is not null || _matchmakingTicket is not null)
                    Receive(rest.Span[..end]);
                else if (!TryAdmit(rest.Span[..end]))
                    return;
                _end.CancelAfter(_matchmakingTicket is null ? IdleTimeout : MatchmakingTimeout);
                rest = rest[(end + 1)..];
            }
            rest.CopyTo(buffer);
            filled = rest.Length;
        }
    }

    private async Task WriteAsync(NetworkStream stream)
    {
        // The system would otherwise hold small messages back for a moment, and a bite cannot wait.
        socket.NoDelay = true;
        var batch = new ArrayBufferWriter<byte>();
        while (await _outbox.Reader.WaitToReadAsync(_end.Token))
        {
            batch.ResetWrittenCount();
            while (batch.WrittenCount < MaxFrameBytes && _outbox.Reader.TryRead(out var message))
                batch.Write(message.Frame);
            await stream.WriteAsync(batch.WrittenMemory, _end.Token);
        }
    }

    private async ValueTask ThrottleAsync()
    {
        if (Environment.TickCount64 - _rateWindow.Start >= 1000)
            _rateWindow = (Environment.TickCount64, 0);
        _rateWindow.Frames++;
        if (_rateWindow.Frames > MaxFramesPerSecond)
            await Task.Delay((int)Math.Max(0, _rateWindow.Start + 1000 - Environment.TickCount64), _end.Token);
    }

    /// <summary>A refusal sends nothing, because programs take any frame as a successful handshake.</summary>
    private bool TryAdmit(ReadOnlySpan<byte> frame)
    {
        if (Read<Handshake>(frame) is not { } hello || rooms.Admit(hello.AuthToken, hello.UserId) is not { } ticket)
            return false;
        if (rooms.FindByHost(ticket.Host) is not { } room || room.Live != ticket.Live)
        {
            _matchmakingTicket = matchmaker.IsSearching(ticket.User) ? ticket : null;
            if (_matchmakingTicket is not null)
                Send(Heartbeat);
            return _matchmakingTicket is not null;
        }
        return room.Use(match =>
        {
            if (match.IsOver || match.SeatOf(hello.UserId) is not { } seat)
                return false;
            _player = (room, seat);
            Send(Heartbeat);
            match.Join(seat, this);
            return true;
        });
    }

    /// <summary>Ignores messages that can't be read.</summary>
    private void Receive(ReadOnlySpan<byte> frame)
    {
        if (Read<Envelope>(frame) is not { } message)
            return;
        try
        {
            if (message.Key == "heart_beat")
                Send(Heartbeat);
            else if (_matchmakingTicket is not null)
                Seek(_matchmakingTicket, message);
            else
                Play((match, seat) => PlayerMessages.Deliver(match, seat, message.Key, message.Value));
        }
        catch (JsonException) { }
        catch (RefusedException refused)
        {
            SendError(refused.Status, refused.Code, refused.Message);
        }
        catch (Exception error)
        {
            SocketServer.Report(error);
            SendError(StatusCodes.Status500InternalServerError, ErrorCode.Fault, "The server made a mistake.");
        }
    }

    private void SendError(int status, ErrorCode code, string description) =>
        Send(new GameMessage("error", maintenances.Announce(FishingError.Body(status, (uint)code, description))));

    private void Seek(Ticket host, Envelope message)
    {
        if (message.Key == "MatchingRequest" && message.Value.Deserialize<MatchingRequest>(Calls.Format) is { } request)
            matchmaker.Request(this, host.User, request.RoomId, request.UnitId);
        else if (message.Key == "change_battle_time" && host.IsDebug && message.Value.Deserialize<NewTime>(Calls.Format) is { } newTime)
            matchmaker.SetPlayTime(host.User, newTime.BattleTime);
    }

    /// <summary>Does nothing if a newer connection has replaced this one.</summary>
    private void Play(Action<FishingMatch, Seat> move)
    {
        if (_player is var (room, seat))
            room.Use(match =>
            {
                if (seat.Link == this)
                    move(match, seat);
            });
    }

    private static T? Read<T>(ReadOnlySpan<byte> frame)
    {
        try
        {
            return System.Text.Unicode.Utf8.IsValid(frame) ? JsonSerializer.Deserialize<T>(frame, Calls.Format) : default;
        }
        catch (JsonException)
        {
            return default;
        }
    }

    private sealed record Handshake(string AuthToken, string UserId);

    private sealed record MatchingRequest([property: JsonPropertyName("RoomId")] string RoomId, [property: JsonPropertyName("UnitId")] string UnitId);

    private sealed record NewTime(int BattleTime);

    private sealed record Envelope(string Key, JsonElement Value);
}
