namespace Tesmira.Fishing;

/// <summary>A bet, with how it compares to the one chosen before.</summary>
public readonly record struct BetEntity(int BetId, long BetCost, long OldBetCost, long MaxBetCost, float BossGaugeRatio)
{
    public bool IsUpBetCost => OldBetCost < BetCost;
    public bool IsDownBetCost => BetCost < OldBetCost;

    /// <summary>True only for the change that reaches the highest bet.</summary>
    public bool IsMaxBetCost => BetCost != OldBetCost && BetCost == MaxBetCost;
}

/// <summary>The bets that a spot offers and the one that each player has chosen. Viewers see the owner's.</summary>
public sealed class BetManager(PlayerManager playerManager, VodoAPIAdapter apiAdapter) : IDisposable
{
    private readonly ReactiveProperty<List<Bet>?> _betList = new();
    private readonly ReactiveProperty<int> _currentBetId = new();
    private readonly ReactiveProperty<bool> _isFreeBet = new();
    private readonly ReactiveProperty<BetEntity> _changeBet = new(default, equalityComparer: null);
    private readonly Subject<(string PumloId, BetEntity Bet)> _changeBetByOthers = new();
    private readonly Dictionary<string, int> _prevBetIds = [];
    private readonly CompositeDisposable _disposables = [];
    private SynchronizedValue<List<Bet>?>? _sharedList;

    public ReadOnlyReactiveProperty<int> CurrentBetId => _currentBetId;
    public BetEntity CurrentBet => GetBetById(_currentBetId.Value, _currentBetId.Value);
    public ReadOnlyReactiveProperty<List<Bet>?> BetListOfPlayer => _betList;
    public bool IsFreeBet => _isFreeBet.Value;
    public Observable<bool> OnChangeFreeBet => _isFreeBet;
    public Observable<BetEntity> OnChangeBet => _changeBet;
    public Observable<(string PumloId, BetEntity Bet)> OnChangeBetByOthers => _changeBetByOthers;

    private int CurrentIndex => _betList.Value?.FindIndex(bet => bet.BetId == _currentBetId.Value) ?? -1;

    /// <summary>Shares the bets. A player's own choice applies at once, without a round trip through the owner's device.</summary>
    public void Initialize()
    {
        _sharedList = Share("BetManager_betList", _betList);
        Share("BetManager_freeBet", _isFreeBet);
        Share("BetManager_currentBetId", _currentBetId)
            .OnAnyReactivePropertyChanged()
            .Subscribe(change => OnSharedBetId(change.Item1, change.Item2))
            .AddTo(_disposables);
        _currentBetId
            // A spot's first bet is compared to itself, so that it counts as no change.
            .Prepend(0)
            .Pairwise()
            .Subscribe(ids => _changeBet.OnNext(GetBetById(ids.Current, ids.Previous == 0 ? ids.Current : ids.Previous)))
            .AddTo(_disposables);
    }

    public BetEntity UpBet() => Choose(count => (CurrentIndex + 1) % count);

    public BetEntity DownBet() => Choose(count => CurrentIndex > 0 ? CurrentIndex - 1 : count - 1);

    public BetEntity MaxBet() => Choose(count => count - 1);

    /// <summary>Loads the spot's current bets. Without an id the first one is chosen.</summary>
    public async Task Load(int initialBetId, CancellationToken cancel)
    {
        var bets = await Fetch(apiAdapter, cancel);
        UpdateBetList(bets, initialBetId >= 1 ? initialBetId : bets.FirstOrDefault()?.BetId ?? 0);
    }

    /// <summary>Loads the spot's current bets, without asking the user if the call fails. The bet that is chosen by then stays.</summary>
    public async Task Refresh(CancellationToken cancel) => UpdateBetList(await Fetch(apiAdapter.Quietly, cancel), _currentBetId.Value);

    /// <summary>An id that the list lacks chooses the highest bet.</summary>
    public void UpdateBetList(List<Bet> betList, int initialBetId)
    {
        if (playerManager.IsAudience)
            return;
        _betList.Value = betList;
        _currentBetId.Value = betList.Exists(bet => bet.BetId == initialBetId) ? initialBetId : betList.LastOrDefault()?.BetId ?? 0;
    }

    public void ResetBetList()
    {
        _prevBetIds.Clear();
        if (playerManager.IsPlayer)
        {
            _betList.Value = null;
            _currentBetId.Value = 0;
        }
    }

    public void SetFreeBet(bool isFree)
    {
        if (playerManager.IsPlayer)
            _isFreeBet.Value = isFree;
    }

    public BetEntity GetBetById(int newBetId, int oldBetId) => EntityOf(_betList.Value, newBetId, oldBetId);

    public void Dispose() => _disposables.Clear();

    private async Task<List<Bet>> Fetch(VodoAPIAdapter api, CancellationToken cancel) =>
        (await api.GetUserBetList(playerManager.GetMonitorPlayer()!.LocationId, cancel)).UserBetList ?? [];

    private static BetEntity EntityOf(List<Bet>? bets, int newBetId, int oldBetId)
    {
        if (bets is null)
            return default;
        var chosen = bets.Find(bet => bet.BetId == newBetId);
        var old = bets.Find(bet => bet.BetId == oldBetId);
        return new(newBetId, chosen?.Cost ?? 0, old?.Cost ?? 0, bets.LastOrDefault()?.Cost ?? 0, chosen?.BossGaugeRatio ?? 0);
    }

    private SynchronizedValue<T> Share<T>(string key, ReactiveProperty<T> local)
    {
        var shared = new SynchronizedValue<T>(key, isRemained: true, allowViewerSending: false, local.Value);
        _disposables.Add(
            playerManager.IsPlayer ? local.Subscribe(shared.SetValue) : shared.GetReactivePropertyOfHost().Subscribe(value => local.Value = value)
        );
        return shared;
    }

    private BetEntity Choose(Func<int, int> indexOfCount)
    {
        if (playerManager.IsPlayer && _betList.Value is { Count: > 0 } bets)
            _currentBetId.Value = bets[indexOfCount(bets.Count)].BetId;
        return CurrentBet;
    }

    private void OnSharedBetId(string pumloId, int betId)
    {
        var old = _prevBetIds.GetValueOrDefault(pumloId);
        _prevBetIds[pumloId] = betId;
        if (old != 0 && betId != 0 && old != betId && pumloId != playerManager.GetMonitorPlayerPumloId())
            _changeBetByOthers.OnNext((pumloId, EntityOf(_sharedList!.GetReactivePropertySpecifiedByPumloId(pumloId).CurrentValue, betId, old)));
    }
}
