/*
 * Starts the built program as a process of its own, lets it take a journey file and judges it by
 * its exit code and by what it printed. Journeys from the folder first wait for slots, as each of
 * their users costs a program; the two other tests write short journeys into a temporary folder
 * and take no slots. All of them go through TakeAsync, which gathers both output streams. The
 * program must have been built for Debug beforehand.
 */
using System.Diagnostics;
using Tesmira.Desktop;

/// <summary>The whole program with its host and its servers, as it is started by users.</summary>
public sealed class ProgramTests
{
    /// <summary>Each user of a journey is a program that draws without a graphics card; too many at once starve each other.</summary>
    private static readonly int MaxPrograms = Environment.ProcessorCount;
    /// <summary>
    /// Static, because xUnit makes a new instance of the class for each case and all cases must
    /// share one count.
    /// </summary>
    private static readonly ProgramSlots ProgramSlots = new(MaxPrograms);

    /// <summary>Journeys that need a process for each user. Workshop.Tests has the others.</summary>
    public static TheoryData<string> Journeys => JourneyList.Find(needProcesses: true);

    /// <summary>
    /// When TESMIRA_FEATURE leaves no journey, the theory is skipped; without this setting xUnit
    /// would fail it for want of data.
    /// </summary>
    [Theory(SkipTestWithoutData = true)]
    [MemberData(nameof(Journeys))]
    public async Task The_program_takes_the_journey(string journey)
    {
        var file = Path.Combine(JourneyList.Folder, journey);
        var needs = JourneyList.OptionalPrograms(file) ?? "";
        // The "# Needs" line is also the reason shown for the skip. A journey without such a line
        // gives "", which names neither program, so it runs.
        Assert.SkipWhen((needs.Contains("libmpv") && !MediaPlayer.IsInstalled) || (needs.Contains("Chromium") && !WebView.IsInstalled), needs);
        var lines = JourneyFile.Read(file, "");
        var users = lines.SelectMany(line => line.Users).Distinct().Count();
        // A request for more slots than exist would wait forever. With 8 processors, a journey of
        // 10 users takes all 8 and runs alone. The slots come back when the method ends, even
        // after a failed assertion.
        using var slots = await ProgramSlots.TakeAsync(Math.Min(users, MaxPrograms), lines.Count);
        var (succeeded, output) = await TakeAsync(file, "--pictures", JourneyList.PicturesOf(journey));
        Assert.True(succeeded, string.Join('\n', output.Split('\n').TakeLast(40)));
    }

    /// <summary>
    /// The second and third cases take the same faulty "host" step; only "expect-error ." turns the
    /// logged error into a success.
    /// </summary>
    [Theory]
    [InlineData("start --seconds 2\nsee NobodyAtAll", "The program has ended")]
    [InlineData("window Home 60\nhost {broken\nwait 0.2", "program logged")]
    [InlineData("expect-error .\nwindow Home 60\nhost {broken\nwait 0.2", null)]
    [InlineData("start --fault url_list=crash\nsee OkButton", "The servers logged")]
    public async Task A_journey_fails_when_it_is_cut_short_or_an_unwanted_error_is_logged(string steps, string? failure)
    {
        var folder = Directory.CreateTempSubdirectory("journey-").FullName;
        File.WriteAllText(Path.Combine(folder, "test.journey"), steps);

        var (succeeded, output) = await TakeAsync(Path.Combine(folder, "test.journey"), "--pictures", folder);

        Directory.Delete(folder, recursive: true);
        // Without an expected failure the text sought is "", which every output contains, so only
        // the exit code decides.
        Assert.True(succeeded == (failure == null) && output.Contains(failure ?? ""), output);
    }

    [Fact]
    public async Task The_user_learns_that_a_damaged_database_was_replaced()
    {
        var folder = Directory.CreateTempSubdirectory("damaged-").FullName;
        var journey = Path.Combine(folder, "test.journey");
        Directory.CreateDirectory(Path.Combine(folder, "servers"));
        // Plain text where the servers keep their database, in the folder that "--data" names
        // below, so the program meets the damage as it starts.
        File.WriteAllText(Path.Combine(folder, "servers", "state.db"), "This is no database.");
        File.WriteAllText(journey, "text Text has been replaced");

        var (succeeded, output) = await TakeAsync(journey, "--data", folder, "--pictures", folder);

        Directory.Delete(folder, recursive: true);
        Assert.True(succeeded, output);
    }

    private static async Task<(bool Succeeded, string Told)> TakeAsync(string file, params string[] options)
    {
        var program = Path.Combine(JourneyList.Root, "src/Desktop/bin/Debug/net10.0/Tesmira");
        var start = new ProcessStartInfo(program, ["--offscreen", "--language", "en", "--journey", file, .. options])
        {
            WorkingDirectory = JourneyList.Root,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            // A proxy that does not answer. If the program used it for its own servers, it would never get Home.
            Environment = { ["http_proxy"] = "http://127.0.0.1:9" },
        };
        using var running = Process.Start(start)!;
        // The two streams report on threads of their own, so the queue must bear concurrent
        // writers. Each stream ends with a null, which Join turns into an empty line.
        var output = new System.Collections.Concurrent.ConcurrentQueue<string?>();
        running.OutputDataReceived += (_, line) => output.Enqueue(line.Data);
        running.ErrorDataReceived += (_, line) => output.Enqueue(line.Data);
        running.BeginOutputReadLine();
        running.BeginErrorReadLine();
        // This also waits until both redirected streams have ended, so the last lines are in the
        // queue before it is joined.
        await running.WaitForExitAsync();
        return (running.ExitCode == 0, string.Join('\n', output));
    }
}
