namespace Tesmira.LocalServers;

// The parts of an angler. They are stored as JSON: rename nothing.

/// <summary>A day or a season, with its number in the <see cref="FishingCalendar"/>.</summary>
internal interface IAnglerPeriod
{
    int Id { get; }
}

/// <summary>What is reset each day.</summary>
internal sealed class AnglerDay : IAnglerPeriod
{
    public int Id { get; init; }
    public bool HasLoggedIn { get; set; }
    public bool HasResetStatus { get; set; }
    public bool HasFished { get; set; }
    public int GaugePushes { get; set; }
    public int InvitationsSent { get; set; }

    /// <summary>The owners on whose boats the collab bonus was used.</summary>
    public HashSet<string> CollabHosts { get; init; } = [];
    public Dictionary<int, int> SalePurchases { get; init; } = [];
}

/// <summary>What is reset each season.</summary>
internal sealed class AnglerSeason : IAnglerPeriod
{
    public int Id { get; set; } = int.MinValue;

    /// <summary>The season that this was before the clock went back.</summary>
    public int LatestId { get; set; } = int.MinValue;
    public int Level { get; set; } = 1;

    /// <summary>Within the level.</summary>
    public long Exp { get; set; }
    public bool HasPass { get; set; }
    public long MedalsWon { get; set; }
    public int CollabPoints { get; set; }
    public int BattleWins { get; set; }

    /// <summary>The fish caught for each event mission.</summary>
    public Dictionary<int, int> Missions { get; init; } = [];
    public Dictionary<int, int> SalePurchases { get; init; } = [];
}

/// <summary>The strengths for team battles: STR, DEX, AGI and LUC.</summary>
internal sealed class BattleStatus
{
    /// <summary>All points, including those that were spent on the strengths.</summary>
    public int Points { get; set; } = 4;
    public int[] Strengths { get; set; } = [1, 1, 1, 1];
    public string Attribute { get; set; } = "ATTRIBUTE_1";
    public int Battles { get; set; }
    public int Wins { get; set; }
    public int Interrupted { get; set; }
    public long LastReset { get; set; }
}

/// <summary>What developer calls have set.</summary>
internal sealed class AnglerDebug
{
    public TimeSpan ClockOffset { get; set; }

    /// <summary>Decides every fight; null leaves it to chance.</summary>
    public bool? LandsFish { get; set; }
    public bool HidesBanners { get; set; }
}

internal sealed class ItemStock
{
    public int Held { get; set; }
    public int InUse { get; set; }

    /// <summary>Catches since one of those in use was last used up.</summary>
    public int Wear { get; set; }
}

internal sealed class SpotProgress
{
    public bool IsUnlockConfirmed { get; set; }
    public long StakedSinceBoss { get; set; }

    /// <summary>The gauge of the matches that this angler hosts here.</summary>
    public int GaugePoints { get; set; }

    /// <summary>Seconds that have passed of a boss phase which was left unfinished.</summary>
    public double BossTimeSpent { get; set; }
}

/// <summary>A fish in the picture book, with the angler's records.</summary>
internal sealed class BookEntry
{
    public int Count { get; set; }
    public int Size { get; set; }
    public int Weight { get; set; }
    public long Medals { get; set; }
    public long FirstCaught { get; init; }
    public bool IsSeen { get; set; }
}

internal sealed record Partner(int Points, DateTimeOffset LastTime);

internal sealed record Present(int Number, Reward Reward, string Reason, DateTimeOffset Time);

/// <summary>An invitation reward that the next login announces, and the name of the invited user who earned it.</summary>
internal sealed record InvitationNotice(Reward Reward, string Nickname);
