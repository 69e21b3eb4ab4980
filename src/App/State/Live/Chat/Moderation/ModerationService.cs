namespace Tesmira.Features;

/// <summary>Masks forbidden words in texts that the broadcaster is about to publish.</summary>
public sealed class ModerationService(ModerationRepository repository, ErrorHandler errorHandler)
{
    private bool _isLoading;
    private NGWordModerator? _moderator;

    /// <summary>Fetches the list in the background, once; without a network it keeps retrying.</summary>
    public void Load()
    {
        if (!_isLoading && _moderator is null)
            LoadAsync().Forget();
    }

    /// <summary>The masked text, or the unchanged text while the list has not loaded.</summary>
    public string ReplaceNGWordImmediate(string text) => _moderator?.ReplaceImmediate(text) ?? text;

    /// <summary>Waits for the list if necessary, and returns the masked text.</summary>
    public async Task<string> ReplaceNGWordAsync(string text, CancellationToken cancellationToken)
    {
        if (string.IsNullOrWhiteSpace(text))
            return text;
        Load();
        await App.Frame.Until(() => !_isLoading, cancellationToken);
        return _moderator is { } moderator ? await Task.Run(() => moderator.ReplaceImmediate(text), cancellationToken) : text;
    }

    private async Task LoadAsync()
    {
        _isLoading = true;
        try
        {
            var response = await NetworkUtil.SilentRetryAsync(repository.FetchNgWordsAsync, errorHandler, CancellationToken.None);
            if (response.Result is { } list)
                _moderator = new NGWordModerator(list.NgWords);
        }
        finally
        {
            _isLoading = false;
        }
    }
}
