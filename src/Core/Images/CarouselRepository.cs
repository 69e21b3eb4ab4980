namespace Tesmira.Core;

/// <summary>Lists of pictures that are shown in turn.</summary>
public sealed class CarouselRepository(IHttpClient httpClient)
{
    /// <summary>The names of the pictures; none when the file lists none.</summary>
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
