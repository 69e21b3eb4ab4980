namespace Tesmira.Features;

/// <summary>The state of the live that the user hosts, joins or watches, for all other features. It makes no decisions.</summary>
public sealed class LiveService(
    NativeEventInputBroadcaster host,
    LiveMetricsService liveMetricsService,
    MediaRepository mediaRepository,
    LiveLoudness loudness,
    Container container
) : IDisposable
{
    /// <summary>Guests and viewers learn of a game's end and of the next one from two statuses, which come once a second.</summary>
    public static readonly TimeSpan TimeBetweenGames = TimeSpan.FromSeconds(1.2);

    private readonly ReactiveProperty<Media?> _onAirMedia = new();
    private readonly ReactiveProperty<LiveGame?> _playingLiveGame = new();
    private readonly Subject<IReadOnlyList<CollabUser>> _collabUsersChanged = new();
    private readonly SerialDisposable _polling = new();
    private int _statusesToIgnore;

    /// <summary>The user whose request to join was answered last.</summary>
    private string? _justAnswered;

    /// <summary>In how many statuses their request is ignored, since those may have been sent before the answer.</summary>
    private int _statusesBeforeAnswer;

    /// <summary>0 without a live.</summary>
    public ReactiveProperty<int> MediaId { get; } = new();

    /// <summary>The live that the servers are about to put on air for the user; 0 without one.</summary>
    public int StartingMediaId { get; set; }

    /// <summary>Null without a live.</summary>
    public ReactiveProperty<string?> MediaOwnerPumloId { get; } = new();
    public ReactiveProperty<string> Title { get; } = new("");
    public ReactiveProperty<int> LiveTopicId { get; } = new();
    public ReactiveProperty<int> ViewCount { get; } = new();
    public ReactiveProperty<int> LikeCount { get; } = new();
    public ReactiveProperty<bool> CustomRtmp { get; } = new();
    public ReactiveProperty<bool> IsClientRendering { get; } = new();
    public ReactiveProperty<bool> IsAvailableCrRtmpSwitch { get; } = new();
    public ReactiveProperty<bool> IsModerator { get; } = new();
    public ReactiveProperty<BroadcasterEvent?> BroadcasterEvent { get; } = new();
    public ReactiveProperty<BroadcasterEventResult?> BroadcasterEventResult { get; } = new();
    public ReactiveProperty<Share?> Share { get; } = new();
    public ReactiveProperty<UserRank?> UserRank { get; } = new();
    public ReactiveProperty<MissionGroup?> MissionGroup { get; } = new();

    /// <summary>The type with which a PC live was created, which an edit must not change; null for the type in the configuration.</summary>
    public StreamingType? StreamingType { get; set; }

    /// <summary>Whether nobody but the owner sees the live.</summary>
    public bool IsTest => StreamingType == Core.StreamingType.Debug;

    public bool IsFirstLive { get; set; }

    public ReactiveProperty<bool> WillStopLive { get; } = new();

    /// <summary>The gift that failed to load; anything but 0 ends the live.</summary>
    public ReactiveProperty<int> LoadFailedGiftId { get; } = new();

    public Media? OnAirMedia => _onAirMedia.Value;
    public bool IsOnAir => _onAirMedia.Value is not null;
    public Observable<bool> IsOnAirObservable => _onAirMedia.Select(static media => media is not null);

    /// <summary>True until the program has checked whether an earlier run left a live on air.</summary>
    public bool ShouldCheckPendingLive { get; private set; } = true;

    // Guests

    /// <summary>Whether the live takes guests at all.</summary>
    public ReactiveProperty<bool> CollabAvailable { get; } = new();
    public ReactiveProperty<bool> IsUnavailableCollab { get; } = new();

    /// <summary>Whether a live may have 99 guests.</summary>
    public ReactiveProperty<bool> IsAvailableAprilFool { get; } = new();

    /// <summary>The maximum number of guests in this live.</summary>
    public ReactiveProperty<int> CollabSettingNum { get; } = new(1);

    /// <summary>The maximum number of guests that the settings show while it is being edited.</summary>
    public ReactiveProperty<int> EditCollabSettingNum { get; } = new(1);
    public ReactiveProperty<int> CollabAcceptanceType { get; } = new(Media.CollabAcceptanceTypeRandom);
    public ReactiveProperty<CollabGuestState> CollabGuestState { get; } = new();

    /// <summary>Requests to join as a guest. Each is repeated with every status until it is answered.</summary>
    public Subject<CollabRequest> CollabRequest { get; } = new();

    /// <summary>All open requests to join as a guest.</summary>
    public ReactiveProperty<IReadOnlyList<CollabRequest>> CollabRequests { get; } = new([]);

    /// <summary>In the order in which they stand. The list is replaced, never changed.</summary>
    public IReadOnlyList<CollabUser> CollabUsers
    {
        get;
        set
        {
            var wasEmpty = field.Count == 0;
            field = value;
            if (!wasEmpty || value.Count > 0)
                _collabUsersChanged.OnNext(value);
        }
    } = [];

    /// <summary>Emits at the end of a frame in which the guests were set; they may be the same as before.</summary>
    public Observable<IReadOnlyList<CollabUser>> CollabUsersChanged => field ??= _collabUsersChanged.LastOfFrame().Share();

    // Games

    public ReactiveProperty<bool> IsAvailableLiveGame { get; } = new();

    /// <summary>While no game runs this is null, or a game with the id 0.</summary>
    public ReadOnlyReactiveProperty<LiveGame?> PlayingLiveGame => _playingLiveGame;
    public int PlayingLiveGameId => _playingLiveGame.Value?.GameId ?? 0;
    public LiveGameType PlayingLiveGameType => _playingLiveGame.Value?.Type ?? default;
    public LiveGameUiType PlayingLiveGameUiType => _playingLiveGame.Value?.UiType ?? default;

    /// <summary>To be started as soon as the live is on air.</summary>
    public LiveGameForPrepare? AutoStartLiveGame { get; set; }

    /// <summary>Whether to ignore the game in a received status, which may be older than the change that was made here.</summary>
    public bool ShouldIgnoreSetPlayingLiveGame => _statusesToIgnore > 0;

    // Voices

    /// <summary>How loud the user speaks during a live, in percent; -1 while the microphone is muted.</summary>
    public Observable<int> LoudnessMeterPercentage => loudness.OwnPercentage;

    public LoudnessWithVersion GetLoudnessPercentage(string userId) => loudness.Of(userId);

    public void MarkAsPendingLiveChecked() => ShouldCheckPendingLive = false;

    public bool IsIncludeInCollabUsers(string? meId) => !string.IsNullOrEmpty(meId) && CollabUsers.Any(guest => guest.PumloId == meId);

    /// <summary>Takes the open requests to join from a status, except one that was answered after the servers had sent it.</summary>
    public void SetCollabRequests(IReadOnlyList<CollabRequest> requests)
    {
        if (_statusesBeforeAnswer > 0)
        {
            _statusesBeforeAnswer--;
            requests = [.. requests.Where(request => request.PumloId != _justAnswered)];
        }
        CollabRequests.Value = requests;
        foreach (var request in requests)
            CollabRequest.OnNext(request);
    }

    /// <summary>Removes a request that has been answered.</summary>
    public void EndCollabRequest(CollabRequest request)
    {
        _justAnswered = request.PumloId;
        // The one that the view has requested, and the one that the host pushes.
        _statusesBeforeAnswer = 2;
        CollabRequests.Value = [.. CollabRequests.Value.Where(other => other.PumloId != request.PumloId)];
    }

    public void UpdateMetricsIsCollabGuest(bool isCollabGuest) => liveMetricsService.UpdateIsCollabGuest(isCollabGuest);

    /// <summary>Ignores the game in the next two statuses, which may be older: the one that was requested and the one that the host pushes.</summary>
    public void IgnoreNextSetPlayingLiveGame() => _statusesToIgnore = 2;

    /// <summary>To be called when one of the older statuses has arrived.</summary>
    public void ClearIgnoreSetPlayingLiveGame() => _statusesToIgnore--;

    /// <summary>Whether another game follows the one that has quit. One that quits before it begins to load is null, and is still the live's game.</summary>
    public bool HasReplaced(LiveGame? quit) => quit is not null && PlayingLiveGameId > 0 && PlayingLiveGameId != quit.GameId;

    /// <summary>Does nothing when the game is the same as before.</summary>
    public void SetPlayingLiveGame(LiveGame? liveGame)
    {
        if (liveGame is not null && liveGame.GameId == _playingLiveGame.Value?.GameId)
            return;
        liveMetricsService.UpdateLiveGame(liveGame);
        _playingLiveGame.Value = liveGame;
    }

    public void SetOnAirMedia(Media? media) => _onAirMedia.Value = media;

    /// <summary>Adopts the data of a live that begins; null resets it when the live is over.</summary>
    public void SetMediaForLiveStart(Media? media)
    {
        liveMetricsService.Update(media);
        _onAirMedia.Value = media;
        MediaId.Value = media?.MediaId ?? 0;
        LoadFailedGiftId.Value = 0;
        ViewCount.Value = media?.WatchCount ?? 0;
        LikeCount.Value = media?.Likes ?? 0;
        CollabAvailable.Value = media?.Collab.GuestsLimit > 0;
        EditCollabSettingNum.Value = media?.Collab.GuestsLimit ?? 1;
        CollabSettingNum.Value = media?.Collab.GuestsLimit ?? 1;
        CollabAcceptanceType.Value = media?.CollabAcceptanceType ?? Media.CollabAcceptanceTypeRandom;
        CollabRequests.Value = [];
        CollabUsers = media?.Collab.Guests ?? [];
        CustomRtmp.Value = media?.IsCustomRtmp == true;
        IsClientRendering.Value = media?.IsBroadcastingMethodCr == true;
        Title.Value = media?.Title ?? "";
        BroadcasterEvent.Value = null;
        BroadcasterEventResult.Value = null;
        MissionGroup.Value = null;
        LiveTopicId.Value = media?.LiveTopicId ?? 0;
        _statusesToIgnore = 0;
        if (media is null)
        {
            AutoStartLiveGame = null;
            StreamingType = null;
        }
        // Last: a viewer's window waits for the owner, and then reads the values above.
        MediaOwnerPumloId.Value = media?.MediaStreamers.FirstOrDefault()?.PumloId;
    }

    /// <summary>The live has changed between motion and video.</summary>
    public void SetMediaForLiveSwitch(Media? media)
    {
        if (media is null || OnAirMedia is not { } before)
            return;
        _onAirMedia.Value = before with { BroadcastingMethod = media.BroadcastingMethod };
        IsClientRendering.Value = media.IsBroadcastingMethodCr;
    }

    /// <summary>Follows the live's status, its voices and the host's comment commands, until <see cref="StopMediaPolling"/>.</summary>
    /// <param name="isViewer">A viewer of a motion stream never polls: the host pushes the status.</param>
    /// <param name="mediaId">Without one nothing starts.</param>
    /// <param name="mediaCallback">Receives the live's current data. Returns true if that becomes the media on air.</param>
    /// <param name="statusCallback">Receives the whole status, unless <paramref name="mediaCallback"/> has stopped the polling.</param>
    /// <param name="errorCallback">Receives the error of each status that couldn't be fetched.</param>
    public void StartMediaPolling(
        bool isViewer,
        int mediaId,
        Func<Media, bool> mediaCallback,
        Action<LiveStatus> statusCallback,
        Action<PumloError>? errorCallback
    )
    {
        if (mediaId < 1)
            return;
        // Both depend on this service, so they can't be injected through its constructor.
        var motion = container.Resolve<ElasticMotionSyncService>();
        var commands = container.Resolve<CommentCommandService>();
        var subscriptions = new CompositeDisposable();
        _polling.Disposable = subscriptions;
        subscriptions.Add(
            new LiveStatusPoll(mediaRepository, mediaId, HandleStatus, errorCallback).Start(
                host,
                canPoll: () => !(isViewer && IsClientRendering.Value)
            )
        );
        subscriptions.Add(loudness.Follow(this, motion));
        subscriptions.Add(
            host.NativeEventInputCommentCommand.Where(static input => input.EventAction == NativeEventInput.Action.Notify)
                .Subscribe(input => commands.EvaluateCommand(input.Param.GetValueOrDefault("message") as string, isViewer: true))
        );

        void HandleStatus(LiveStatus status)
        {
            liveMetricsService.Update(status.Media);
            if (mediaCallback(status.Media))
                _onAirMedia.Value = status.Media;
            if (!subscriptions.IsDisposed)
                statusCallback(status);
        }
    }

    public void StopMediaPolling() => _polling.Disposable = null;

    public void Dispose() => StopMediaPolling();
}
