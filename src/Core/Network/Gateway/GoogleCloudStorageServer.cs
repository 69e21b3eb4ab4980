namespace Tesmira.Core;

/// <summary>Uploads to addresses that the gateway has signed. Nothing of the session goes with them.</summary>
public sealed class GoogleCloudStorageServer(IHttpClient httpClient)
{
    public Task<APIResponse> PutAsync(
        Uri uri,
        byte[] bodyData,
        IReadOnlyDictionary<string, string> headers,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    ) => httpClient.PutAsync(uri.AbsoluteUri, headers, bodyData, progress, cancellationToken);
}
