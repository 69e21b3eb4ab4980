namespace Tesmira.Workshop;

public sealed class JourneyTests
{
    /// <summary>A program whose clock hurries keeps a processor busy. One that keeps to the real clock rests half of the time.</summary>
    private const int SeatsToHurry = 2;

    /// <summary>Those whose programs need no process of their own: see the tests of the desktop.</summary>
    public static TheoryData<string> Journeys => JourneyList.Find(needProcesses: false);

    [Theory(SkipTestWithoutData = true)]
    [MemberData(nameof(Journeys))]
    public async Task The_program_takes_the_journey(string journey)
    {
        var file = Path.Combine(JourneyList.Folder, journey);
        var lines = JourneyFile.Read(file, "");
        var isMeeting = JourneyFile.IsMeeting(lines);
        var users = lines.SelectMany(static line => line.Users).Distinct().Count();
        using var seats = await WorkshopSeats.TakeForJourneyAsync(Math.Min(isMeeting ? users : SeatsToHurry, WorkshopSeats.ForJourneys), lines.Count);
        var data = Directory.CreateTempSubdirectory("tesmira-journey-").FullName;
        string[] arguments = ["--offscreen", "--language", "en", "--data", data, "--pictures", JourneyList.PicturesOf(journey)];
        var clock = new SharedClock(isMeeting ? SharedClock.Meeting : SharedClock.Alone);
        var told = new StringWriter();
        await using (await OwnServers.StartAsync(data))
            Assert.True(
                await JourneyRunner.RunAsync(
                    file,
                    ProgramOptions.Read(arguments),
                    arguments,
                    (arguments, errorLogged) => new SteppedProgram(arguments, clock, errorLogged),
                    told
                ),
                string.Join('\n', told.ToString().Split('\n').TakeLast(40))
            );
        Directory.Delete(data, recursive: true);
    }
}
