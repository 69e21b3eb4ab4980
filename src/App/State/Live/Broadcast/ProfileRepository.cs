using System.Net.Http;
using System.Text.Json;

namespace Tesmira.Features;

/// <summary>Uploads the user's profile picture.</summary>
public sealed class ProfileRepository(AppGatewayServer server)
{
    /// <summary>The URL for the next upload.</summary>
    public async Task<APIResponse<string>> FetchImageUploadUrlAsync(CancellationToken cancellationToken)
    {
        var uri = server.MakeAppGatewayRequestUri("api/v1/streamer/image/upload_url/get");
        var response = await server.RequestServerAsync<ImageUrlResponse>(uri, null, cancellationToken);
        return response.Select(reply => reply.Payload.UploadURL);
    }

    /// <param name="url">From <see cref="FetchImageUploadUrlAsync"/>.</param>
    /// <param name="filename">Its extension tells the format.</param>
    /// <param name="bytes">The picture as a file.</param>
    /// <param name="type">Where the picture was taken.</param>
    /// <param name="cancellationToken">Cancels the upload.</param>
    public async Task<APIResponse> UploadIconImageAsync(
        string url,
        string filename,
        byte[] bytes,
        ShootingLocationType type,
        CancellationToken cancellationToken
    )
    {
        using var saving = App.UnsavedWork.HoldSaving();
        using var form = new MultipartFormDataContent
        {
            { new ByteArrayContent(bytes), "file", filename },
            { new StringContent(JsonSerializer.Serialize(new { ShootingLocationType = (int)type })), "json" },
        };
        return await server.RequestServerWithFormAsync<object>(form, url, null, cancellationToken);
    }

    public enum ShootingLocationType
    {
        Default,
        Room,
    }

    private sealed record ImageUrlResponse(ImageUploadUrl Payload);

    private sealed record ImageUploadUrl(string UploadURL);
}
