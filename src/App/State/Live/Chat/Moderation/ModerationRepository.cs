namespace Tesmira.Features;

/// <summary>Fetches the list of forbidden words.</summary>
public sealed class ModerationRepository(IHttpClient httpClient, Header header, IConfiguration configuration)
{
    public Task<APIResponse<NgWordCollection>> FetchNgWordsAsync(CancellationToken cancellationToken) =>
        httpClient.GetAsync<NgWordCollection>(
            configuration.StorageOriginServerUrl + "moderation/ngwords.json",
            header.GetHeaders(needAuthHeader: false),
            cancellationToken: cancellationToken
        );
}

public sealed class NgWordCollection
{
    public NgWord[] NgWords { get; set; } = [];
}

/// <summary>Forbidden words of one level, which are matched literally.</summary>
public sealed class NgWord
{
    /// <summary>1 for words that are forbidden only where they stand alone; all others are forbidden inside longer words too.</summary>
    public int Level { get; set; }
    public string[] Words { get; set; } = [];
}
