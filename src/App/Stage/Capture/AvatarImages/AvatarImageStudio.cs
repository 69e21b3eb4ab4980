namespace Tesmira.Features;

/// <summary>What stamps, reactions and mini avatars all work with.</summary>
public sealed class AvatarImageStudio(
    IAvatarRepository avatarRepository,
    IImageUploadRepository uploadRepository,
    AvatarImageExporterHolder.Factory exporterFactory,
    ErrorHandler errorHandler,
    AppDataHolder appDataHolder
)
{
    public IAvatarRepository Avatars => avatarRepository;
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

    public Task<APIResponse<T>> CallAsync<T>(
        Func<CancellationToken, Task<APIResponse<T>>> call,
        RetryDecision checkRetry,
        CancellationToken cancel
    ) => NetworkUtil.RetryAsync(call, checkRetry.Invoke, errorHandler, cancel);

    /// <summary>For a call that answers nothing: whether it has succeeded.</summary>
    public async Task<bool> ConfirmAsync(Func<CancellationToken, Task<APIResponse>> call, RetryDecision checkRetry, CancellationToken cancel) =>
        (await CallAsync(async token => (await call(token)).Select(static () => true), checkRetry, cancel)).Ok;
}
