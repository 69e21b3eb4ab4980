namespace Engine;

/// <summary>A buffer for one picture of a camera after the other: RGBA rows from the top.</summary>
public sealed class CameraFrame
{
    public byte[] Pixels { get; private set; } = [];
    public int Width { get; private set; }
    public int Height { get; private set; }

    /// <summary>Which picture of its feed it holds; 0 for none.</summary>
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

/// <summary>An open camera. It lives on its feed's thread, and throws an <see cref="IOException"/> when it cannot go on.</summary>
internal interface ICameraSource : IDisposable
{
    /// <summary>Waits a short while for the next picture.</summary>
    bool TryRead(CameraFrame picture);
}
