namespace Engine;

/// <summary>Frames that one worker draws, of which the main thread shows the newest. Rows start at the bottom.</summary>
internal sealed class StreamedTexture : IDisposable
{
    private readonly Lock _swap = new();
    private Buffer _back = new([], 0, 0);
    private Buffer _front = new([], 0, 0);
    private ImageTexture? _texture;
    private volatile bool _isWaiting;

    /// <summary>Whether nobody has read the newest frame yet.</summary>
    public bool IsWaiting => _isWaiting;

    /// <summary>Null before the first frame. Reading it brings it up to date.</summary>
    public ImageTexture? Texture
    {
        get
        {
            if (!_isWaiting)
                return _texture;
            lock (_swap)
            {
                if (_texture != null && (_texture.Width, _texture.Height) != (_front.Width, _front.Height))
                    _texture.DestroyNow();
                if (_texture == null)
                    _texture = new ImageTexture(_front.Width, _front.Height);
                _front.Pixels.CopyTo(_texture.Pixels);
                _isWaiting = false;
            }
            _texture.Apply();
            return _texture;
        }
    }

    /// <summary>The pixels of the next frame, for the worker to fill before <see cref="Publish"/>.</summary>
    public Span<byte> Begin(int width, int height)
    {
        if ((_back.Width, _back.Height) != (width, height))
            _back = new(new byte[width * height * PixelRows.PixelBytes], width, height);
        return _back.Pixels;
    }

    public void Publish()
    {
        lock (_swap)
        {
            (_front, _back) = (_back, _front);
            _isWaiting = true;
        }
    }

    public void Dispose()
    {
        if (_texture != null)
            _texture.Destroy();
    }

    private readonly record struct Buffer(byte[] Pixels, int Width, int Height);
}
