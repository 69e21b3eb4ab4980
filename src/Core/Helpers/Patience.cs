namespace Tesmira.Core;

/// <summary>An end for waits that a silent server would draw out for ever.</summary>
public static class Patience
{
    /// <summary>Cancels the work after the time and ends with a <see cref="TimeoutException"/>.</summary>
    public static async Task<T> WaitAsync<T>(Func<CancellationToken, Task<T>> work, float seconds, CancellationToken cancellationToken)
    {
        using var silence = CancellationTokenSource.CreateLinkedTokenSource(cancellationToken);
        silence.CancelAfter(TimeSpan.FromSeconds(seconds));
        try
        {
            return await work(silence.Token);
        }
        catch (OperationCanceledException) when (!cancellationToken.IsCancellationRequested)
        {
            throw new TimeoutException($"Nothing came for {seconds} seconds.");
        }
    }

    /// <summary>The same for a call to a server: no answer in time is one that the network has lost.</summary>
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
        catch (TimeoutException silence)
        {
            var text = Localizer.GetString(Label.ServerErrorNetworkError);
            return new(ErrorHandler.MakePumloError(ClientErrorCode.NetworkError, text, silence.Message, ShowType.CodeAndMessage));
        }
    }
}
