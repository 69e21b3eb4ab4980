using System.Text.Json.Serialization;

namespace Tesmira.LocalServers;

// Levels, which are the ranks of the season, and what they open.
internal sealed partial class Angler
{
    /// <summary>The highest level of any season. What it opened stays open.</summary>
    public int BestLevel { get; set; } = 1;

    [JsonIgnore]
    public LevelRow LevelRow => _tables.Levels[Math.Min(Season.Level, _tables.Levels.Count) - 1];

    /// <summary>What the next level gives to everybody; nothing at the last level.</summary>
    [JsonIgnore]
    public Reward[] NextRewards => _tables.Levels.Find(Season.Level + 1)?.FreeRewards ?? [];

    private LevelRow BestLevelRow => _tables.Levels[Math.Min(BestLevel, _tables.Levels.Count) - 1];

    public bool HasOpened(SpotRow spot) => BestLevel >= spot.Level;

    /// <summary>The lowest bet is available everywhere, so that a guest can fish wherever the owner goes.</summary>
    public IEnumerable<BetRow> BetsAt(SpotRow spot) => _tables.Bets.Where(bet => bet.Level <= BestLevel && bet.Id <= spot.TopBet);

    /// <summary>Gives the rewards of every level that is reached, and returns them.</summary>
    public List<(Reward Reward, bool IsFeatured)> GainExp(long exp)
    {
        var received = new List<(Reward, bool)>();
        Season.Exp += exp;
        while (Season.Exp >= LevelRow.Exp && Season.Level < _tables.Levels.Count)
        {
            Season.Exp -= LevelRow.Exp;
            Season.Level++;
            BestLevel = Math.Max(BestLevel, Season.Level);
            Reward[] rewards = Season.HasPass ? [.. LevelRow.FreeRewards, .. LevelRow.PassRewards] : LevelRow.FreeRewards;
            GiveAll(rewards, "LEVEL");
            received.AddRange(rewards.Select(reward => (reward, LevelRow.Featured)));
        }
        Season.Exp = Math.Min(Season.Exp, LevelRow.Exp);
        return received;
    }

    /// <summary>Gives the pass's rewards for the levels reached so far, and returns them.</summary>
    public List<(Reward Reward, bool IsFeatured)> TakePass()
    {
        Season.HasPass = true;
        var received = _tables.Levels.Take(Season.Level).SelectMany(level => level.PassRewards, (level, reward) => (reward, level.Featured)).ToList();
        GiveAll(received.Select(entry => entry.reward), "SEASON_PASS");
        return received;
    }
}
