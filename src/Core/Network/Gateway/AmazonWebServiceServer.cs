using System.Net.Http;

namespace Tesmira.Core;

/// <summary>Uploads a file to a storage that has handed out a policy for it. Nothing of the session goes with it.</summary>
public sealed class AmazonWebServiceServer(IHttpClient httpClient)
{
    /// <param name="form">The fields of the policy. They go first, as the storage demands.</param>
    public async Task<APIResponse> RequestServer(string uri, IReadOnlyDictionary<string, string> form, string fileName, byte[] file, string fileContentType, CancellationToken cancellationToken)
    {
        var body = new MultipartFormDataContent();
        foreach (var (name, value) in form)
            body.Add(new StringContent(value), name);
        var content = new ByteArrayContent(file);
        content.Headers.TryAddWithoutValidation("Content-Type", fileContentType);
        body.Add(content, "file", fileName);
        return await httpClient.RequestAsync(new HttpCall(HttpMethod.Post, uri, null, body), static _ => true, null, cancellationToken);
    }
}
