/*
 * Lets calls that return a plain APIResponse go through the generic retry loops: each overload
 * wraps the call to yield a Unit and passes its other arguments on unchanged.
 */
using Call = System.Func<System.Threading.CancellationToken, System.Threading.Tasks.Task<Tesmira.Core.APIResponse>>;

namespace Tesmira.Core;

// Overloads for calls without a result.
public static partial class NetworkUtil
{
    /// <summary>
    /// Awaits instead of returning the task, since a Task of APIResponse&lt;Unit&gt; isn't a Task
    /// of APIResponse.
    /// </summary>
    public static async Task<APIResponse> RetryAsync(Call factory, IErrorHandler errorHandler, CancellationToken cancellationToken) =>
        await RetryAsync(WithUnitResult(factory), errorHandler, cancellationToken);

    public static async Task<APIResponse> RetryAsync(
        Call factory,
        Func<PumloError, CancellationToken, Task<bool>> checkRetry,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken
    ) => await RetryAsync(WithUnitResult(factory), checkRetry, errorHandler, cancellationToken);

    public static async Task<APIResponse> SilentRetryAsync(Call factory, IErrorHandler errorHandler, CancellationToken cancellationToken) =>
        await SilentRetryAsync(WithUnitResult(factory), errorHandler, cancellationToken);

    /// <summary>
    /// With a limit of 2, two failures are logged and the third is shown. If the user goes on and
    /// giveUpRetry is false, counting resumes at 1, so the fifth is shown next.
    /// </summary>
    public static async Task<APIResponse> SilentRetryAsync(
        Call factory,
        int retryLimit,
        bool giveUpRetry,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken
    ) => await SilentRetryAsync(WithUnitResult(factory), retryLimit, giveUpRetry, errorHandler, cancellationToken);

    /// <summary>
    /// Sends nothing by itself: the loop invokes the delegate, and so the factory, anew for each
    /// attempt.
    /// </summary>
    private static Func<CancellationToken, Task<APIResponse<Unit>>> WithUnitResult(Call factory) =>
        async cancel => (await factory(cancel)).Select(static () => Unit.Default);
}
