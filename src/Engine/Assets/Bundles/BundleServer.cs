using System.Net;
using System.Net.Http.Headers;

namespace Engine;

/// <summary>Reads files from a folder or over HTTP, starting at any offset.</summary>
internal sealed class BundleServer : IDisposable
{
    /// <summary>Without a time limit: a large bundle may take long, and the download itself notices when no more data arrives.</summary>
    private readonly HttpClient _http = new() { Timeout = Timeout.InfiniteTimeSpan };

    /// <summary>Opens the file. A server that cannot begin in the middle begins at 0.</summary>
    public async Task<(Stream Content, long From)> OpenAsync(string asset, Uri address, long from, CancellationToken cancel)
    {
        if (address.IsFile)
        {
            var file = File.OpenRead(address.LocalPath);
            file.Position = from;
            return (file, from);
        }

        var request = new HttpRequestMessage(HttpMethod.Get, address);
        if (from > 0)
            request.Headers.Range = new RangeHeaderValue(from, null);
        var response = await _http.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, cancel);
        // The unread body of an error would hold the connection.
        if (!response.IsSuccessStatusCode)
            response.Dispose();
        // The file ends at this offset.
        if (response.StatusCode == HttpStatusCode.RequestedRangeNotSatisfiable)
            return (Stream.Null, from);
        if (!response.IsSuccessStatusCode)
            throw new AssetLoadException(asset, AssetLoadError.DownloadFailed, $"'{address}' answered {(int)response.StatusCode}.")
            {
                InMaintenance = response.StatusCode == HttpStatusCode.ServiceUnavailable,
                IsMissing = response.StatusCode is HttpStatusCode.NotFound or HttpStatusCode.Gone,
                HasServerFailed = response.StatusCode is >= HttpStatusCode.InternalServerError and not HttpStatusCode.ServiceUnavailable,
                Refused = response.StatusCode is HttpStatusCode.Unauthorized or HttpStatusCode.Forbidden,
            };
        var start = response.StatusCode == HttpStatusCode.PartialContent ? response.Content.Headers.ContentRange?.From ?? from : 0;
        return (await response.Content.ReadAsStreamAsync(cancel), start);
    }

    public void Dispose() => _http.Dispose();
}
