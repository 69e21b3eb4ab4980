namespace Tesmira.Core;

/// <summary>Uploads to addresses that the gateway has signed. Sends no session headers.</summary>
public sealed class GoogleCloudStorageServer(IHttpClient httpClient)
{
    public Task<APIResponse> PutAsync(
        string url,
        byte[] bodyData,
        IReadOnlyDictionary<string, string> headers,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    ) => httpClient.PutAsync(url, headers, bodyData, progress, cancellationToken);
}
