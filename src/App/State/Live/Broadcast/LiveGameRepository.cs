using System.Globalization;
using System.Net.Http;

namespace Tesmira.Features;

/// <summary>Uploads the photos of players that a live game shows.</summary>
public sealed class LiveGameRepository(AppGatewayServer server)
{
    /// <summary>The upload URLs for each kind of photo of each user.</summary>
    public async Task<APIResponse<LiveGameImageUploadUser[]>> FetchLiveGameImageUploadUrlAsync(
        IReadOnlyList<string> pumloIds,
        IReadOnlyList<int> imageTypes,
        CancellationToken cancellationToken
    )
    {
        var uri = server.MakeAppGatewayRequestUri("api/v1/avatar/image/upload_url/gets");
        var response = await server.RequestServerWithTypeAsync<object, Reply>(new { pumloIds, imageTypes }, uri, cancellationToken);
        return response.Select(static reply => reply?.Payload?.UserUploadUrls ?? []);
    }

    /// <returns>Whether the server has accepted the photo.</returns>
    public async Task<APIResponse<bool>> UploadLiveGameImageAsync(
        string url,
        string filename,
        byte[] bytes,
        int type,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    )
    {
        using var form = new MultipartFormDataContent
        {
            { new ByteArrayContent(bytes), "file", filename },
            { new StringContent(type.ToString(CultureInfo.InvariantCulture)), "imageType" },
        };
        return (await server.RequestServerWithFormAsync<Reply>(form, url, progress, cancellationToken)).Select(static reply => reply?.Ok == true);
    }

    private sealed record Reply(bool Ok, Addresses? Payload);

    private sealed record Addresses(LiveGameImageUploadUser[]? UserUploadUrls);
}

public sealed record LiveGameImageUploadUser(string PumloId, IReadOnlyList<LiveGameImageUploadUrl> UploadUrls);

/// <param name="RequireUpdate">False while the photo that the server has is still good.</param>
public sealed record LiveGameImageUploadUrl(int ImageType, string Url, bool RequireUpdate);
