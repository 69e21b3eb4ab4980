using System.Text.Json.Serialization;

namespace Tesmira.LocalServers;

/// <summary>A fish out of the water. A rank is 1 for a giant of its kind, 2 for a big one, else 0.</summary>
internal sealed record LandedFish(FishRow Kind, int Size, int Weight, int SizeRank, int WeightRank, long Medals);

/// <summary>What a catch changed besides medals and experience.</summary>
/// <param name="Before">The fish's records before the catch; the count is 0 for the first of its kind.</param>
/// <param name="Areas">The areas whose picture book it completed.</param>
/// <param name="Missions">The missions that it counted for.</param>
internal sealed record CatchChanges(BookEntry Before, List<AreaRow> Areas, List<MissionRow> Missions);

// The picture book and the event missions.
internal sealed partial class Angler
{
    public Dictionary<int, BookEntry> Book { get; init; } = [];

    /// <summary>Newcomers land their first fish in any case, and earn with it.</summary>
    [JsonIgnore]
    public bool HasCaughtNothing => Book.Count == 0;

    /// <summary>The areas whose prize was paid, and whether the user has confirmed the notice.</summary>
    public Dictionary<int, bool> CompletedAreas { get; init; } = [];

    public int CountCaught(IEnumerable<FishRow> kinds) => kinds.Count(kind => Book.ContainsKey(kind.Id));

    /// <summary>Whether any of these fish has a page in the picture book that the user hasn't seen.</summary>
    public bool HasUnseen(IEnumerable<FishRow> kinds) => kinds.Any(kind => Book.GetValueOrDefault(kind.Id) is { IsSeen: false });

    public int CountFor(MissionRow mission) => Season.Missions.GetValueOrDefault(mission.Id);

    public IEnumerable<MissionRow> OpenMissionsFor(int fish) =>
        _tables.Missions.Where(mission => mission.Fish == fish && CountFor(mission) < mission.Count);

    public void Win(long medals)
    {
        Medals += medals;
        Season.MedalsWon += medals;
    }

    public CatchChanges Land(LandedFish fish)
    {
        Win(fish.Medals);
        var before = Register(fish);
        // Also when the last missing fish was landed in a battle, which celebrates no prizes.
        var areas = _tables.Areas.Where(IsNewlyComplete).ToList();
        foreach (var area in areas)
        {
            CompletedAreas[area.Id] = false;
            Give(area.Prize, "PICTURE_BOOK");
        }
        var missions = OpenMissionsFor(fish.Kind.Id).ToList();
        foreach (var mission in missions)
        {
            Season.Missions[mission.Id] = CountFor(mission) + 1;
            if (CountFor(mission) == mission.Count)
                Give(mission.Reward, "MISSION");
        }
        return new CatchChanges(before, areas, missions);
    }

    /// <summary>Enters a catch into the picture book.</summary>
    /// <returns>The fish's records before it.</returns>
    public BookEntry Register(LandedFish fish)
    {
        var before = Book.GetValueOrDefault(fish.Kind.Id) ?? new() { FirstCaught = Now.ToUnixTimeSeconds() };
        Book[fish.Kind.Id] = new()
        {
            Count = before.Count + 1,
            Size = Math.Max(before.Size, fish.Size),
            Weight = Math.Max(before.Weight, fish.Weight),
            Medals = Math.Max(before.Medals, fish.Medals),
            FirstCaught = before.FirstCaught,
            IsSeen = before.IsSeen,
        };
        return before;
    }

    /// <summary>Returns the factor by which the items in use raise a catch's experience, and wears them by one catch.</summary>
    public double ConsumeExpBoost()
    {
        var percent = 100;
        foreach (var item in _tables.Items)
        {
            if (Items.GetValueOrDefault(item.Id) is not { InUse: > 0 } stock)
                continue;
            percent += item.Effect * stock.InUse;
            stock.Wear++;
            if (stock.Wear >= item.Lasts)
            {
                stock.Wear = 0;
                stock.InUse--;
            }
        }
        return percent / 100.0;
    }

    private bool IsNewlyComplete(AreaRow area) =>
        !CompletedAreas.ContainsKey(area.Id) && _tables.FishIn(area.Id).All(kind => Book.ContainsKey(kind.Id));
}
