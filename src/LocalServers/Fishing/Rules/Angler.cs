using System.Text.Json.Serialization;

namespace Tesmira.LocalServers;

/// <summary>All that the fishing game stores about one user, and the rules by which it changes. It is stored as JSON: rename nothing.</summary>
internal sealed partial class Angler
{
    private const int MaxPresents = 50;
    private const int MaxOtherPeriods = 8;
    private FishingTables _tables = null!;

    public required string Id { get; init; }

    /// <summary>False for somebody who has only been invited.</summary>
    public bool HasPlayed { get; set; }
    public long Medals { get; set; }
    public int Spot { get; set; }
    public int Rod { get; set; }
    public int Boat { get; set; }
    public int Logins { get; set; }
    public AnglerDay Today { get; set; } = new();
    public AnglerSeason Season { get; set; } = new();

    /// <summary>The other days and seasons, the last one used at the end. A clock that was wrong comes back to them.</summary>
    public List<AnglerDay> OtherDays { get; init; } = [];
    public List<AnglerSeason> OtherSeasons { get; init; } = [];
    public BattleStatus Status { get; init; } = new();
    public AnglerDebug Debug { get; set; } = new();

    /// <summary>When each boat was obtained, in Unix seconds.</summary>
    public Dictionary<int, long> Boats { get; init; } = [];
    public Dictionary<int, ItemStock> Items { get; init; } = [];
    public Dictionary<int, SpotProgress> Spots { get; init; } = [];
    public Dictionary<string, Partner> Partners { get; init; } = [];

    /// <summary>The last rewards, the newest first.</summary>
    public List<Present> Presents { get; init; } = [];

    /// <summary>The time on this user's clock, which a developer may have moved.</summary>
    [JsonIgnore]
    public DateTimeOffset Now { get; private set; }

    /// <summary>Whether this is the angler's first day, which is for fishing: there are no offers on arrival.</summary>
    [JsonIgnore]
    public bool IsNew => Logins <= 1;

    /// <summary>Medals staked on a fish on the line. They stay the angler's until the fight ends, but can't be spent.</summary>
    [JsonIgnore]
    public long Staked { get; set; }

    [JsonIgnore]
    public DateTimeOffset SeasonStart => FishingCalendar.StartOfSeason(Season.Id);

    [JsonIgnore]
    public DateTimeOffset SeasonEnd => FishingCalendar.StartOfSeason(Season.Id + 1);

    [JsonIgnore]
    public DateTimeOffset Tomorrow => FishingCalendar.StartOfDay(Today.Id + 1);

    private FishingRules Rules => _tables.Rules;

    /// <summary>Brings a new or stored angler up to date: a new day, a new season, a bank that helps out.</summary>
    public Angler BringUpToDate(FishingTables tables, DateTimeOffset serverTime)
    {
        _tables = tables;
        Now = serverTime + Debug.ClockOffset;
        if (Boats.Count == 0)
        {
            Medals = Rules.FirstMedals;
            Spot = tables.Spots[0].Id;
            Rod = tables.Rods[0].Id;
            Boat = tables.Boats[0].Id;
            Boats[Boat] = Now.ToUnixTimeSeconds();
            BankFullAt = Now + BankFillTime;
        }
        var day = FishingCalendar.DayOf(Now);
        if (day != Today.Id)
            Today = Exchange(OtherDays, Today, day) ?? new() { Id = day };
        ChangeSeason(FishingCalendar.SeasonOf(Now));
        KeepBankInBounds();
        return this;
    }

    public bool CanPay(long medals) => medals <= Medals - Staked;

    public void Give(Reward reward, string reason)
    {
        if (reward.Category == Reward.Medal)
            Medals += reward.Amount;
        else if (reward.Category == Reward.StatusPoint)
            Status.Points += (int)reward.Amount;
        else if (reward.Category == Reward.Boat)
            Boats.TryAdd(_tables.Boats.Get(reward.Id).Id, Now.ToUnixTimeSeconds());
        else
            StockOf(reward.Id).Held = (int)Math.Min(StockOf(reward.Id).Held + reward.Amount, _tables.Items.Get(reward.Id).Most);
        Presents.Insert(0, new Present((Presents.FirstOrDefault()?.Number ?? 0) + 1, reward, reason, Now));
        if (Presents.Count > MaxPresents)
            Presents.RemoveAt(MaxPresents);
    }

    /// <summary>Gives the gift of the day. Returns null if it has already been given.</summary>
    public Reward? TakeLoginBonus()
    {
        if (Today.HasLoggedIn)
            return null;
        Today.HasLoggedIn = true;
        var gift = _tables.Logins[Logins % _tables.Logins.Count].Reward;
        Logins++;
        Give(gift, "LOGIN");
        return gift;
    }

    public ItemStock StockOf(int item) => Items.TryGetValue(item, out var stock) ? stock : Items[item] = new();

    public bool TryUse(ItemRow item, int count)
    {
        var stock = StockOf(item.Id);
        if (count < 1 || count > stock.Held || stock.InUse + count > item.MostInUse)
            return false;
        stock.Held -= count;
        stock.InUse += count;
        return true;
    }

    public SpotProgress At(SpotRow spot) => Spots.TryGetValue(spot.Id, out var progress) ? progress : Spots[spot.Id] = new();

    /// <summary>What the spot's boss pays this angler for each of its medals.</summary>
    public long BoostAt(SpotRow spot) => spot.Boost + At(spot).StakedSinceBoss / _tables.LeastBet;

    /// <summary>Both gain the points, for the ranking and on each other's list.</summary>
    public void Collaborate(Angler other, int points)
    {
        foreach (var (one, partner) in new[] { (this, other), (other, this) })
        {
            one.Season.CollabPoints += points;
            one.Partners[partner.Id] = new Partner((one.Partners.GetValueOrDefault(partner.Id)?.Points ?? 0) + points, one.Now);
        }
    }

    private void ChangeSeason(int season)
    {
        if (season == Season.Id)
            return;
        if (!OtherSeasons.Exists(other => other.Id == season) && (season < Season.Id || season == Season.LatestId))
        {
            // The clock was ahead all the time, so what was reached and bought belongs to this season. Or it was set back, and is right again.
            Season.LatestId = Math.Max(Season.LatestId, Season.Id);
            Season.Id = season;
            return;
        }
        if (Exchange(OtherSeasons, Season, season) is { } known)
        {
            Season = known;
            return;
        }
        Season = new() { Id = season };
        GiveAll(_tables.Levels[0].FreeRewards, "LEVEL");
    }

    /// <summary>Puts the current record to the others, and takes out the one with this id; null if there is none.</summary>
    private static T? Exchange<T>(List<T> others, T current, int id)
        where T : class, IAnglerPeriod
    {
        var known = others.Find(other => other.Id == id);
        others.RemoveAll(other => other.Id == id);
        // Those of a beginner have no number yet.
        if (current.Id > 0)
            others.Add(current);
        if (others.Count > MaxOtherPeriods)
            others.RemoveAt(0);
        return known;
    }

    private void GiveAll(IEnumerable<Reward> rewards, string reason)
    {
        foreach (var reward in rewards)
            Give(reward, reason);
    }
}
