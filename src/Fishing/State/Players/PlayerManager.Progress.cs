/*
 * Keeps four numbers for each player: level, exp, exp needed and the next reward medal. The
 * setters write them locally and, for the user's own id, also publish them once ShareProgress has
 * run. Initialize calls it, and it sends what was set earlier too. The getters return the property
 * into which later values are written, whether they come from this device or another.
 */
namespace Tesmira.Fishing;

// Each player's level, and what they need for the next one.
public sealed partial class PlayerManager
{
    private readonly PlayerValue<int> _level = new("PlayerManager_Level", communicator);
    private readonly PlayerValue<long> _exp = new("PlayerManager_Exp", communicator);
    private readonly PlayerValue<long> _needExp = new("PlayerManager_NeedExp", communicator);
    private readonly PlayerValue<long> _nextRewardMedal = new("PlayerManager_RewardMedal", communicator);

    public void SetUserLevel(string pumloId, int level) => _level.Set(pumloId, level);

    public void SetUserExp(string pumloId, long exp) => _exp.Set(pumloId, exp);

    public void SetUserNeedExp(string pumloId, long exp) => _needExp.Set(pumloId, exp);

    public void SetNextRewardMedal(string pumloId, long medal) => _nextRewardMedal.Set(pumloId, medal);

    public void SetProgress(string pumloId, int level, long exp, long needExp, long nextRewardMedal)
    {
        SetUserNeedExp(pumloId, needExp);
        SetUserExp(pumloId, exp);
        // The level follows both exp values, so a subscriber that reacts to a new level already
        // reads the exp that belongs to it.
        SetUserLevel(pumloId, level);
        SetNextRewardMedal(pumloId, nextRewardMedal);
    }

    /// <summary>Stores the user's own progress from a response.</summary>
    public void SetProgress(GetUserResponse user)
    {
        // Without LevelInfo nothing is written, and the earlier numbers stay.
        if (user.LevelInfo is { } level)
            SetProgress(GetSelfVodoPlayerPumloId(), level.Level, level.Exp, level.NeedExp, level.NextLevelRewardMedal);
    }

    /// <summary>
    /// A player nothing is known of yet gets a property holding 0, so callers can subscribe before
    /// the first value arrives.
    /// </summary>
    public ReadOnlyReactiveProperty<int> GetUserLevelById(string pumloId) => _level.Of(pumloId);

    public ReadOnlyReactiveProperty<long> GetUserExpById(string pumloId) => _exp.Of(pumloId);

    public ReadOnlyReactiveProperty<long> GetUserNeedExpById(string pumloId) => _needExp.Of(pumloId);

    public ReadOnlyReactiveProperty<long> GetUserNextRewardMedalById(string pumloId) => _nextRewardMedal.Of(pumloId);

    /// <summary>Shows the user's own progress to the others, and theirs to the user.</summary>
    private void ShareProgress()
    {
        foreach (var subscription in (IDisposable[])[_needExp.Share(), _nextRewardMedal.Share(), _level.Share(), _exp.Share()])
            _disposables.Add(subscription);
    }
}
