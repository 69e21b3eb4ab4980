namespace Tesmira.Features;

/// <summary>Sends an image to an address that the gateway has signed.</summary>
public interface IImageUploadRepository
{
    Task<APIResponse> UploadImageAsync(string url, byte[] image, IProgress<float>? progress, CancellationToken cancellationToken);
}
