namespace Tesmira.Features;

/// <summary>What stamps, reactions and mini avatars all work with.</summary>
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

    /// <summary>Lends an exporter for as long as the work lasts, however that ends.</summary>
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

    /// <summary>Repeats a call that gets no answer for as long as the decision says so.</summary>
    /// <param name="isAskedFor">Whether the user waits for it. Then they read why the servers refuse it.</param>
    public async Task<APIResponse<T>> CallAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> call,
        RetryDecision checkRetry,
        bool isAskedFor,
        CancellationToken cancel
    )
    {
        while (true)
        {
            var response = await call(cancel);
            if (response.Ok)
                return response;
            // What the servers refuse, they refuse again.
            var isRefused = response.Error.IsRefusal;
            if (isRefused && isAskedFor)
                errorHandler.ThrowError(response.Error);
            else
                errorHandler.LogError(response.Error);
            if (isRefused || !await checkRetry(response.Error, cancel))
                return response;
        }
    }

    /// <summary>For a call that answers nothing: whether it has succeeded.</summary>
    public async Task<bool> ConfirmAsync(
        Func<CancellationToken, Task<APIResponse>> call,
        RetryDecision checkRetry,
        bool isAskedFor,
        CancellationToken cancel
    ) => (await CallAsync(async token => (await call(token)).Select(static () => true), checkRetry, isAskedFor, cancel)).Ok;
}
