namespace Tesmira.Workshop;

/// <summary>A journey whose programs all run in this process. Those that need more are with the tests of the desktop.</summary>
internal static class SteppedJourney
{
    public static TheoryData<string> Find(Func<IReadOnlyList<JourneyLine>, bool> isWanted) =>
        [.. JourneyList.Find(needProcesses: false).Where(journey => isWanted(LinesOf(journey)))];

    public static int UsersOf(IReadOnlyList<JourneyLine> lines) => lines.SelectMany(static line => line.Users).Distinct().Count();

    /// <summary>Takes a journey whose programs wait for each other.</summary>
    public static async Task MeetAsync(string journey)
    {
        var lines = LinesOf(journey);
        using var slots = await WorkshopSlots.TakeForMeetingAsync(UsersOf(lines), lines.Count);
        await TakeAsync(journey, SharedClock.MeetingSpeed);
    }

    public static IReadOnlyList<JourneyLine> LinesOf(string journey) => JourneyFile.Read(Path.Combine(JourneyList.Folder, journey), "");

    /// <param name="journey">Its path below the folder of all.</param>
    /// <param name="speed">See <see cref="SharedClock"/>.</param>
    public static async Task TakeAsync(string journey, int speed)
    {
        var data = Directory.CreateTempSubdirectory("tesmira-journey-");
        string[] arguments = ["--offscreen", "--language", "en", "--data", data.FullName, "--pictures", JourneyList.PicturesOf(journey)];
        var clock = new SharedClock(speed);
        var output = new StringWriter();
        await using (await InProcessServers.StartAsync(data.FullName))
            Assert.True(
                await JourneyRunner.RunAsync(
                    Path.Combine(JourneyList.Folder, journey),
                    ProgramOptions.Read(arguments),
                    arguments,
                    (arguments, errorLogged) => new SteppedProgram(arguments, clock, errorLogged),
                    output
                ),
                string.Join('\n', output.ToString().Split('\n').TakeLast(40))
            );
        JourneyRunner.TryDelete(data);
    }
}
