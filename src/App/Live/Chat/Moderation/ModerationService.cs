namespace Tesmira.Features;

/// <summary>Masks what the broadcaster is about to publish.</summary>
public sealed class ModerationService(ModerationRepository repository, ErrorHandler errorHandler)
{
    private bool _isLoading;
    private NGWordModerator? _moderator;

    /// <summary>Fetches the list in the background, once; without a network it goes on trying.</summary>
    public void Load()
    {
        if (!_isLoading && _moderator is null)
            LoadAsync().Forget();
    }

    /// <summary>The masked text; as long as the list is not there, the text as it is.</summary>
    public string ReplaceNGWordImmediate(string text) => _moderator?.ReplaceImmediate(text) ?? text;

    private async Task LoadAsync()
    {
        _isLoading = true;
        var response = await NetworkUtil.SilentRetryAsync(repository.FetchNgWordsAsync, errorHandler, CancellationToken.None);
        _isLoading = false;
        if (response.Ok)
            _moderator = new NGWordModerator(response.Result.NgWords);
    }
}
