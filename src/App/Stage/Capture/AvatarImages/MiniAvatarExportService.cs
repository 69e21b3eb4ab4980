namespace Tesmira.Features;

/// <summary>Keeps the server's small images of each look up to date. Saves, deletions and the window's exports take turns.</summary>
public sealed class MiniAvatarExportService : IDisposable
{
    /// <summary>Drawing a look drops frames, so one that lacks clothes or whose upload fails is drawn no more often than this.</summary>
    private const int MaxBackgroundDrawings = 3;

    private readonly AvatarImageStudio _studio;
    private readonly MiniAvatarRepository _repository;
    private readonly ClosetService _closetService;
    private readonly SemaphoreSlim _semaphore = new(1);
    private readonly CancellationTokenSource _end = new();
    private readonly IDisposable _deletions;
    private readonly BooleanCounter _saves = new();

    public MiniAvatarExportService(AvatarImageStudio studio, MiniAvatarRepository repository, ClosetService closetService)
    {
        _studio = studio;
        _repository = repository;
        _closetService = closetService;
        _deletions = closetService.LookDeleted.Subscribe(look => MiniAvatarDeleteAndShiftAsync(look).Forget());
    }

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

    /// <summary>Whether a save is running or waiting.</summary>
    public bool IsProgress => _saves.Value.CurrentValue;

    /// <summary>Updates one look's images in the background, without messages. Between its retries after failures, other work can run.</summary>
    public async Task SaveMiniAvatarAsync(int saveLookId)
    {
        // Far above the stage, where its camera does not look.
        var parent = new SceneObject("MiniAvatarExportParent") { Position = new Vector3(0, 100, 0) };
        int? look = saveLookId;
        using var deletions = _closetService.LookDeleted.Subscribe(deleted =>
            look =
                look > deleted ? look - 1
                : look == deleted ? null
                : look
        );
        var drawings = 0;
        using var saving = _saves.Increment();
        try
        {
            while (look is { } id)
            {
                PumloError? failure = null;
                var status = await RunAsync(parent, [id], null, DeclineRetry, isUserWaiting: false, _end.Token);
                // An earlier look was deleted meanwhile, so the images were uploaded for the old index.
                if (look != id)
                    continue;
                // A file that is missing on the servers may arrive soon.
                var isFileMissing = status is ExitStatus.MasterLoadError or ExitStatus.TextureExportError;
                if (isFileMissing || status == ExitStatus.TextureUploadError)
                    drawings++;
                var mayWorkLater = failure is { } error ? !IsRefusal(error, status) : isFileMissing;
                if (!mayWorkLater || drawings == MaxBackgroundDrawings)
                    return;
                await NetworkUtil.PauseAsync(_end.Token);

                Task<bool> DeclineRetry(PumloError error, CancellationToken cancel)
                {
                    failure = error;
                    return Task.FromResult(false);
                }
            }
        }
        finally
        {
            if (parent != null)
                parent.Destroy();
        }
    }

    /// <summary>
    /// Draws and uploads the images of the looks and, when all have arrived, tells the server to use them. A look that lacks clothes is left
    /// out, and the status says so. One for which the server wants no images is skipped.
    /// </summary>
    /// <param name="parent">The exporter's parent during the export.</param>
    public Task<ExitStatus> ExportAndUploadAsync(
        SceneObject parent,
        IReadOnlyList<int> lookIds,
        Action<float>? progress,
        RetryDecision checkRetry,
        CancellationToken cancellationToken
    ) => RunAsync(parent, lookIds, progress, checkRetry, isUserWaiting: true, cancellationToken);

    public void Dispose()
    {
        _deletions.Dispose();
        _end.Cancel();
    }

    /// <summary>Whether a retry is pointless because the servers refuse the request. An upload can be retried: its URL may have expired.</summary>
    private static bool IsRefusal(PumloError error, ExitStatus status) =>
        status != ExitStatus.TextureUploadError && error.HttpStatusCode is >= 400 and < 500;

    /// <summary>Deletes a look's images and moves up those of the looks after it. It is requested once, and a failure is not shown.</summary>
    private Task MiniAvatarDeleteAndShiftAsync(int lookId) =>
        RunExclusiveAsync(() => _repository.MiniAvatarDeleteAndShiftAsync(lookId, _end.Token), _end.Token);

    private async Task<T> RunExclusiveAsync<T>(Func<Task<T>> work, CancellationToken cancel)
    {
        await _semaphore.WaitAsync(cancel);
        try
        {
            // The token may have been cancelled in the moment in which the semaphore was entered.
            cancel.ThrowIfCancellationRequested();
            return await work();
        }
        finally
        {
            _semaphore.Release();
        }
    }

    private Task<ExitStatus> RunAsync(
        SceneObject parent,
        IReadOnlyList<int> lookIds,
        Action<float>? progress,
        RetryDecision checkRetry,
        bool isUserWaiting,
        CancellationToken cancel
    )
    {
        return RunExclusiveAsync(() => _studio.WithExporterAsync(parent, ExportAsync), cancel);

        async Task<ExitStatus> ExportAsync(AvatarImageExporterHolder exporter)
        {
            using var unLoader = new AssetBundleMemoryUnLoader();
            if (await MyResources.LoadMiniAvatarParameterBundleAsync(unLoader, cancel) is not { } bundle)
                return ExitStatus.MasterLoadError;
            if (
                await _studio.CallAsync(_studio.Avatars.FetchUserAvatarsAsync, checkRetry, isUserWaiting, cancel)
                is not { Ok: true, Result.Avatars: var looks }
            )
                return ExitStatus.AvatarLoadError;
            // The server gives every look the same number of addresses, so both bodies need the same number of images.
            var count = bundle.GetParameters(Original.F001).Count;
            var slots = await StartUploadAsync();
            if (!slots.Ok)
                return ExitStatus.UploadUrlGetError;
            if (slots.Result.Length == 0)
            {
                progress?.Invoke(1);
                return ExitStatus.NoUploadRequired;
            }

            var run = _studio.BeginRun(_studio.HashKeys.MiniAvatar, RetryAsync);
            var uploaded = new List<MiniAvatarUploadedIdWithHash>();
            var wanted = lookIds.Where(id => Array.Exists(slots.Result, slot => slot.AvatarId == id)).ToList();
            foreach (var (index, id) in wanted.Index())
            {
                if (looks.ElementAtOrDefault(id) is not { } look)
                    return ExitStatus.AvatarLoadError;
                if (MakeOrders(bundle, look, () => Array.Find(slots.Result, slot => slot.AvatarId == id)) is not { } orders)
                    return ExitStatus.UploadUrlGetError;
                await exporter.LoadAvatarAsync(look, cancel);
                var (status, hashes) = await run.UploadAsync(
                    order => exporter.ExportAsync(order.Parameter, order.Options, cancel),
                    orders,
                    part => progress?.Invoke((index + part) / wanted.Count),
                    cancel
                );
                if (status == AvatarImageUploadStatus.ExportError)
                    continue;
                if (status != AvatarImageUploadStatus.Success)
                    return ExitStatus.TextureUploadError;
                uploaded.Add(new(id, hashes));
            }
            if (uploaded.Count == 0)
                return ExitStatus.TextureExportError;
            var isFinished = await _studio.TryCallAsync(
                token => _repository.FinishMiniAvatarUploadAsync(run.Nonce, uploaded, token),
                checkRetry,
                isUserWaiting,
                cancel
            );
            return !isFinished ? ExitStatus.TextureUploadError
                : uploaded.Count < wanted.Count ? ExitStatus.TextureExportError
                : ExitStatus.Success;

            Task<APIResponse<MiniAvatarUploadUrl[]>> StartUploadAsync() =>
                _studio.CallAsync(token => _repository.StartMiniAvatarUploadAsync(count, lookIds, token), checkRetry, isUserWaiting, cancel);

            // Gets new upload addresses for the retry, because the old ones may have expired.
            async Task<bool> RetryAsync(PumloError error, CancellationToken token)
            {
                if (!await checkRetry(error, token) || await StartUploadAsync() is not { Ok: true } renewed)
                    return false;
                slots = renewed;
                return true;
            }
        }
    }

    /// <summary>Images and addresses are paired by their order; null if their numbers differ.</summary>
    /// <param name="findSlot">Returns the latest addresses.</param>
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
