/*
 * Registers commands that put an angler into a state directly. Most make one change to the stored
 * angler and return a number from it. The crowd command instead makes a whole ranking of rivals
 * inside one database write, then changes the user who asked.
 */
namespace Tesmira.LocalServers;

/// <summary>Commands that set up the menus for journeys, which would otherwise take hours of play.</summary>
internal sealed class FishingTestCommands(StoredAnglers anglers, FishingTables tables, Users users, Database database) : IFeature
{
    private const int MaxPartners = 60;

    private static readonly string[] Names =
    [
        "Captain Longname of the Seven Seas 🐟🐟",
        "みお🎣",
        "<b>{0}</b>",
        "👩‍👩‍👧‍👧 Family boat",
        "Ren",
        "さかなだいすきクラブのかいちょう🐡",
    ];

    public void Map(Routes routes)
    {
        routes.Commands.Add(
            "fish-caught",
            (User user, int fish, int times) => anglers.Change(user.Id, angler => Catch(angler, tables.Fish.Get(fish), times))
        );
        // Replaces the held count, where fish-caught adds to what is there.
        routes.Commands.Add("fishing-items", (User user, int count) => anglers.Change(user.Id, angler => angler.StockOf(1).Held = count));
        routes.Commands.Add("status-points", (User user, int points) => anglers.Change(user.Id, angler => GivePoints(angler, points)));
        routes.Commands.Add("fishing-days", (User user, int days) => anglers.Change(user.Id, angler => SetLoginDays(angler, days)));
        routes.Commands.Add("full-bank", (User user) => anglers.Change(user.Id, angler => angler.BankFullAt = angler.Now));
        routes.Commands.Add("invited-plays", (User user) => anglers.Change(user.Id, EstablishInvitation));
        routes.Commands.Add("fishing-crowd", (User user, int count) => database.Write(_ => AddRivals(user, count)));
    }

    /// <summary>
    /// Lands the same fish repeatedly at the size and weight of its table row, with no ranks or
    /// medals. Zero or fewer times lands nothing.
    /// </summary>
    private static int Catch(Angler angler, FishRow fish, int times)
    {
        for (var i = 0; i < times; i++)
            angler.Land(new LandedFish(fish, fish.Cm, fish.Grams, SizeRank: 0, WeightRank: 0, Medals: 0));
        return times;
    }

    /// <summary>Sets on how many days the angler has played, and that they haven't fished today.</summary>
    private static int SetLoginDays(Angler angler, int days)
    {
        angler.Logins = days;
        angler.Today.HasFished = false;
        return days;
    }

    private static int EstablishInvitation(Angler angler)
    {
        angler.EstablishInvitation(Names[^1]);
        return angler.InvitationsEstablished;
    }

    /// <summary>Gives the user as many points as are missing to have this many free.</summary>
    private static int GivePoints(Angler angler, int points)
    {
        // Points already spent on strengths count too: to have 5 free with 12 spent and 14 owned,
        // 3 are missing. If enough are free, nothing is given or taken away, and the result is
        // zero or negative.
        var missing = points + angler.Status.Strengths.Sum() - angler.Status.Points;
        if (missing > 0)
            angler.Give(new Reward(Reward.StatusPoint, 1, missing), "DEBUG");
        return missing;
    }

    /// <summary>Makes anglers who have more collab points than the user. The best of them have fished with the user.</summary>
    private int AddRivals(User user, int count)
    {
        var partners = new Dictionary<string, int>();
        for (var rank = 1; rank <= count; rank++)
        {
            // The name depends only on the rank, so a repeated command reuses the same accounts.
            var rival = users.FindOrMake($"angler-{rank}");
            // With a count of 3 the rivals get 40, 30 and 20, so even the last stays above the 10
            // that the user is given below.
            var points = 10 * (count - rank + 2);
            // Ranks beyond the list of names get a numbered one, such as Angler 7.
            users.Rename(rival.Id, Names.ElementAtOrDefault(rank - 1) ?? $"Angler {rank}");
            anglers.Change(rival.Id, angler => angler.Season.CollabPoints = points);
            // Partner points fall from 60 for rank 1 to 1 for rank 60. Later rivals are in the
            // ranking only.
            if (rank <= MaxPartners)
                partners[rival.Id] = MaxPartners + 1 - rank;
        }
        return anglers.Change(
            user.Id,
            angler =>
            {
                foreach (var (id, points) in partners)
                    angler.Partners[id] = new Partner(points, angler.Now);
                angler.Season.CollabPoints = 10;
                return angler.Season.CollabPoints;
            }
        );
    }
}
