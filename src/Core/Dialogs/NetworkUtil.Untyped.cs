using Call = System.Func<System.Threading.CancellationToken, System.Threading.Tasks.Task<Tesmira.Core.APIResponse>>;

namespace Tesmira.Core;

// Overloads for calls without a result.
public static partial class NetworkUtil
{
    public static async Task<APIResponse> RetryAsync(Call factory, IErrorHandler errorHandler, CancellationToken cancellationToken) =>
        await RetryAsync(Typed(factory), errorHandler, cancellationToken);

    public static async Task<APIResponse> RetryAsync(
        Call factory,
        Func<PumloError, CancellationToken, Task<bool>> checkRetry,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken
    ) => await RetryAsync(Typed(factory), checkRetry, errorHandler, cancellationToken);

    public static async Task<APIResponse> SilentRetryAsync(Call factory, IErrorHandler errorHandler, CancellationToken cancellationToken) =>
        await SilentRetryAsync(Typed(factory), errorHandler, cancellationToken);

    public static async Task<APIResponse> SilentRetryAsync(
        Call factory,
        int retryLimit,
        bool giveUpRetry,
        IErrorHandler errorHandler,
        CancellationToken cancellationToken
    ) => await SilentRetryAsync(Typed(factory), retryLimit, giveUpRetry, errorHandler, cancellationToken);

    private static Func<CancellationToken, Task<APIResponse<Unit>>> Typed(Call factory) =>
        async cancel => (await factory(cancel)).Select(static () => Unit.Default);
}
