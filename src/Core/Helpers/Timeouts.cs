namespace Tesmira.Core;

/// <summary>Timeouts for work that should be short. Calls to servers have a timeout of their own: see <see cref="IdleTimeout"/>.</summary>
public static class Timeouts
{
    /// <inheritdoc cref="WaitAsync{T}"/>
    public static Task WaitAsync(Func<CancellationToken, Task> work, float seconds, CancellationToken cancellationToken) =>
        WaitAsync(
            async cancel =>
            {
                await work(cancel);
                return Unit.Default;
            },
            seconds,
            cancellationToken
        );

    /// <summary>Cancels the work after the time and ends with a <see cref="TimeoutException"/>.</summary>
    public static async Task<T> WaitAsync<T>(Func<CancellationToken, Task<T>> work, float seconds, CancellationToken cancellationToken)
    {
        using var timeout = CancellationTokenSource.CreateLinkedTokenSource(cancellationToken);
        using var timer = new StallProofTimer(TimeSpan.FromSeconds(seconds), timeout.Cancel);
        try
        {
            // Don't wait for work that ignores its token.
            return await work(timeout.Token).WaitAsync(timeout.Token);
        }
        catch (OperationCanceledException) when (!cancellationToken.IsCancellationRequested)
        {
            throw new TimeoutException($"Nothing came for {seconds} seconds.");
        }
    }

    /// <summary>The same for a call to a server. A timeout is returned as a network error.</summary>
    public static async Task<APIResponse<T>> AskAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> call,
        float seconds,
        CancellationToken cancellationToken
    )
    {
        try
        {
            return await WaitAsync(call, seconds, cancellationToken);
        }
        catch (TimeoutException error)
        {
            var text = Localizer.GetString(Label.ServerErrorNetworkError);
            return new(ErrorHandler.MakePumloError(ClientErrorCode.NetworkError, text, error.Message, ShowType.CodeAndMessage));
        }
    }
}
