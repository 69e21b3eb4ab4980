namespace Tesmira.Fishing;

public readonly record struct BossBoostEntity(long BossBoost, long Diff);

/// <summary>Keeps each spot's boss boost. The footer shows the one that was set last.</summary>
public sealed class BossBoostManager
{
    /// <summary>The largest boost that is displayed, as "x999t".</summary>
    public const long DisplayMax = 999_000_000_000_000;

    private readonly Dictionary<int, BossBoostEntity> _boosts = [];
    private readonly ReactiveProperty<long> _display = new();

    /// <summary>Lets the next <see cref="SetEntityForReset"/> through.</summary>
    public bool EnableReset { private get; set; }
    public Observable<long> DisplayBossBoostObservable => _display.Skip(1);

    public void SetEntity(int locationId, BossBoostInfo bossBoostInfo, bool reflectImmediately = true)
    {
        _boosts[locationId] = new(bossBoostInfo.BossBoost, bossBoostInfo.Diff);
        if (reflectImmediately)
            _display.Value = Math.Min(_boosts[locationId].BossBoost, DisplayMax);
    }

    public void SetEntityForReset(int locationId, BossBoostInfo bossBoostInfo)
    {
        if (EnableReset)
            SetEntity(locationId, bossBoostInfo);
        EnableReset = false;
    }
}

/// <summary>Shows the boss boost in the player's footer.</summary>
public sealed class BossBoostPresenter : Component
{
    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly BossBoostManager _bossBoostManager;

    [Inject]
    private readonly VodoFooter _footer;

    public void Initialize()
    {
        if (_playerManager.IsPlayer)
            _bossBoostManager.DisplayBossBoostObservable.Subscribe(_footer.SetBoost).AddTo(this);
    }
}
