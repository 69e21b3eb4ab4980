namespace Tesmira.Core;

/// <summary>
/// Retries a server call until it succeeds. If the server itself reports an error, the failed response is returned instead. Calls that the user
/// has asked for show their failures. The silent ones only log them, and also retry after an error inside the server (500 and above).
/// </summary>
public static partial class NetworkUtil
{
    /// <summary>Milliseconds before a background call is retried.</summary>
    public const int DefaultBackgroundRetryDelay = 5000;

    public const int InfiniteRetryLimit = -1;

    private const int FewAttempts = 6;

    /// <summary>A silent call gives up after this many "not found" responses.</summary>
    private const int AttemptsForMissing = 3;

    /// <summary>Shows each failure, and retries when the user has closed the message.</summary>
    public static Task<APIResponse<T>> RetryAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> factory,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken
    ) => RetryAsync(factory, ShowThenRetry(errorHandler), errorHandler, cancellationToken);

    /// <summary>
    /// The same for a caller that explains a refusal itself, so that the user doesn't see two messages. An error inside the
    /// server is retried only once: a server that keeps failing would otherwise never let the user leave.
    /// </summary>
    public static Task<APIResponse<T>> RetryUntilRefusedAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> factory,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken
    )
    {
        var show = ShowThenRetry(errorHandler);
        var hasServerFailed = false;
        return RetryAsync(
            factory,
            async (error, cancel) =>
            {
                if (error.IsServerError && hasServerFailed)
                {
                    errorHandler.LogError(error);
                    return false;
                }
                hasServerFailed |= error.IsServerError;
                return await show(error, cancel);
            },
            static error => error.IsRefusal,
            errorHandler.LogError,
            cancellationToken
        );
    }

    /// <summary>Unless the server reported the error, <paramref name="checkRetry"/> decides whether to retry, in a later frame.</summary>
    public static Task<APIResponse<T>> RetryAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> factory,
        Func<PumloError, CancellationToken, Task<bool>> checkRetry,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken
    ) => RetryAsync(factory, checkRetry, static error => error.IsServerError, error => errorHandler.ThrowError(error), cancellationToken);

    private static async Task<APIResponse<T>> RetryAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> factory,
        Func<PumloError, CancellationToken, Task<bool>> checkRetry,
        Func<PumloError, bool> isFinal,
        Action<PumloError> reportFinal,
        CancellationToken cancellationToken
    )
    {
        while (true)
        {
            var response = await factory(cancellationToken);
            if (response.Ok)
                return response;
            if (isFinal(response.Error))
            {
                reportFinal(response.Error);
                cancellationToken.ThrowIfCancellationRequested();
                return response;
            }
            if (!await checkRetry(response.Error, cancellationToken))
                return response;
            await App.Frame.Next(cancellationToken);
        }
    }

    /// <summary>For data that isn't essential: retries a few times without telling the user, and then gives up.</summary>
    public static Task<APIResponse<T>> RetryAFewTimesAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> factory,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken
    )
    {
        var attempts = 1;
        return RetryAsync(
            factory,
            async (error, cancel) =>
            {
                errorHandler.LogError(error);
                if (attempts == FewAttempts)
                    return false;
                attempts++;
                await PauseAsync(cancel);
                return true;
            },
            static error => error.IsRefusal,
            errorHandler.LogError,
            cancellationToken
        );
    }

    /// <summary>
    /// For a call that may arrive twice. If the response is lost, asks again at once: the servers may have done what was asked, and the user must not
    /// be told otherwise.
    /// </summary>
    public static async Task<APIResponse<T>> AskAgainIfLostAsync<T>(Func<Task<APIResponse<T>>> call)
    {
        var response = await call();
        return !response.Ok && response.Error.Code == ClientErrorCode.NetworkError ? await call() : response;
    }

    /// <summary>Shows each failure in the caller's words.</summary>
    public static Task<APIResponse<T>> RetryWithMessageAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> factory,
        Func<PumloError, string> getMessage,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken
    ) =>
        RetryAsync<T>(
            async cancel =>
                await factory(cancel) is var response && response.Ok ? response : new(response.Error with { Message = getMessage(response.Error) }),
            errorHandler,
            cancellationToken
        );

    /// <summary>Retries without a limit and only logs the failures, but gives up after some "not found" responses.</summary>
    public static Task<APIResponse<T>> SilentRetryAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> factory,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken
    ) => SilentRetryAsync(factory, InfiniteRetryLimit, giveUpRetry: false, errorHandler, cancellationToken);

    /// <summary>Only logs the failures. With a limit, the first failure beyond it is shown; then it gives up or starts counting again.</summary>
    public static Task<APIResponse<T>> SilentRetryAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> factory,
        int retryLimit,
        bool giveUpRetry,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken
    )
    {
        var retryCount = 0;
        var missingCount = 0;
        return RetryAsync(
            factory,
            async (error, cancel) =>
            {
                if (retryLimit == InfiniteRetryLimit && error.IsMissing)
                    missingCount++;
                if (missingCount == AttemptsForMissing)
                {
                    errorHandler.LogError(error);
                    return false;
                }
                if (retryLimit == InfiniteRetryLimit || retryCount < retryLimit)
                {
                    retryCount++;
                    errorHandler.LogError(error);
                }
                else if (await errorHandler.ThrowError(error).WaitAsync(cancel) != ErrorHandleResult.CanRecover || giveUpRetry)
                    return false;
                else
                    retryCount = 1;
                await PauseAsync(cancel);
                return true;
            },
            static error => error.IsRefusal,
            retryLimit == InfiniteRetryLimit ? errorHandler.LogError : error => errorHandler.ThrowError(error),
            cancellationToken
        );
    }

    /// <summary>
    /// For what was paid for or stays visible: repeats the call until the result is accepted, even while the servers fail or lack the file.
    /// </summary>
    public static async Task<T> RepeatUntilAsync<T>(Func<T, bool> isDone, Func<Task<T>> ask, CancellationToken cancellationToken)
    {
        while (true)
        {
            var response = await ask();
            if (isDone(response))
                return response;
            await PauseAsync(cancellationToken);
        }
    }

    /// <summary>The same for work that tells itself whether it has succeeded.</summary>
    public static Task RepeatUntilAsync(Func<Task<bool>> attempt, CancellationToken cancellationToken) =>
        RepeatUntilAsync(static isDone => isDone, attempt, cancellationToken);

    /// <summary>The pause before an attempt that nobody asked for.</summary>
    public static Task PauseAsync(CancellationToken cancellationToken) => App.Frame.Delay(DefaultBackgroundRetryDelay / 1000f, cancellationToken);

    /// <summary>The same after several failures in a row: each pause is twice as long as the last, up to the maximum.</summary>
    public static Task PauseAsync(int failures, float firstSeconds, float maxSeconds, CancellationToken cancellationToken) =>
        App.Frame.Delay(Math.Min(firstSeconds * MathF.Pow(2, failures - 1), maxSeconds), cancellationToken);

    /// <summary>Delays every retry but the first: while the network is down, the next message would otherwise keep the user from leaving.</summary>
    private static Func<PumloError, CancellationToken, Task<bool>> ShowThenRetry(IErrorHandler errorHandler)
    {
        var hasFailed = false;
        return async (error, cancel) =>
        {
            if (await errorHandler.ThrowError(error).WaitAsync(cancel) != ErrorHandleResult.CanRecover)
                return false;
            if (hasFailed)
                await PauseAsync(cancel);
            hasFailed = true;
            return true;
        };
    }
}
