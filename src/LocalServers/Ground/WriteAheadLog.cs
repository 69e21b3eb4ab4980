using System.Buffers.Binary;

namespace Tesmira.LocalServers;

/// <summary>
/// Finds damage in the log that SQLite keeps beside a database. SQLite itself takes the first invalid frame for the end of the log, and silently
/// ignores everything after it. That is right only for a last transaction that a crash has cut off.
/// </summary>
internal static class WriteAheadLog
{
    private const int HeaderSize = 32;
    private const int FrameHeaderSize = 24;
    private const int IndexHeaderSize = 136;

    /// <summary>
    /// Whether the log has lost frames that are not in the database yet. SQLite's index of the log counts them. It is written after the
    /// log and outlives a killed process, and the log never shrinks while it is in use.
    /// </summary>
    /// <param name="index">The file "-shm", in this machine's byte order.</param>
    public static bool IsCutOff(string file, string index)
    {
        if (!File.Exists(index) || File.ReadAllBytes(index) is not { Length: >= IndexHeaderSize } header)
            return false;
        // The header is stored twice. The copies differ if a writer was killed between them.
        if (!header.AsSpan(0, 48).SequenceEqual(header.AsSpan(48, 48)))
            return false;
        var pageSize = BitConverter.ToUInt16(header, 14) is var size and not 1 ? size : 1 << 16;
        var frames = BitConverter.ToUInt32(header, 16);
        var framesInDatabase = BitConverter.ToUInt32(header, 96);
        var length = File.Exists(file) ? new FileInfo(file).Length : 0;
        return frames > framesInDatabase && length < HeaderSize + frames * (long)(FrameHeaderSize + pageSize);
    }

    /// <summary>Whether committed transactions follow an invalid frame.</summary>
    public static bool IsDamaged(string file)
    {
        if (!File.Exists(file) || File.ReadAllBytes(file) is not { Length: > HeaderSize } log)
            return false;
        var header = log.AsSpan(0, HeaderSize);
        var isBigEndian = (header[3] & 1) == 1;
        var salts = header[16..24];
        var sum = new Checksum(header[24..]);
        if (Checksum.Zero.Add(header[..24], isBigEndian) != sum)
            return true;

        var frameSize = FrameHeaderSize + BinaryPrimitives.ReadInt32BigEndian(header[8..]);
        var isBroken = false;
        var isLaterTransaction = false;
        for (var start = HeaderSize; start + frameSize <= log.Length; start += frameSize)
        {
            var frame = log.AsSpan(start, frameSize);
            var expected = sum.Add(frame[..8], isBigEndian).Add(frame[FrameHeaderSize..], isBigEndian);
            // Each checksum continues the one stored in the previous frame, so frames after the damage can be checked too.
            sum = new Checksum(frame[16..24]);
            if (expected != sum || !frame[8..16].SequenceEqual(salts))
                isBroken = true;
            else if (isBroken && isLaterTransaction)
                return true;
            else if (isBroken)
                // Only the last frame of a transaction tells the database's size.
                isLaterTransaction = BinaryPrimitives.ReadInt32BigEndian(frame[4..]) != 0;
        }
        return false;
    }

    private readonly record struct Checksum(uint First, uint Second)
    {
        public static readonly Checksum Zero;

        public Checksum(ReadOnlySpan<byte> stored)
            : this(BinaryPrimitives.ReadUInt32BigEndian(stored), BinaryPrimitives.ReadUInt32BigEndian(stored[4..])) { }

        public Checksum Add(ReadOnlySpan<byte> bytes, bool isBigEndian)
        {
            var (first, second) = this;
            for (var i = 0; i < bytes.Length; i += 8)
            {
                first += Read(bytes[i..], isBigEndian) + second;
                second += Read(bytes[(i + 4)..], isBigEndian) + first;
            }
            return new Checksum(first, second);
        }

        private static uint Read(ReadOnlySpan<byte> word, bool isBigEndian) =>
            isBigEndian ? BinaryPrimitives.ReadUInt32BigEndian(word) : BinaryPrimitives.ReadUInt32LittleEndian(word);
    }
}
