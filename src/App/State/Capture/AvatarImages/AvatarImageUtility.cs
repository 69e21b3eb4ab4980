using System.Security.Cryptography;
using System.Text;

namespace Tesmira.Features;

/// <summary>Decides whether a failed call is retried.</summary>
public delegate Task<bool> RetryDecision(PumloError error, CancellationToken cancellationToken);

public static class AvatarImageUtility
{
    public const int NonceBytesLength = 4;

    private const int Quality = 80;

    /// <summary>Null when the encoder fails.</summary>
    public static byte[]? EncodeTexture(ImageTexture texture, int webPQuality) =>
        WebPFile.Encode(texture.Pixels, texture.Width, texture.Height, webPQuality);

    public static Task<byte[]> EncodeTextureAsync(ImageTexture texture, CancellationToken cancellationToken) =>
        texture.EncodeToWebPAsync(Quality, cancellationToken);

    /// <param name="length">In bytes, each written as two hexadecimal digits.</param>
    public static string GetNonce(int length) => RandomNumberGenerator.GetHexString(2 * length, lowercase: true);
}

/// <summary>An encoded image that is uploaded to a signed URL.</summary>
/// <param name="id">Its key in the progress table.</param>
public sealed class AvatarImageUploadObject(int id, string url, byte[]? textureBytes) : IDisposable
{
    public int Id => id;
    public string Url => url;
    public byte[]? TextureBytes { get; private set; } = textureBytes;
    public PumloError Error { get; set; }

    /// <summary>The server uses this hash to check that an upload comes from the app.</summary>
    public static string ComputeHash(byte[]? image, string nonce, string salt) =>
        image is null or [] ? "" : Convert.ToHexStringLower(MD5.HashData([.. image, .. Encoding.UTF8.GetBytes(nonce + salt)]));

    public void Dispose() => TextureBytes = null;
}
