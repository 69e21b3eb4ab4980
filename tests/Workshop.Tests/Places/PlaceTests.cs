namespace Tesmira.Workshop;

/// <summary>
/// Whatever a user opens somewhere can be seen, used and closed. "./test places" opens everything everywhere, other runs a choice of it. What was
/// opened and what was wrong is in "build/places", with a sheet of pictures for each place.
/// </summary>
public sealed class PlaceTests
{
    private static readonly string Folder = Path.GetFullPath(Path.Combine(AppSetup.ContentFolder, "../places", PlacePrograms.Size));

    private static readonly bool IsWhole = Environment.GetEnvironmentVariable("TESMIRA_FEATURE") is { Length: > 0 };

    /// <summary>Narrows the table while one works at a place.</summary>
    private static readonly string Word = Environment.GetEnvironmentVariable("TESMIRA_PIECE") ?? "";

    /// <summary>The places of every run, since the way to each takes long: one of the worlds, and the fishing game.</summary>
    private static readonly string[] Always = ["harbour", "park"];

    public static TheoryData<string> Places => [.. Place.Names.Where(static name => IsWhole ? Word is "" || name == Word : Always.Contains(name))];

    [Theory]
    [MemberData(nameof(Places))]
    public async Task Whatever_opens_there_can_be_seen_used_and_closed(string name)
    {
        Directory.CreateDirectory(Folder);
        foreach (var old in Directory.GetFiles(Folder, name + "*"))
            File.Delete(old);
        var table = Path.Combine(Folder, name + ".txt");
        var place = Place.Read(name);
        var cells = new List<Opened>();
        var visits = place.Users.ToDictionary(static user => user, user => new PlaceVisit(name, user, IsWhole, Add));
        try
        {
            while (visits.Values.Any(static visit => visit.HasMore))
            {
                using var slots = await WorkshopSlots.TakeForMeetingAsync(place.Users.Count, 0);
                await using var programs = await PlacePrograms.StartAsync(place);
                using var end = new CancellationTokenSource();
                // The others see some of what the owner opens, so they wait until that is over.
                foreach (var users in visits.GroupBy(static visit => visit.Key != "owner").OrderBy(static users => users.Key))
                    await Task.WhenAll(users.Select(visit => VisitAsync(programs, visit.Key, visit.Value, end)));
            }
        }
        finally
        {
            if (cells.Count > 0)
                ContactSheet.Save(Path.Combine(Folder, name + ".jpg"), [.. cells.OrderBy(cell => place.Users.ToList().IndexOf(cell.User))]);
        }
        Assert.Empty(cells.Where(static cell => cell.Faults != "").Select(static cell => cell.ToString()));

        // Written at once, so that a run which is stopped or fails leaves what it has found.
        void Add(Opened opened)
        {
            lock (cells)
            {
                cells.Add(opened);
                File.AppendAllLines(table, [opened.ToString()]);
            }
            if (opened.Faults != "")
                File.WriteAllBytes(Path.Combine(Folder, $"{name} {opened.User} {opened.Way.Split(" > ")[^1]}.png"), opened.Picture);
        }
    }

    /// <summary>Ends when everything was opened, or when one of the users has lost the way: then all begin again.</summary>
    private static async Task VisitAsync(PlacePrograms programs, string user, PlaceVisit visit, CancellationTokenSource end)
    {
        visit.BeginAgain();
        while (visit.HasMore && !end.IsCancellationRequested)
            if (!await programs.DoAsync(user, visit.OpenNextAsync))
                await end.CancelAsync();
    }
}
