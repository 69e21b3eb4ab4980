using System.Net.Http;
using System.Net.Http.Headers;

namespace Tesmira.Core;

/// <summary>Posts a file to a storage server, after the form fields of its upload policy. Sends no session headers.</summary>
public sealed class AmazonWebServiceServer(IHttpClient httpClient)
{
    /// <returns>The storage server's response as text.</returns>
    public async Task<APIResponse<string>> RequestServerAsync(
        string uri,
        IEnumerable<KeyValuePair<string, string>> form,
        string fileName,
        byte[] file,
        string fileContentType,
        CancellationToken cancellationToken
    )
    {
        using var body = new MultipartFormDataContent();
        foreach (var (name, value) in form)
            body.Add(new StringContent(value) { Headers = { ContentType = null } }, name);
        MediaTypeHeaderValue.TryParse(fileContentType, out var type);
        body.Add(new ByteArrayContent(file) { Headers = { ContentType = type } }, "file", fileName);
        return await httpClient.RequestAsync(
            new HttpRequest(HttpMethod.Post, uri, Body: body),
            static response => response.Text,
            null,
            cancellationToken
        );
    }
}
