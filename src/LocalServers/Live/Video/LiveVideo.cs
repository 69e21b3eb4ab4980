using System.Runtime.CompilerServices;
using System.Threading.Channels;

namespace Tesmira.LocalServers;

/// <summary>The video that streaming software sends for a live, relayed to all viewers: an FLV stream that begins with the last key frame.</summary>
/// <param name="disconnect">Ends the connection that sends it.</param>
internal sealed class LiveVideo(Action? disconnect = null)
{
    /// <summary>In bytes, about half a minute. A viewer who falls further behind is disconnected, and catches up by reconnecting.</summary>
    private const int MaxQueuedBytes = 32 << 20;

    private const int TagHeaderBytes = 11;

    private readonly Lock _lock = new();
    private readonly HashSet<Watcher> _watchers = [];

    /// <summary>The decoder settings for audio and video, which players need first.</summary>
    private readonly SortedDictionary<RtmpKind, byte[]> _settings = [];

    private readonly List<byte[]> _sinceKeyFrame = [];
    private int _bytesSinceKeyFrame;
    private bool _isOver;

    /// <summary>Whether there is something to see yet.</summary>
    public bool HasBegun
    {
        get
        {
            lock (_lock)
                return _sinceKeyFrame.Count > 0;
        }
    }

    /// <returns>False when the video is over.</returns>
    public bool TryAdd(RtmpMessage message)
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
                watcher.Send(tag);
            return true;
        }
    }

    public void End()
    {
        lock (_lock)
        {
            if (_isOver)
                return;
            _isOver = true;
            foreach (var watcher in _watchers)
                watcher.HangUp();
            disconnect?.Invoke();
        }
    }

    /// <summary>The stream for one viewer. Ends with the video.</summary>
    public async IAsyncEnumerable<byte[]> WatchAsync([EnumeratorCancellation] CancellationToken cancel)
    {
        var watcher = new Watcher();
        byte[][] beginning;
        lock (_lock)
        {
            beginning = [Header(), .. _settings.Values, .. _sinceKeyFrame];
            _watchers.Add(watcher);
            if (_isOver)
                watcher.HangUp();
        }
        try
        {
            foreach (var tag in beginning)
                yield return tag;
            await foreach (var tag in watcher.ReadAsync(cancel))
                yield return tag;
        }
        finally
        {
            lock (_lock)
                _watchers.Remove(watcher);
        }
    }

    /// <summary>Keeps the frames since the last key frame for new viewers. If none comes for long, new viewers wait for the next.</summary>
    private void Keep(byte[] tag, bool isKeyFrame)
    {
        if (isKeyFrame || _bytesSinceKeyFrame > MaxQueuedBytes)
        {
            _sinceKeyFrame.Clear();
            _bytesSinceKeyFrame = 0;
        }
        if (!isKeyFrame && _sinceKeyFrame.Count == 0)
            return;
        _sinceKeyFrame.Add(tag);
        _bytesSinceKeyFrame += tag.Length;
    }

    /// <summary>The FLV header. Players wait for everything that it announces, so it announces sound only if there is some.</summary>
    private byte[] Header()
    {
        // One bit for video, and one for audio.
        var contents = (byte)((_settings.ContainsKey(RtmpKind.Audio) ? 4 : 0) | 1);
        // Version, contents, the length of this header, and 0 for the length of the previous tag, since there is none.
        return [.. "FLV"u8, 1, contents, 0, 0, 0, 9, 0, 0, 0, 0];
    }

    private static byte[] ToTag(RtmpMessage message)
    {
        var length = RtmpConnection.BigEndian(message.Body.Length);
        var time = RtmpConnection.BigEndian((int)message.Time);
        var tagLength = RtmpConnection.BigEndian(message.Body.Length + TagHeaderBytes);
        // The highest byte of the time comes after the other three.
        return [(byte)message.Kind, .. length[1..], .. time[1..], time[0], 0, 0, 0, .. message.Body, .. tagLength];
    }

    /// <summary>A viewer, and the tags that they have not read yet.</summary>
    private sealed class Watcher
    {
        private readonly Channel<byte[]> _queue = Channel.CreateUnbounded<byte[]>();
        private int _queuedBytes;

        public void Send(byte[] tag)
        {
            if (_queue.Writer.TryWrite(tag) && Interlocked.Add(ref _queuedBytes, tag.Length) > MaxQueuedBytes)
                HangUp();
        }

        public void HangUp() => _queue.Writer.TryComplete();

        public async IAsyncEnumerable<byte[]> ReadAsync([EnumeratorCancellation] CancellationToken cancel)
        {
            await foreach (var tag in _queue.Reader.ReadAllAsync(cancel))
            {
                Interlocked.Add(ref _queuedBytes, -tag.Length);
                yield return tag;
            }
        }
    }
}
