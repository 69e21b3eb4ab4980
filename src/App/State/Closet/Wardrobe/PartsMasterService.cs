namespace Tesmira.Features;

/// <summary>Keeps the catalogue of items, and turns saved looks into the parts that are worn.</summary>
public sealed class PartsMasterService(AvatarRepository avatarRepository, ErrorHandler errorHandler, IConfiguration configuration) : IDisposable
{
    private const int MaxRefreshAttempts = 6;

    /// <summary>
    /// Seconds to wait for a newer catalogue before an avatar is shown without its unknown items. The wait starts again
    /// whenever the motion stream repeats the look, every 5 seconds.
    /// </summary>
    private const float NewItemsTimeoutSeconds = 3;
    private static readonly TimeSpan CacheLifetime = TimeSpan.FromHours(1);

    private readonly ReactiveProperty<PartsMaster?> _master = new(null, equalityComparer: null);
    private bool _requireAll = configuration.Env == DeploymentTarget.Development;
    private DateTime _lastAvatarMasterDownloadSucceeded;
    private CancellationTokenSource? _loadMasterCts;

    /// <summary>Unknown items for which the catalogue was already reloaded. Those that it still lacks were removed, and aren't new.</summary>
    private readonly HashSet<int> _searchedItems = [];
    private Task _searching = Task.CompletedTask;

    /// <summary>Whether the user was told that the first catalogue can't be loaded. They are told only once.</summary>
    private bool _hasShownFailure;

    /// <summary>The catalogue, or null while there is none.</summary>
    public PartsMaster? Master => _master.Value;

    /// <summary>Emits the catalogue at once, and each time that it is published, even if it is the same again.</summary>
    public Observable<PartsMaster> MasterSubject => _master.Where(static master => master != null).Select(static master => master!);

    /// <summary>
    /// Publishes the catalogue again, and downloads it again when it is older than an hour. A download replaces one
    /// that is still running. The first one is retried until it succeeds, as no avatar can be shown without a catalogue.
    /// </summary>
    public Task LoadMasterData(bool force)
    {
        // Published before the download, so that new looks and items don't wait for it.
        _master.OnNext(Master);
        return force || DateTime.UtcNow >= _lastAvatarMasterDownloadSucceeded + CacheLifetime
            ? LoadMasterDataAsync(_requireAll, CancellationTokenSourceHelper.Recreate(ref _loadMasterCts))
            : Task.CompletedTask;
    }

    /// <summary>Makes the next <see cref="LoadMasterData"/> download.</summary>
    public void ResetDownloadSucceededTime() => _lastAvatarMasterDownloadSucceeded = default;

    /// <summary>Whether unpublished items are requested too. Only developers get them.</summary>
    public void SetRequireAll(bool requireAll) => _requireAll = requireAll && configuration.Env == DeploymentTarget.Development;

    public async Task<PartsMaster> WaitLoadMasterAsync(CancellationToken cancellationToken) =>
        Master ?? await MasterSubject.FirstAsync(cancellationToken);

    /// <summary>Waits for the catalogue, and a while for a newer one if the look has items that it lacks.</summary>
    public async Task<PartsMaster> WaitLoadMasterAsync(UserAvatar look, CancellationToken cancellationToken)
    {
        var master = await WaitLoadMasterAsync(cancellationToken);
        var unknown = look.PartsSets.Select(static worn => worn.Id).Where(id => master.FindPartsSetById(id) is null).ToArray();
        if (!_searchedItems.IsSupersetOf(unknown))
        {
            _searchedItems.UnionWith(unknown);
            _searching = LoadMasterDataAsync(_requireAll, CancellationTokenSourceHelper.Recreate(ref _loadMasterCts));
            _searching.Forget();
        }
        if (unknown.Length == 0 || _searching.IsCompleted)
            return master;
        await MasterSubject.FirstAsync(next => next != master, cancellationToken).Within(NewItemsTimeoutSeconds, cancellationToken);
        return Master!;
    }

    public PartsSet? FindPartsSetById(int partsSetId) => Master?.FindPartsSetById(partsSetId);

    /// <summary>The same as <see cref="FindPartsSetById"/>, for callers that do not wait for the catalogue.</summary>
    public PartsSet? FindPartsSetByIdUnsafe(int partsSetId) => FindPartsSetById(partsSetId);

    public Part? FindPartById(int partId) => Master?.FindPartById(partId);

    public async Task<PartsSet?> FindPartsSetByIdAsync(int partsSetId, CancellationToken cancellationToken) =>
        (await WaitLoadMasterAsync(cancellationToken)).FindPartsSetById(partsSetId);

    public async Task<Part?> FindPartByIdAsync(int partId, CancellationToken cancellationToken) =>
        (await WaitLoadMasterAsync(cancellationToken)).FindPartById(partId);

    public async Task<IReadOnlyList<Part>> GetPartListAsync(UserAvatar look, CancellationToken cancellationToken) =>
        GetPartList(await WaitLoadMasterAsync(cancellationToken), look);

    /// <summary>The parts of a look. Slots that may not be empty get their usual part.</summary>
    public IReadOnlyList<Part> GetPartList(UserAvatar look) =>
        GetPartList(Master ?? throw new InvalidOperationException("The catalogue has not been loaded yet."), look);

    /// <summary>Gives each slot that may not be empty its usual part, unless it has one.</summary>
    public static void FillEmptySlots(PartsMaster master, Original original, List<Part> parts)
    {
        foreach (var (slot, id) in Slot.DefaultPartsIdDictionary(original))
            if (Part.GetPartBySlot(slot, parts) == null && master.FindPartById(id) is { } usual)
                parts.Add(usual);
    }

    private static IReadOnlyList<Part> GetPartList(PartsMaster master, UserAvatar look)
    {
        var parts = look
            .PartsSets.SelectMany(worn =>
                (master.FindPartsSetById(worn.Id)?.Parts ?? []).Select(part =>
                    part.Colored(worn.Color) with
                    {
                        AdjustedTransform = worn.AdjustedTransform,
                    }
                )
            )
            .ToList();
        FillEmptySlots(master, OriginalUtil.Parse(look.BaseBody, Original.F001), parts);
        return Part.FillSkinColorAndBodyShape(parts, look.Skin, look.BustSize, look.Tall);
    }

    public void Dispose() => CancellationTokenSourceHelper.SafeRelease(ref _loadMasterCts);

    private async Task LoadMasterDataAsync(bool requireAll, CancellationToken cancellationToken)
    {
        // Without a catalogue no avatar can be shown, so the user sees that a download is pending.
        using var wait = Master is null ? MyResources.Waits.Begin() : null;
        var failures = 0;
        var response = await NetworkUtil.RepeatUntilAsync(
            response => response.Ok || (Master is not null && failures == MaxRefreshAttempts),
            async () =>
            {
                var response = await FetchMasterAsync(requireAll, cancellationToken);
                if (!response.Ok)
                {
                    wait?.Fail();
                    failures++;
                }
                return response;
            },
            cancellationToken
        );
        if (!response.Ok)
            return;
        _hasShownFailure = false;
        var master = response.Result;
        var colors =
            await MyResources.LoadClosetItemMasterAsync(cancellationToken)
            ?? throw new InvalidOperationException("The colours of the items are missing.");
        master.Setup(colors, await MyResources.LoadAdjustTransformMasterAsync(cancellationToken));
        cancellationToken.ThrowIfCancellationRequested();
        _lastAvatarMasterDownloadSucceeded = DateTime.UtcNow;
        _master.OnNext(master);
    }

    private async Task<APIResponse<PartsMaster>> FetchMasterAsync(bool requireAll, CancellationToken cancellationToken)
    {
        var response = await avatarRepository.GetMasterAvatarAsync(requireAll, cancellationToken);
        if (response.Ok)
            return response;
        if (Master is null && response.Error.IsServerError && !_hasShownFailure)
        {
            _hasShownFailure = true;
            errorHandler.ThrowError(response.Error);
        }
        else
            errorHandler.LogError(response.Error);
        return response;
    }
}
