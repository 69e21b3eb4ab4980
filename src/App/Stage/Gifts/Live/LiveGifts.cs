namespace Tesmira.Features;

/// <summary>
/// Brings the gifts that a live receives to the stage, each once. The progress is stored, so that an owner whose program
/// restarts gets the long-lived gifts back, and those that had not come to the stage yet.
/// </summary>
public sealed class LiveGifts(
    GiftManagerService giftManagerService,
    LiveService liveService,
    MediaRepository mediaRepository,
    SarnetMotionSyncService stream,
    CollabSyncService collabSyncService,
    UserAvatarService userAvatarService,
    AppDataHolder appDataHolder,
    Preference preference,
    GiftErrorLog errorLog
)
{
    public const float IntervalMediaGiftPolling = 2.5f;

    /// <summary>A request for the live's gifts is given up after this time.</summary>
    private const float RequestTimeoutSeconds = 4 * IntervalMediaGiftPolling;

    /// <summary>Gifts that stay longer than this come back after a restart.</summary>
    private const int LongLivedSeconds = 80_000;

    /// <summary>The media gift ids of the gifts that have not come to the stage yet.</summary>
    private readonly HashSet<int> _waiting = [];

    /// <summary>How many gifts of each icon have come down where the stage could not be seen.</summary>
    private readonly Dictionary<string, int> _fallenElsewhere = [];
    private readonly AsyncLock _following = new();
    private List<MGift>? _master;
    private int _lastMediaGiftId;
    private int _lastAccessGiftId;
    private bool _mustRestore;
    private CancellationTokenSource? _polling;

    /// <summary>Whether a draw is being revealed. Meanwhile no new list of gifts is loaded, because that clears the stage.</summary>
    public bool IsRevealing { get; set; }

    /// <summary>How many items the user has drawn in this live.</summary>
    public int GachaCountInMedia { get; private set; }

    private GiftManager Manager => giftManagerService.GiftManager!;

    private bool IsOwner =>
        !stream.IsViewer && !collabSyncService.GuestMode.CurrentValue && appDataHolder.PumloId == liveService.MediaOwnerPumloId.Value;

    /// <summary>Follows the gifts of each live from its start to its end, until the token is cancelled.</summary>
    public void Follow(CancellationToken lifetime)
    {
        liveService
            .MediaId.Select(static mediaId => mediaId > 0)
            .DistinctUntilChanged()
            .SkipWhile(static isLive => !isLive)
            .Subscribe(isLive => _following.RunAsync(_ => FollowLiveAsync(isLive, lifetime), lifetime).Forget())
            .RegisterTo(lifetime);
        lifetime.Register(() => CancellationTokenSourceHelper.SafeRelease(ref _polling));
    }

    public void CountGacha(int items)
    {
        GachaCountInMedia += items;
        preference.SetInt(PreferenceKey.GachaCountInMedia, GachaCountInMedia);
    }

    /// <summary>Everybody has seen these gifts fall, so they don't fall on the stage as well. Those that stay or do something still come.</summary>
    public void TakeAsFallen(GiftHighlight gift) =>
        _fallenElsewhere[gift.GiftIconUrl] = _fallenElsewhere.GetValueOrDefault(gift.GiftIconUrl) + gift.Amount;

    private async Task FollowLiveAsync(bool isLive, CancellationToken lifetime)
    {
        CancellationTokenSourceHelper.SafeRelease(ref _polling);
        if (!isLive && GachaCountInMedia > 0)
            userAvatarService.RefreshAsync(lifetime).Forget();
        // The live's id changes before its owner is known, so this waits until later in the frame.
        await App.Frame.Yield(Stage.PreLate, lifetime);
        await Manager.DeInit(isGiftInitializing: false, lifetime);
        if (isLive)
            Begin(liveService.MediaId.Value, CancellationTokenSourceHelper.Recreate(ref _polling));
    }

    private void Begin(int mediaId, CancellationToken cancel)
    {
        // Servers whose database was lost begin again with the same ids, but not at the same time.
        var closeTime = liveService.OnAirMedia?.CloseTime ?? "";
        var isResumed =
            IsOwner && preference.GetInt(PreferenceKey.LastMediaId) == mediaId && preference.GetString(PreferenceKey.LastMediaCloseTime) == closeTime;
        if (IsOwner && !isResumed)
        {
            preference.SetInt(PreferenceKey.LastMediaId, mediaId);
            preference.SetString(PreferenceKey.LastMediaCloseTime, closeTime);
            preference.SetInt(PreferenceKey.LastMediaGiftId, 0);
            preference.DeleteKey(PreferenceKey.WaitingMediaGiftIds);
            preference.SetInt(PreferenceKey.GachaCountInMedia, 0);
        }
        GachaCountInMedia = isResumed ? preference.GetInt(PreferenceKey.GachaCountInMedia) : 0;
        // Makes the next tick load the list of gifts again, and read the stored progress of this live.
        _master = null;
        _waiting.Clear();
        _fallenElsewhere.Clear();
        if (isResumed)
            _waiting.UnionWith(preference.GetJson<StoredList<int>>(PreferenceKey.WaitingMediaGiftIds)?.Target ?? []);
        errorLog.Clear();
        PollAsync(cancel).Forget();
    }

    private async Task PollAsync(CancellationToken cancel)
    {
        while (true)
        {
            await App.Frame.Delay(IntervalMediaGiftPolling, cancel);
            try
            {
                if (liveService.IsOnAir)
                    await TickAsync(cancel);
            }
            catch (Exception error) when (!cancel.IsCancellationRequested)
            {
                errorLog.SendOnce(_lastAccessGiftId, GiftLoadErrorType.Unknown, error);
            }
        }
    }

    private async Task TickAsync(CancellationToken cancel)
    {
        // The manager may only have the list for the gacha, with which it would skip every paid gift as unknown.
        if (!IsRevealing && (_master is null || !Manager.IsInitialized() || liveService.LoadFailedGiftId.Value > 0))
            await InitializeAsync(cancel);
        if (_master is null || Manager.IsPause || !IsOwner)
            return;

        using var requestCancel = CancellationTokenSource.CreateLinkedTokenSource(cancel);
        var request = mediaRepository.MediaGiftAsync(liveService.MediaId.Value, _mustRestore ? 0 : _lastMediaGiftId, limit: 0, requestCancel.Token);
        if (!await request.Within(RequestTimeoutSeconds, cancel))
            requestCancel.Cancel();
        else if (await request is [_, ..] gifts && Manager.IsInitialized())
            SpawnMediaGifts(gifts, _master);
    }

    private async Task InitializeAsync(CancellationToken cancel)
    {
        var master = await Manager.GetGiftMasterAsync(liveService.MediaId.Value, cancel);
        cancel.ThrowIfCancellationRequested();
        if (IsRevealing)
            return;
        // Init ends a pause, so it is restored below.
        var wasPaused = Manager.IsPause;
        _master = master;
        var failed = Manager.Init(master);
        if (failed > 0)
            errorLog.SendGiftLoadErrorLog(failed, GiftLoadErrorType.Load, $"Load Failed Gift Id:{failed}");
        Manager.SetPauseState(wasPaused);
        _lastMediaGiftId = IsOwner ? preference.GetInt(PreferenceKey.LastMediaGiftId) : 0;
        _mustRestore = _lastMediaGiftId > 0;
    }

    /// <summary>Spawns without waiting, so that no gift waits for the download of another.</summary>
    private void SpawnMediaGifts(List<MediaGift> gifts, List<MGift> master)
    {
        foreach (var gift in gifts.Where(gift => _mustRestore || gift.MediaGiftId > _lastMediaGiftId))
        {
            _lastAccessGiftId = gift.GiftId;
            Manager.CountReceivedGiftNumBySender(gift);
            var kind = master.FirstOrDefault(kind => kind.Id == gift.GiftId);
            if (
                (gift.MediaGiftId > _lastMediaGiftId && !HasFallen(kind))
                || _waiting.Contains(gift.MediaGiftId)
                || kind?.MobileExpireSecond > LongLivedSeconds
            )
                SpawnAsync(gift, Manager.GetGiftManagerSpawnCancelToken()).Forget();
            _lastMediaGiftId = Math.Max(_lastMediaGiftId, gift.MediaGiftId);
        }
        _mustRestore = false;
        StoreProgress();
    }

    private bool HasFallen(MGift? kind)
    {
        if (kind is not { FallsOnHead: true } || _fallenElsewhere.GetValueOrDefault(kind.IconUrl) == 0)
            return false;
        _fallenElsewhere[kind.IconUrl]--;
        return true;
    }

    private async Task SpawnAsync(MediaGift gift, CancellationToken cancel)
    {
        _waiting.Add(gift.MediaGiftId);
        try
        {
            await Manager.Spawn(GiftMotion.Create(gift), waitOnlyLoadGift: false, cancel);
        }
        catch (OperationCanceledException) when (!cancel.IsCancellationRequested)
        {
            // The gift cannot be shown.
        }
        _waiting.Remove(gift.MediaGiftId);
        StoreProgress();
    }

    private void StoreProgress()
    {
        preference.SetJson(PreferenceKey.WaitingMediaGiftIds, new StoredList<int>([.. _waiting]));
        preference.SetInt(PreferenceKey.LastMediaGiftId, _lastMediaGiftId);
    }
}
