namespace Tesmira.Fishing;

// Detects missing players: by the game server's list during a match, otherwise by their heartbeats.
public sealed partial class PlayerManager
{
    private const int HeartbeatSeconds = 3;
    private const int HeartbeatTimeoutSeconds = 2 * HeartbeatSeconds;

    private readonly ReactiveProperty<bool> _isShowingHostError = new();
    private readonly Dictionary<string, long> _heartbeatTimes = [];

    /// <summary>Whom the game server has listed during this match. Until then they are still loading, and not gone.</summary>
    private readonly HashSet<string> _arrivedPlayers = [];
    private long _checkedAt;
    private IReadOnlyList<string>? _fishingActivePlayerList;
    private GuestErrorComponent[] _disconnectedIcons = [];

    /// <summary>Whether an error covers the screen while the owner's heartbeat is missing.</summary>
    public bool IsShowHostConnectionError { get; set; } = true;
    public ReadOnlyReactiveProperty<bool> IsShowingHostError => _isShowingHostError;

    private static long NowSeconds => (long)App.Time.UnscaledNow;

    public void UpdateFishingActivePlayerList(IReadOnlyList<string> players)
    {
        _fishingActivePlayerList = players;
        _arrivedPlayers.UnionWith(players);
    }

    public void FindAndCacheDisconnectedIcon() =>
        _disconnectedIcons = resourceManager.InternalParentObject.OrNull() is { Parent: { } root }
            ? [.. root.GetAllBelow<GuestErrorComponent>(inactiveToo: true)]
            : [];

    public void ResetUserDisconnectedIcon()
    {
        foreach (var icon in _disconnectedIcons)
            if (icon != null)
                icon.Owner.Active = false;
    }

    public void ShowOrHideUserDisconnected(string pumloId, bool isLocation)
    {
        // Searched each time, because icons come and go with their screens, and players are seldom missing.
        FindAndCacheDisconnectedIcon();
        var slot = GetPlayerSlotNum(pumloId);
        foreach (var icon in _disconnectedIcons.Where(icon => icon.IsLocation == isLocation && icon.PlayerIndex == slot))
            icon.Owner.Active = true;
    }

    private void WatchPresence()
    {
        var heartbeat = new SynchronizedValue<long>("PlayerManager_HeartBeat", isRemained: false, allowViewerSending: false, 0);
        var lastBeats = new Dictionary<string, long>();
        heartbeat.OnAnyReactivePropertyChanged().Subscribe(beat => OnHeartbeat(beat.Item1, beat.Item2)).AddTo(_disposables);
        heartbeat.SetValue(0);
        Observable
            .Interval(TimeSpan.FromSeconds(HeartbeatSeconds))
            .Subscribe(_ => heartbeat.SetValue(DateTimeOffset.UtcNow.ToUnixTimeSeconds()))
            .AddTo(_disposables);
        Observable.Interval(TimeSpan.FromSeconds(1)).Where(_ => GetIsPlayerReady()).Subscribe(_ => CheckPresence()).AddTo(_disposables);

        void OnHeartbeat(string sender, long beat)
        {
            // The heartbeat of one player also delivers the last ones of the others again.
            if (!lastBeats.TryGetValue(sender, out var last) || last != beat)
            {
                lastBeats[sender] = beat;
                _heartbeatTimes[sender] = NowSeconds;
            }
        }
    }

    private void CheckPresence()
    {
        ResetUserDisconnectedIcon();
        CompensateOwnStall();
        if (_player?.MatchStatus != MatchStatus.Exist)
        {
            _fishingActivePlayerList = null;
            _arrivedPlayers.Clear();
        }
        var active = _fishingActivePlayerList;
        var isOnWater = GetMonitorPlayer() is { } watched && IsFishingStatus(watched.MatchStatus);
        foreach (var player in _players)
        {
            var id = player.PumloId;
            var hasArrived = active is not null && _arrivedPlayers.Contains(id);
            // Players who joined during a match only watch it: the game server doesn't know them, and they send no heartbeats.
            if (isOnWater && player.MatchStatus == MatchStatus.None)
                continue;
            if (player.MatchStatus == MatchStatus.InActive || IsOwnSelfVodoPlayerPumloId(id) || (!hasArrived && !_heartbeatTimes.ContainsKey(id)))
                continue;
            var isMissing = hasArrived ? !active!.Contains(id) : _heartbeatTimes[id] + HeartbeatTimeoutSeconds < NowSeconds;
            if (isMissing)
                ShowOrHideUserDisconnected(id, isLocation: isOnWater);
            if (id == GetHostVodoPumloId() && (!isMissing || active is not null || IsShowHostConnectionError))
                _isShowingHostError.Value = isMissing;
        }
    }

    /// <summary>While this device loads something large or is offline, it gets no heartbeats. That time doesn't count against the others.</summary>
    private void CompensateOwnStall()
    {
        var now = NowSeconds;
        var standstill = now - _checkedAt - (stream.WebSocketConnected.CurrentValue ? 1 : 0);
        _checkedAt = now;
        if (standstill <= 0)
            return;
        foreach (var (id, lastBeat) in _heartbeatTimes.ToArray())
            _heartbeatTimes[id] = Math.Min(now, lastBeat + standstill);
    }
}
