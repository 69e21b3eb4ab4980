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

/// <summary>Words of one kind, taken literally.</summary>
public sealed class NgWord
{
    /// <summary>1 for words that are bad only where they stand alone; all others are bad inside longer words too.</summary>
    public int Level { get; set; }
    public string[] Words { get; set; } = [];
}
