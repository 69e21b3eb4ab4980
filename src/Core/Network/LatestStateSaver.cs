namespace Tesmira.Core;

/// <summary>
/// Saves a state that keeps changing, such as a room or a look: one call at a time, always with the newest state. After a failure the user
/// sees a notice, and the state is sent again.
/// </summary>
public sealed class LatestStateSaver<T>(Func<T, CancellationToken, Task<APIResponse>> save, IErrorHandler errorHandler)
{
    private const float RetrySeconds = 1;

    private Task<APIResponse> _saving = Task.FromResult(APIResponse.Success);
    private T _newest = default!;
    private bool _hasNewer;
    private bool _isSilent;

    /// <summary>Whether the servers do not have the newest state yet.</summary>
    public bool IsPending { get; private set; }

    /// <summary>
    /// Completes when the servers have this state or a newer one, or with the final failure: a refusal, or no network until
    /// the view closed. Closing a window doesn't cancel a save.
    /// </summary>
    public Task<APIResponse> SaveAsync(T state)
    {
        _isSilent = false;
        return StartAsync(state);
    }

    /// <summary>The same for a save that the user has not asked for: only the log tells of its failures, unless the user asks meanwhile.</summary>
    public Task<APIResponse> SaveSilentlyAsync(T state)
    {
        _isSilent |= _saving.IsCompleted;
        return StartAsync(state);
    }

    private Task<APIResponse> StartAsync(T state)
    {
        _newest = state;
        _hasNewer = true;
        IsPending = true;
        if (_saving.IsCompleted)
            _saving = SaveNewestAsync();
        return _saving;
    }

    private async Task<APIResponse> SaveNewestAsync()
    {
        using var saving = App.UnsavedWork.HoldSaving();
        APIResponse response;
        do response = await NetworkUtil.RetryAsync(SendAsync, errorHandler, CancellationToken.None);
        while (_hasNewer);
        IsPending = !response.Ok;
        return response;
    }

    private async Task<APIResponse> SendAsync(CancellationToken cancellationToken)
    {
        var response = await TryTwiceAsync(cancellationToken);
        return response.Ok || !_isSilent ? response : APIResponse.FromError(response.Error with { ShowType = ShowType.LogOnly });
    }

    /// <summary>Retries once if the server has failed, since it often works again a moment later. A refusal isn't retried.</summary>
    private async Task<APIResponse> TryTwiceAsync(CancellationToken cancellationToken)
    {
        _hasNewer = false;
        var response = await save(_newest, cancellationToken);
        if (response.Ok || response.Error.HttpStatusCode < 500)
            return response;
        await App.Frame.Delay(RetrySeconds, cancellationToken);
        _hasNewer = false;
        return await save(_newest, cancellationToken);
    }
}
