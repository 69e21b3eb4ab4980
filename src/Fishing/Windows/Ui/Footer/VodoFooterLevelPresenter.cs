/*
 * Collects level and experience of the monitored player and passes them to the view, first from
 * SetUp and then on every OnUpdateLevel event.
 */
namespace Tesmira.Fishing;

/// <summary>Shows the level of the player whose game this device shows.</summary>
public sealed class VodoFooterLevelPresenter : Component
{
    /// <summary>
    /// Zero means that nothing has been shown yet.
    /// </summary>
    private int _shownLevel;

    [Authored]
    private readonly VodoFooterLevelView _view;

    [Inject]
    private readonly PlayerManager _playerManager;

    public Subject<Unit> OnUpdateLevel { get; } = new();

    public void UpdateLevelView()
    {
        if (_playerManager.GetMonitorPlayer()?.PumloId is not { } id)
            return;
        var level = _playerManager.GetUserLevelById(id).CurrentValue;
        var exp = _playerManager.GetUserExpById(id).CurrentValue;
        var needExp = _playerManager.GetUserNeedExpById(id).CurrentValue;
        // Passes the old and the new level: at first 5 and 5, so nothing seems to rise, then 5 and
        // 6 after a gain.
        _view.UpdateView(_shownLevel == 0 ? level : _shownLevel, level, exp, needExp);
        _shownLevel = level;
    }

    protected override void OnStart() => SetUp().Forget();

    private async Task SetUp()
    {
        await App.Frame.Until(() => _playerManager.GetMonitorPlayer() is not null, Lifetime);
        // Events sent before this point are lost, which the direct update below makes up for.
        OnUpdateLevel.Subscribe(_ => UpdateLevelView()).AddTo(this);
        _view.SetupView(_playerManager.GetMonitorPlayer()!);
        UpdateLevelView();
    }
}
