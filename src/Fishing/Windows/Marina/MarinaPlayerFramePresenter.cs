/*
 * Gathers the state of all seats and hands it to MarinaPlayerFrame. Initialize subscribes to every
 * source that matters here, and each signal leads to the same full rebuild in UpdateFrames, so no
 * handler needs to know what has changed. It also writes the number of existing players to a
 * synchronized value, whose changes are themselves one of the signals.
 */
namespace Tesmira.Fishing;

/// <summary>Keeps the plates of the seats in step with who is aboard, their levels, wins and boosts.</summary>
[Needs(typeof(MarinaPlayerFrame))]
public sealed class MarinaPlayerFramePresenter : Component
{
    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly PlayerAvatars _playerAvatars;

    [Inject]
    private readonly PlayerStatusManager _playerStatusManager;

    [Inject]
    private readonly VodoItemManager _itemManager;

    [Inject]
    private readonly MarinaDataRepository _repository;

    public void Initialize()
    {
        var count = _repository.SynchronizedActivePlayerCount;
        // The prepended value is ignored; it only makes the count be written once on subscribing,
        // before anyone has left.
        _playerAvatars.PlayerExit.Prepend("").Subscribe(_ => count.SetValue(_playerManager.GetExistingPlayers().Count)).AddTo(this);
        count.GetReactivePropertyForAll().Subscribe(_ => UpdateFrames()).AddTo(this);
        _playerManager.PlayersChange.Subscribe(_ => UpdateFrames()).AddTo(this);
        _playerStatusManager.GetAllPlayerStatus().Subscribe(_ => UpdateFrames()).AddTo(this);
        _itemManager.OnChanged.Subscribe(_ => UpdateFrames()).AddTo(this);
    }

    private void UpdateFrames()
    {
        var frames = Owner.Require<MarinaPlayerFrame>();
        // New arrays on each call, since the frame keeps them and compares the next ones with
        // them. Seats nobody fills stay false and 0.
        var isTaken = new bool[MarinaAvatarView.MaxAvatarNum];
        var levels = new int[MarinaAvatarView.MaxAvatarNum];
        var wins = new int[MarinaAvatarView.MaxAvatarNum];
        foreach (var id in _playerManager.GetMarinaPlayersPumloIds())
            if (_playerManager.GetPlayerSlotNum(id) is >= 0 and < MarinaAvatarView.MaxAvatarNum and var slot)
            {
                // Players whose slot is outside the seats, such as -1, are skipped. One without a
                // status yet counts as having 0 wins.
                isTaken[slot] = true;
                levels[slot] = _playerManager.GetUserLevelById(id).CurrentValue;
                wins[slot] = _playerStatusManager.GetPlayerStatus(id).CurrentValue?.Win ?? 0;
                frames.SetName(slot, _playerManager.GetNickName(id));
                frames.SetActiveExp(slot, _itemManager.GetTotalEffect(id, APIResponseItemType.ExpBoost));
            }
        frames.UpdateActiveFrame(isTaken, levels, wins);
    }
}
