namespace Tesmira.Features;

/// <summary>What the exports of stamps, reactions and mini avatars share: an exporter, uploads, and calls with retries.</summary>
public sealed class AvatarImageStudio(
    AvatarRepository avatarRepository,
    IImageUploadRepository uploadRepository,
    AvatarImageExporterHolder.Factory exporterFactory,
    ErrorHandler errorHandler,
    AppDataHolder appDataHolder
)
{
    public AvatarRepository Avatars => avatarRepository;
    public AvatarImageHashKeys HashKeys => appDataHolder.NativeConfiguration.AvatarImageHashKeys;
    public string Language => appDataHolder.State.Language;

    public AvatarImageUploadRun BeginRun(string salt, RetryDecision checkRetry) => new(uploadRepository, salt, checkRetry);

    /// <summary>Creates an exporter for this work, and destroys it afterwards, even after an exception.</summary>
    public async Task<T> WithExporterAsync<T>(SceneObject parent, Func<AvatarImageExporterHolder, Task<T>> work)
    {
        var exporter = exporterFactory.Create();
        exporter.Owner.SetParent(parent, Keep.Local);
        try
        {
            return await work(exporter);
        }
        finally
        {
            if (exporter != null)
                exporter.Owner.Destroy();
        }
    }

    /// <summary>Repeats a failed call for as long as <paramref name="checkRetry"/> says so, except one that the servers refuse.</summary>
    /// <param name="isUserWaiting">Whether the user waits for the result. If so, an error message says why the servers refuse the call.</param>
    public async Task<APIResponse<T>> CallAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> call,
        RetryDecision checkRetry,
        bool isUserWaiting,
        CancellationToken cancel
    )
    {
        while (true)
        {
            var response = await call(cancel);
            if (response.Ok)
                return response;
            // A call that the servers refuse would be refused again.
            var isRefused = response.Error.IsRefusal;
            if (isRefused && isUserWaiting)
                errorHandler.ThrowError(response.Error);
            else
                errorHandler.LogError(response.Error);
            if (isRefused || !await checkRetry(response.Error, cancel))
                return response;
        }
    }

    /// <summary>The same for a call without a result. Returns whether it has succeeded.</summary>
    public async Task<bool> TryCallAsync(
        Func<CancellationToken, Task<APIResponse>> call,
        RetryDecision checkRetry,
        bool isUserWaiting,
        CancellationToken cancel
    ) => (await CallAsync(async token => (await call(token)).Select(static () => true), checkRetry, isUserWaiting, cancel)).Ok;
}
