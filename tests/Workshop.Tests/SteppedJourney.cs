namespace Tesmira.Workshop;

/// <summary>A journey whose programs all run in this process. Those that need more are with the tests of the desktop.</summary>
internal static class SteppedJourney
{
    /// <param name="meetings">Those whose programs wait for each other, or all others.</param>
    public static TheoryData<string> Find(bool meetings) =>
        [.. JourneyList.Find(needProcesses: false).Where(journey => JourneyFile.IsMeeting(LinesOf(journey)) == meetings)];

    public static IReadOnlyList<JourneyLine> LinesOf(string journey) => JourneyFile.Read(Path.Combine(JourneyList.Folder, journey), "");

    /// <param name="journey">Its path below the folder of all.</param>
    /// <param name="speed">See <see cref="SharedClock"/>.</param>
    public static async Task TakeAsync(string journey, int speed)
    {
        var data = Directory.CreateTempSubdirectory("tesmira-journey-").FullName;
        string[] arguments = ["--offscreen", "--language", "en", "--data", data, "--pictures", JourneyList.PicturesOf(journey)];
        var clock = new SharedClock(speed);
        var told = new StringWriter();
        await using (await OwnServers.StartAsync(data))
            Assert.True(
                await JourneyRunner.RunAsync(
                    Path.Combine(JourneyList.Folder, journey),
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
