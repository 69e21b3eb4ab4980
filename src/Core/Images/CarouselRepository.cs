namespace Tesmira.Core;

/// <summary>Lists of images that are shown in turn.</summary>
public sealed class CarouselRepository(IHttpClient httpClient)
{
    /// <summary>The file names of the images; empty when the list has none.</summary>
    public async Task<APIResponse<IReadOnlyList<string>>> GetCarouselImageUrlListAsync(string url, CancellationToken cancellationToken)
    {
        var response = await httpClient.GetAsync<JsonData>(url, cancellationToken: cancellationToken);
        return response.Select<IReadOnlyList<string>>(data => data?.Images ?? []);
    }

    private sealed class JsonData
    {
        public string[]? Images { get; set; }
    }
}
