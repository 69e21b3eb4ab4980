namespace Tesmira.Core;

/// <summary>Textures as WebP files. The rows keep their order, so a texture has to be upside down to come out upright.</summary>
public static class CustomTexture2DExt
{
    /// <summary>Encodes on a worker; the texture may be destroyed as soon as the call returns.</summary>
    public static async Task<byte[]> EncodeToWebPAsync(this ImageTexture texture, int webPQuality, CancellationToken cancellationToken)
    {
        var pixels = texture.Pixels.ToArray();
        var width = texture.Width;
        var height = texture.Height;
        return await Task.Run(() => EncodeToWebP(pixels, width, height, webPQuality), cancellationToken).WaitAsync(cancellationToken);
    }

    /// <param name="quality">Up to 100; -1 and less is lossless.</param>
    public static byte[] EncodeToWebP(ReadOnlySpan<byte> pixels, int width, int height, float quality) =>
        WebPFile.Encode(pixels, width, height, quality) ?? throw new InvalidDataException("WebP encode failed!");
}
