using System.Diagnostics;
using Tesmira.Core;

/// <summary>The whole program with its host and its servers, as it is started by users.</summary>
public sealed class ProgramTests : IDisposable
{
    private const int Killed = 128 + 9;
    private readonly string _data = Directory.CreateTempSubdirectory("program-").FullName;

    [Theory]
    [InlineData("download")]
    [InlineData("refusals")]
    [InlineData("windows")]
    [InlineData("waiting")]
    [InlineData("live")]
    [InlineData("live-end")]
    public Task The_program_takes_the_journey(string journey) => TakeAsync(journey);

    [Fact]
    public async Task A_live_whose_program_died_can_be_watched_and_goes_on_or_ends_as_its_owner_says()
    {
        await TakeAsync("live-left", Killed);
        await TakeAsync("live-watched", user: "ben");
        var requests = File.ReadAllText(Path.Combine(_data, "servers", "log.txt"));
        Assert.Contains("GET  /images/people/user-1/", requests[requests.LastIndexOf("/host/session/ben", StringComparison.Ordinal)..]);
        await TakeAsync("live-resumed", Killed);
        await TakeAsync("live-given-up");
    }

    public void Dispose() => Directory.Delete(_data, recursive: true);

    private async Task TakeAsync(string journey, int exitCode = 0, string user = "me")
    {
        var program = Path.Combine(AppSetup.ContentFolder, "../../src/Desktop/bin/Debug/net10.0/Tesmira");
        var file = Path.Combine(AppContext.BaseDirectory, "Journeys", journey + ".journey");
        var start = new ProcessStartInfo(program)
        {
            ArgumentList =
            {
                "--offscreen",
                "--scene",
                "Tesmira/Scenes/Boot",
                "--size",
                "270x480",
                "--language",
                "en",
                "--user",
                user,
                "--data",
                _data,
                "--journey",
                file,
            },
            RedirectStandardOutput = true,
        };
        using var running = Process.Start(start)!;
        var told = await running.StandardOutput.ReadToEndAsync();
        await running.WaitForExitAsync();
        Assert.True(running.ExitCode == exitCode, told);
    }
}
