namespace Tesmira.Core;

/// <summary>
/// Repeats a server call until it succeeds. What a server itself refused is never repeated, and the failed answer goes back. Calls that the
/// user has asked for show their failures; the silent ones only log them, and repeat what failed inside the server too.
/// </summary>
public static partial class NetworkUtil
{
    /// <summary>Milliseconds before a call is repeated that nobody sees.</summary>
    public const int DefaultBackgroundRetryDelay = 5000;

    public const int InfiniteRetryLimit = -1;

    private const int FewAttempts = 6;
    private const float SecondsBetweenSteadyAttempts = 10;

    /// <summary>So often a silent call asks for what is not there.</summary>
    private const int AttemptsForMissing = 3;

    /// <summary>Shows each failure and goes on when the user has read it.</summary>
    public static Task<APIResponse<T>> RetryAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> factory,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken
    ) => RetryAsync(factory, ShowWith(errorHandler), errorHandler, cancellationToken);

    /// <summary>
    /// The same for a caller who says itself what a refusal means, so that nobody reads two notices. What failed inside the server is repeated
    /// once: a server that goes on failing would otherwise never let the user leave.
    /// </summary>
    public static Task<APIResponse<T>> RetryUntilRefusedAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> factory,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken
    )
    {
        var show = ShowWith(errorHandler);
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
            IsLastingRefusal,
            errorHandler.LogError,
            cancellationToken
        );
    }

    /// <summary>Goes on as the caller decides after each failure; every call is at least a frame after the last.</summary>
    public static Task<APIResponse<T>> RetryAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> factory,
        Func<PumloError, CancellationToken, Task<bool>> checkRetry,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken
    ) => RetryAsync(factory, checkRetry, static error => error.IsServerError, error => errorHandler.ThrowError(error), cancellationToken);

    private static async Task<APIResponse<T>> RetryAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> factory,
        Func<PumloError, CancellationToken, Task<bool>> checkRetry,
        Func<PumloError, bool> isRefusal,
        Action<PumloError> tellRefusal,
        CancellationToken cancellationToken
    )
    {
        while (true)
        {
            var response = await factory(cancellationToken);
            if (response.Ok)
                return response;
            if (isRefusal(response.Error))
            {
                tellRefusal(response.Error);
                cancellationToken.ThrowIfCancellationRequested();
                return response;
            }
            if (!await checkRetry(response.Error, cancellationToken))
                return response;
            await App.Frame.Next(cancellationToken);
        }
    }

    /// <summary>For what the user can do without: tries again a few times, without a word, and then gives up.</summary>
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
                await App.Frame.Delay(DefaultBackgroundRetryDelay / 1000f, cancel);
                return true;
            },
            IsLastingRefusal,
            errorHandler.LogError,
            cancellationToken
        );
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

    /// <summary>Only logs the failures, for as long as it takes. What is not there is given up after some attempts.</summary>
    public static Task<APIResponse<T>> SilentRetryAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> factory,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken
    ) => SilentRetryAsync(factory, InfiniteRetryLimit, giveUpRetry: false, errorHandler, cancellationToken);

    /// <summary>Only logs the failures. With a limit, the one after it is shown; then it gives up or begins to count anew.</summary>
    public static Task<APIResponse<T>> SilentRetryAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> factory,
        int retryLimit,
        bool giveUpRetry,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken
    )
    {
        var retryCount = 0;
        var missed = 0;
        return RetryAsync(
            factory,
            async (error, cancel) =>
            {
                if (retryLimit == InfiniteRetryLimit && error.IsMissing)
                    missed++;
                if (missed == AttemptsForMissing)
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
                await App.Frame.Delay(DefaultBackgroundRetryDelay / 1000f, cancel);
                return true;
            },
            IsLastingRefusal,
            retryLimit == InfiniteRetryLimit ? errorHandler.LogError : error => errorHandler.ThrowError(error),
            cancellationToken
        );
    }

    /// <summary>
    /// For what has been paid for or stays on show: asks until the answer will do, however the servers fail or lack the file meanwhile.
    /// </summary>
    public static async Task<T> RepeatUntilAsync<T>(Func<T, bool> isDone, Func<Task<T>> ask, CancellationToken cancellationToken)
    {
        while (true)
        {
            var answer = await ask();
            if (isDone(answer))
                return answer;
            await App.Frame.Delay(SecondsBetweenSteadyAttempts, cancellationToken);
        }
    }

    /// <summary>A network that stays away would bring the next notice at once. Between two of them the user can leave.</summary>
    private static Func<PumloError, CancellationToken, Task<bool>> ShowWith(IErrorHandler errorHandler)
    {
        var hasFailed = false;
        return async (error, cancel) =>
        {
            if (await errorHandler.ThrowError(error).WaitAsync(cancel) != ErrorHandleResult.CanRecover)
                return false;
            if (hasFailed)
                await App.Frame.Delay(DefaultBackgroundRetryDelay / 1000f, cancel);
            hasFailed = true;
            return true;
        };
    }

    /// <summary>What failed inside the server may succeed the next time.</summary>
    private static bool IsLastingRefusal(PumloError error) => error is { IsServerError: true, HttpStatusCode: < 500 };
}
