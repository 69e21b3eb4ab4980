using System.Runtime.CompilerServices;
using System.Threading.Channels;

namespace Tesmira.LocalServers;

/// <summary>The video that some software sends for a live, on its way to all who watch: an FLV stream that begins with the last key frame.</summary>
internal sealed class LiveVideo
{
    /// <summary>About half a minute. Who reads more slowly is hung up on, and comes back to the present.</summary>
    private const int MostWaiting = 2000;

    private const int TagHeaderBytes = 11;

    private readonly Lock _lock = new();
    private readonly HashSet<ChannelWriter<byte[]>> _watchers = [];

    /// <summary>What decoders must know first, of sound and of picture.</summary>
    private readonly SortedDictionary<RtmpKind, byte[]> _settings = [];

    private readonly List<byte[]> _sinceKeyFrame = [];
    private bool _isOver;

    /// <summary>There is something to see.</summary>
    public bool HasBegun
    {
        get
        {
            lock (_lock)
                return _sinceKeyFrame.Count > 0;
        }
    }

    /// <returns>False when the video is over.</returns>
    public bool Take(RtmpMessage message)
    {
        var tag = ToTag(message);
        lock (_lock)
        {
            if (_isOver)
                return false;
            if (message.IsSetting)
                _settings[message.Kind] = tag;
            else
                Keep(tag, message.IsKeyFrame);
            foreach (var watcher in _watchers)
                if (!watcher.TryWrite(tag))
                    watcher.TryComplete();
            return true;
        }
    }

    public void End()
    {
        lock (_lock)
        {
            _isOver = true;
            foreach (var watcher in _watchers)
                watcher.TryComplete();
        }
    }

    /// <summary>Ends with the video.</summary>
    public async IAsyncEnumerable<byte[]> WatchAsync([EnumeratorCancellation] CancellationToken cancel)
    {
        var coming = Channel.CreateBounded<byte[]>(MostWaiting);
        byte[][] beginning;
        lock (_lock)
        {
            beginning = [Header(), .. _settings.Values, .. _sinceKeyFrame];
            _watchers.Add(coming.Writer);
            if (_isOver)
                coming.Writer.Complete();
        }
        try
        {
            foreach (var tag in beginning)
                yield return tag;
            await foreach (var tag in coming.Reader.ReadAllAsync(cancel))
                yield return tag;
        }
        finally
        {
            lock (_lock)
                _watchers.Remove(coming.Writer);
        }
    }

    /// <summary>Without any key frame for long, who comes waits for the next.</summary>
    private void Keep(byte[] tag, bool isKeyFrame)
    {
        if (isKeyFrame || _sinceKeyFrame.Count == MostWaiting)
            _sinceKeyFrame.Clear();
        if (isKeyFrame || _sinceKeyFrame.Count > 0)
            _sinceKeyFrame.Add(tag);
    }

    /// <summary>Players wait until they have everything that it promises, so it promises sound only where there is some.</summary>
    private byte[] Header()
    {
        // One bit for pictures, and one for sound.
        var has = (byte)((_settings.ContainsKey(RtmpKind.Audio) ? 4 : 0) | 1);
        // Version, contents, the length of this header, and 0 for the tag before the first, which there is not.
        return [.. "FLV"u8, 1, has, 0, 0, 0, 9, 0, 0, 0, 0];
    }

    private static byte[] ToTag(RtmpMessage message)
    {
        var length = RtmpConnection.BigEndian(message.Body.Length);
        var time = RtmpConnection.BigEndian((int)message.Time);
        var whole = RtmpConnection.BigEndian(message.Body.Length + TagHeaderBytes);
        // The highest byte of the time stands behind the other three.
        return [(byte)message.Kind, .. length[1..], .. time[1..], time[0], 0, 0, 0, .. message.Body, .. whole];
    }
}
