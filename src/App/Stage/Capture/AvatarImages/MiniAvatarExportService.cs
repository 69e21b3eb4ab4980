namespace Tesmira.Features;

/// <summary>Keeps the server's small images of each look up to date. Saves, deletions and the window's runs take turns.</summary>
public sealed class MiniAvatarExportService(AvatarImageStudio studio, MiniAvatarRepository repository) : IDisposable
{
    /// <summary>Addresses expire, so an upload that nobody watches is not repeated for ever.</summary>
    private const int BackgroundUploadRetries = 2;

    private readonly SemaphoreSlim _turn = new(1);
    private readonly CancellationTokenSource _end = new();
    private int _saves;

    public enum ExitStatus
    {
        Success,
        NoUploadRequired,
        MasterLoadError,
        AvatarLoadError,
        UploadUrlGetError,
        TextureExportError,
        TextureUploadError,
    }

    /// <summary>Whether a save runs or waits.</summary>
    public bool IsProgress => _saves > 0;

    /// <summary>Renews the images of one look without a word, and tries again while the network is gone.</summary>
    public async Task SaveMiniAvatarAsync(int saveLookId)
    {
        // Far above the stage, where its camera does not look.
        var parent = new SceneObject("MiniAvatarExportParent") { Position = new Vector3(0, 100, 0) };
        var retries = 0;
        _saves++;
        try
        {
            await RunAsync(parent, [saveLookId], null, WaitAndRetryAsync, RetryUploadAsync, isAskedFor: false, _end.Token);
        }
        finally
        {
            _saves--;
            if (parent != null)
                parent.Destroy();
        }

        async Task<bool> RetryUploadAsync(PumloError error, CancellationToken cancel)
        {
            if (retries >= BackgroundUploadRetries)
                return false;
            retries++;
            await App.Frame.Delay(NetworkUtil.DefaultBackgroundRetryDelay / 1000f, cancel);
            return true;
        }
    }

    /// <summary>Draws and uploads the images of the looks and, when all have arrived, lets the server put them to use.</summary>
    /// <param name="parent">Where the exporter stands meanwhile.</param>
    public Task<ExitStatus> ExportAndUploadAsync(
        SceneObject parent,
        IReadOnlyList<int> lookIds,
        Action<float>? progress,
        RetryDecision checkRetry,
        CancellationToken cancellationToken
    ) => RunAsync(parent, lookIds, progress, checkRetry, checkRetry, isAskedFor: true, cancellationToken);

    /// <summary>The images of the looks behind it move up with them. It is asked once, and a failure is not shown.</summary>
    public Task MiniAvatarDeleteAndShiftAsync(int lookId) =>
        InTurnAsync(() => repository.MiniAvatarDeleteAndShiftAsync(lookId, _end.Token), _end.Token);

    public void Dispose() => _end.Cancel();

    /// <summary>What the servers refuse is not asked again.</summary>
    private static async Task<bool> WaitAndRetryAsync(PumloError error, CancellationToken cancel)
    {
        if (error.HttpStatusCode is >= 400 and < 500)
            return false;
        await App.Frame.Delay(NetworkUtil.DefaultBackgroundRetryDelay / 1000f, cancel);
        return true;
    }

    private async Task<T> InTurnAsync<T>(Func<Task<T>> work, CancellationToken cancel)
    {
        await _turn.WaitAsync(cancel);
        try
        {
            // The end may come in the moment in which the turn does.
            cancel.ThrowIfCancellationRequested();
            return await work();
        }
        finally
        {
            _turn.Release();
        }
    }

    private Task<ExitStatus> RunAsync(
        SceneObject parent,
        IReadOnlyList<int> lookIds,
        Action<float>? progress,
        RetryDecision retryCall,
        RetryDecision retryUpload,
        bool isAskedFor,
        CancellationToken cancel
    )
    {
        return InTurnAsync(() => studio.WithExporterAsync(parent, ExportAsync), cancel);

        async Task<ExitStatus> ExportAsync(AvatarImageExporterHolder exporter)
        {
            using var unLoader = new AssetBundleMemoryUnLoader();
            if (await MyResources.LoadMiniAvatarParameterBundleAsync(unLoader, cancel) is not { } bundle)
                return ExitStatus.MasterLoadError;
            if (
                await studio.CallAsync(studio.Avatars.FetchUserAvatarsAsync, retryCall, isAskedFor, cancel)
                is not { Ok: true, Result.Avatars: var looks }
            )
                return ExitStatus.AvatarLoadError;
            // The server gives every look as many addresses, so both bodies have to have equally many images.
            var count = bundle.GetParameters(Original.F001).Count;
            var slots = await StartUploadAsync();
            if (!slots.Ok)
                return ExitStatus.UploadUrlGetError;
            if (slots.Result.Length == 0)
            {
                progress?.Invoke(1);
                return ExitStatus.NoUploadRequired;
            }

            var run = studio.BeginRun(studio.HashKeys.MiniAvatar, RetryAsync);
            var uploaded = new List<MiniAvatarUploadedIdWithHash>();
            foreach (var id in lookIds)
            {
                if (looks.ElementAtOrDefault(id) is not { } look)
                    return ExitStatus.AvatarLoadError;
                if (MakeOrders(bundle, look, () => Array.Find(slots.Result, slot => slot.AvatarId == id)) is not { } orders)
                    return ExitStatus.UploadUrlGetError;
                await exporter.LoadAvatarAsync(look, cancel);
                var (status, hashes) = await run.UploadAsync(
                    order => exporter.ExportAsync(order.Parameter, order.Options, cancel),
                    orders,
                    part => progress?.Invoke((uploaded.Count + part) / lookIds.Count),
                    cancel
                );
                if (status != AvatarImageUploadStatus.Success)
                    return status == AvatarImageUploadStatus.ExportError ? ExitStatus.TextureExportError : ExitStatus.TextureUploadError;
                uploaded.Add(new(id, hashes));
            }
            var isFinished = await studio.ConfirmAsync(
                token => repository.FinishMiniAvatarUploadAsync(run.Nonce, uploaded, token),
                retryCall,
                isAskedFor,
                cancel
            );
            return isFinished ? ExitStatus.Success : ExitStatus.TextureUploadError;

            Task<APIResponse<MiniAvatarUploadUrl[]>> StartUploadAsync() =>
                studio.CallAsync(token => repository.StartMiniAvatarUploadAsync(count, lookIds, token), retryCall, isAskedFor, cancel);

            // By then the addresses may have expired.
            async Task<bool> RetryAsync(PumloError error, CancellationToken token)
            {
                if (!await retryUpload(error, token) || await StartUploadAsync() is not { Ok: true } renewed)
                    return false;
                slots = renewed;
                return true;
            }
        }
    }

    /// <summary>Images and addresses are paired by their order; null when they are not equally many.</summary>
    /// <param name="findSlot">Gives the latest addresses.</param>
    private static List<AvatarImageOrder>? MakeOrders(AvatarImageParameterBundle bundle, UserAvatar look, Func<MiniAvatarUploadUrl?> findSlot)
    {
        var parameters = bundle.GetParameters(look.BaseBody == "F001" ? Original.F001 : Original.M001);
        return findSlot()?.UploadUrlList is { } urls && urls.Count == parameters.Count
            ?
            [
                .. parameters.Select(
                    (image, i) =>
                        new AvatarImageOrder(
                            urls[i].MasterId,
                            image,
                            new(FlipVertical: true),
                            _ => findSlot()?.UploadUrlList.ElementAtOrDefault(i).UploadUrl
                        )
                ),
            ]
            : null;
    }
}
