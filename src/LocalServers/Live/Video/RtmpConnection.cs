using System.Buffers.Binary;

namespace Tesmira.LocalServers;

internal enum RtmpKind : byte
{
    ChunkSize = 1,
    Audio = 8,
    Video = 9,
    Command = 20,
}

/// <param name="Time">In milliseconds.</param>
internal readonly record struct RtmpMessage(RtmpKind Kind, uint Time, byte[] Body)
{
    private const int H264 = 7;
    private const int H264KeyFrame = 0x17;
    private const int Aac = 0xA0;

    public bool IsOtherVideo => Kind == RtmpKind.Video && Body is [var coding, ..] && (coding & 0xF) != H264;
    public bool IsKeyFrame => Kind == RtmpKind.Video && Body is [H264KeyFrame, 1, ..];

    /// <summary>Whether it holds settings for the decoder.</summary>
    public bool IsSetting => Kind == RtmpKind.Video ? Body is [_, 0, ..] : Kind == RtmpKind.Audio && Body is [>= Aac, 0, ..];
}

/// <summary>
/// RTMP cuts messages into chunks, so that a large video frame does not hold up the sound. A chunk's header omits what is the same as in the previous
/// chunk of its channel.
/// </summary>
internal sealed class RtmpConnection(Stream stream)
{
    private const byte Version = 3;
    private const int HandshakeBytes = 1536;
    private const int OurChunkBytes = 4096;
    private const int MaxChannels = 16;

    /// <summary>The value of the time field if the time follows the header, in four bytes.</summary>
    private const uint ExtendedTimestamp = 0xFFFFFF;

    private readonly BufferedStream _input = new(stream, 64 << 10);
    private readonly Dictionary<int, Channel> _channels = [];
    private readonly byte[] _buffer = new byte[16];

    /// <summary>The size of received chunks, until the other side sets another.</summary>
    private int _chunkBytes = 128;

    /// <summary>In bytes, of all messages that are under way. Small until a stream key was accepted.</summary>
    public int MaxMessageBytes { get; set; } = 16 << 10;

    /// <summary>The handshake: both sides send their version and random bytes, and then return the other's bytes.</summary>
    public async Task HandshakeAsync(CancellationToken cancel)
    {
        var theirs = new byte[1 + HandshakeBytes];
        await _input.ReadExactlyAsync(theirs, cancel);
        if (theirs[0] != Version)
            throw new InvalidDataException("This is no RTMP.");
        await stream.WriteAsync((byte[])[Version, .. new byte[HandshakeBytes], .. theirs[1..]], cancel);
        await _input.ReadExactlyAsync(theirs.AsMemory(1), cancel);
        await SendAsync(RtmpKind.ChunkSize, BigEndian(OurChunkBytes), cancel);
    }

    /// <param name="body">Fits into one chunk.</param>
    /// <param name="streamId">0 for the connection itself.</param>
    public Task SendAsync(RtmpKind kind, byte[] body, CancellationToken cancel, byte streamId = 0)
    {
        // Channel 2 is kept for the connection itself. Commands usually take 3.
        var channel = kind == RtmpKind.Command ? (byte)3 : (byte)2;
        byte[] header = [channel, 0, 0, 0, 0, (byte)(body.Length >> 8), (byte)body.Length, (byte)kind, streamId, 0, 0, 0];
        return stream.WriteAsync((byte[])[.. header, .. body], cancel).AsTask();
    }

    /// <summary>The next whole message.</summary>
    public async Task<RtmpMessage> ReadAsync(CancellationToken cancel)
    {
        while (true)
        {
            var channel = await ReadHeaderAsync(cancel);
            var count = Math.Min(_chunkBytes, channel.Body.Length - channel.Filled);
            await _input.ReadExactlyAsync(channel.Body.AsMemory(channel.Filled, count), cancel);
            channel.Filled += count;
            if (channel.Filled < channel.Body.Length)
                continue;
            var message = new RtmpMessage(channel.Kind, channel.Time, channel.Body);
            channel.Filled = 0;
            channel.Body = [];
            if (message.Kind != RtmpKind.ChunkSize)
                return message;
            _chunkBytes = message.Body.Length == sizeof(int) ? BinaryPrimitives.ReadInt32BigEndian(message.Body) : 0;
            if (_chunkBytes <= 0)
                throw new InvalidDataException("Chunks need a size.");
        }
    }

    public static byte[] BigEndian(int number)
    {
        var bytes = new byte[sizeof(int)];
        BinaryPrimitives.WriteInt32BigEndian(bytes, number);
        return bytes;
    }

    private async ValueTask<Channel> ReadHeaderAsync(CancellationToken cancel)
    {
        var first = await ReadNumberAsync(1, cancel);
        // The channel's number has six bits. If it needs more, it follows in one byte, or in two with the lower one first.
        var id = (int)(first & 0x3F) switch
        {
            0 => 64 + (int)await ReadNumberAsync(1, cancel),
            1 => 64 + (int)BinaryPrimitives.ReverseEndianness((ushort)await ReadNumberAsync(2, cancel)),
            var small => small,
        };
        if (!_channels.TryGetValue(id, out var channel))
        {
            if (_channels.Count == MaxChannels)
                throw new InvalidDataException("Too many channels.");
            channel = new();
            _channels[id] = channel;
        }

        // The other two bits tell how much of the header is left out.
        var omitted = (int)first >> 6;
        if (omitted < 3)
            channel.TimeField = await ReadNumberAsync(3, cancel);
        if (omitted < 2)
        {
            channel.Length = (int)await ReadNumberAsync(3, cancel);
            channel.Kind = (RtmpKind)await ReadNumberAsync(1, cancel);
        }
        if (omitted == 0)
            await ReadNumberAsync(4, cancel); // the stream, of which there is only one
        // An extended timestamp is repeated in every chunk of its message.
        var time = channel.TimeField == ExtendedTimestamp ? await ReadNumberAsync(4, cancel) : channel.TimeField;

        if (channel.Filled > 0 && omitted == 3)
            return channel;
        channel.Body = [];
        if (channel.Length + _channels.Values.Sum(static other => (long)other.Body.Length) > MaxMessageBytes)
            throw new InvalidDataException("A message is too large.");
        channel.Time = omitted == 0 ? time : channel.Time + time;
        channel.Filled = 0;
        channel.Body = new byte[channel.Length];
        return channel;
    }

    /// <summary>Reads a big-endian number.</summary>
    private async ValueTask<uint> ReadNumberAsync(int bytes, CancellationToken cancel)
    {
        await _input.ReadExactlyAsync(_buffer.AsMemory(0, bytes), cancel);
        var number = 0u;
        for (var i = 0; i < bytes; i++)
            number = number << 8 | _buffer[i];
        return number;
    }

    private sealed class Channel
    {
        public RtmpKind Kind;
        public uint TimeField;
        public uint Time;
        public int Length;
        public byte[] Body = [];
        public int Filled;
    }
}
