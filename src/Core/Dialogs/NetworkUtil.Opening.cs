namespace Tesmira.Core;

// For what a window shows first.
public static partial class NetworkUtil
{
    /// <summary>
    /// Tells of the first failure and tries again every few seconds, so that the window fills by itself when the servers are well. Only a
    /// refusal comes back.
    /// </summary>
    /// <param name="isTold">The user knows already that something is wrong.</param>
    public static async Task<APIResponse<T>> LoadForWindowAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> factory,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken,
        bool isTold = false
    )
    {
        while (true)
        {
            var response = await factory(cancellationToken);
            if (response.Ok)
                return response;
            if (isTold)
                errorHandler.LogError(response.Error);
            else
                errorHandler.ThrowError(response.Error);
            if (response.Error.HttpStatusCode is >= 400 and < 500)
                return response;
            isTold = true;
            await App.Frame.Delay(DefaultBackgroundRetryDelay / 1000f, cancellationToken);
        }
    }
}
