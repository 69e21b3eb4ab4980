namespace Engine;

/// <summary>A buffer that a camera's frames are read into, one after another: RGBA rows from the top.</summary>
public sealed class CameraFrame
{
    public byte[] Pixels { get; private set; } = [];
    public int Width { get; private set; }
    public int Height { get; private set; }

    /// <summary>Identifies the frame in the buffer: newer ones have higher numbers; 0 for none.</summary>
    internal long Number { get; set; }

    internal Span<byte> Resize(int width, int height)
    {
        if (Pixels.Length != width * height * PixelRows.PixelBytes)
            Pixels = new byte[width * height * PixelRows.PixelBytes];
        Width = width;
        Height = height;
        return Pixels;
    }
}

/// <summary>An open camera. It is used on its feed's thread, and throws an <see cref="IOException"/> when it cannot continue.</summary>
internal interface ICameraSource : IDisposable
{
    /// <summary>Waits a short while for the next frame; returns false if none has arrived.</summary>
    bool TryRead(CameraFrame buffer);
}
