namespace Tesmira.Workshop;

public sealed class JourneyTests
{
    /// <summary>Those of one user. Where several meet, each has a process: see the tests of the desktop.</summary>
    public static TheoryData<string> Journeys => JourneyList.Find(alone: true);

    [Theory(SkipTestWithoutData = true)]
    [MemberData(nameof(Journeys))]
    public async Task The_program_takes_the_journey(string journey)
    {
        var data = Directory.CreateTempSubdirectory("tesmira-journey-").FullName;
        string[] arguments = ["--offscreen", "--language", "en", "--data", data, "--pictures", JourneyList.PicturesOf(journey)];
        var told = new StringWriter();
        await using (await OwnServers.StartAsync(data))
            Assert.True(
                await JourneyRunner.RunAsync(
                    Path.Combine(JourneyList.Folder, journey),
                    ProgramOptions.Read(arguments),
                    arguments,
                    static (arguments, errorLogged) => new SteppedProgram(arguments, errorLogged),
                    told
                ),
                string.Join('\n', told.ToString().Split('\n').TakeLast(40))
            );
        Directory.Delete(data, recursive: true);
    }
}
