using System.Diagnostics;

namespace Engine;

/// <summary>
/// Reads a camera on a thread of its own, and keeps only its newest frame. A camera that is busy or unplugged is tried again
/// until the feed is disposed.
/// </summary>
public sealed class CameraFeed : IDisposable
{
    private static readonly TimeSpan RetryDelay = TimeSpan.FromSeconds(2);
    private readonly Lock _swap = new();
    private readonly ManualResetEventSlim _disposed = new();
    private readonly Thread _thread;
    private CameraFrame _newest = new();
    private ImageTexture? _texture;
    private long _numberInTexture;

    /// <param name="closing">Feeds that may still hold the camera.</param>
    internal CameraFeed(Func<ICameraSource> open, List<CameraFeed> closing, Action<string> fail)
    {
        _thread = new Thread(() =>
        {
            closing.ForEach(feed => feed.WaitUntilClosed());
            Read(open, fail);
        })
        {
            Name = "Camera",
            IsBackground = true,
        };
        _thread.Start();
    }

    /// <summary>Zero until the first frame has come.</summary>
    public (int Width, int Height) Size
    {
        get
        {
            lock (_swap)
                return (_newest.Width, _newest.Height);
        }
    }

    /// <summary>The newest frame as a texture; null until one has come. Only the main thread may read it, since that brings it up to date.</summary>
    public Texture? Texture
    {
        get
        {
            lock (_swap)
                if (_numberInTexture != _newest.Number && !IsDisposed)
                    UpdateTexture();
            return _texture;
        }
    }

    internal bool IsDisposed => _disposed.IsSet;

    internal bool IsClosed => !_thread.IsAlive;

    /// <summary>From any thread. False when the buffer has the newest frame already, or none has come.</summary>
    public bool TryCopyNewest(CameraFrame frame)
    {
        lock (_swap)
        {
            if (_newest.Number <= frame.Number)
                return false;
            _newest.Pixels.CopyTo(frame.Resize(_newest.Width, _newest.Height));
            frame.Number = _newest.Number;
            return true;
        }
    }

    /// <summary>Returns at once; the camera closes a moment later.</summary>
    public void Dispose()
    {
        _disposed.Set();
        if (_texture != null)
            _texture.Destroy();
    }

    internal void WaitUntilClosed() => _thread.Join();

    private void Read(Func<ICameraSource> open, Action<string> fail)
    {
        var next = new CameraFrame();
        var hasFailed = false;
        while (!IsDisposed)
            try
            {
                using var source = open();
                while (!IsDisposed)
                    if (source.TryRead(next))
                    {
                        // A timestamp and not a counter, so that numbers still rise when a caller's buffer goes from one feed to the next.
                        next.Number = Stopwatch.GetTimestamp();
                        hasFailed = false;
                        lock (_swap)
                            (_newest, next) = (next, _newest);
                    }
            }
            catch (IOException error)
            {
                if (!hasFailed)
                    fail(error.Message);
                hasFailed = true;
                _disposed.Wait(RetryDelay);
            }
    }

    private void UpdateTexture()
    {
        if (_texture != null && (_texture.Width, _texture.Height) != (_newest.Width, _newest.Height))
            _texture.DestroyNow();
        if (_texture == null)
            _texture = new ImageTexture(_newest.Width, _newest.Height);
        _newest.Pixels.CopyTo(_texture.Pixels);
        PixelRows.FlipVertically(_texture.Pixels, _texture.Width);
        _texture.Apply();
        _numberInTexture = _newest.Number;
    }
}
