/*
 * Turns the lines of a journey file into calls on running programs, and their answers into one
 * verdict. The static RunAsync prepares the folders and a runner, whose own RunAsync passes each
 * line to TryAsync; that runs the step through RunStepAsync, then asks the error watcher what was
 * logged meanwhile. Programs start lazily: ProgramOf creates one when a user without a running
 * program gets a step. The dictionary of programs is shared by users who act at the same time, so
 * the code that runs concurrently locks it.
 */
using System.Diagnostics;
using SkiaSharp;

namespace Tesmira.Desktop;

/// <summary>
/// Runs a journey: starts a program for each user on one data folder and hands out the steps in file order. The first step that
/// fails ends it, and so does a program that ends early, an error in a log or an exception in the servers.
/// </summary>
internal sealed class JourneyRunner(
    IReadOnlyList<string> arguments,
    string dataFolder,
    string pictureFolder,
    StartProgram startProgram,
    TextWriter output
) : IDisposable
{
    private readonly Dictionary<string, IDrivenProgram> _programs = [];
    /// <summary>
    /// Notes the log's length now, so exceptions that earlier runs left in the same data folder
    /// don't count.
    /// </summary>
    private readonly JourneyErrors _errors = new(ServerLink.LogOf(dataFolder));
    private readonly List<string> _pictures = [];

    /// <summary>Every program gets these arguments. Without a data folder among them, all users are new.</summary>
    /// <param name="startProgram">Starts a program for a user. By default each is a process.</param>
    /// <param name="output">Receives the output, instead of the console.</param>
    public static async Task<bool> RunAsync(
        string file,
        ProgramOptions options,
        IReadOnlyList<string> arguments,
        StartProgram? startProgram = null,
        TextWriter? output = null
    )
    {
        var lines = JourneyFile.Read(file, options.Host.User);
        var pictures = options.Pictures ?? Path.Combine(AppSetup.ContentFolder, "..", "journeys", Path.GetFileNameWithoutExtension(file));
        var temporary = arguments.Contains("--data") ? null : Directory.CreateTempSubdirectory("tesmira-journey-");
        try
        {
            // Disposed at the end of the try block, so the remaining programs are killed before
            // the temporary folder is deleted.
            using var runner = new JourneyRunner(
                arguments,
                temporary?.FullName ?? options.Host.DataFolder,
                Directory.CreateDirectory(pictures).FullName,
                startProgram ?? (static (arguments, errorLogged) => new DrivenProgram(arguments, errorLogged)),
                output ?? Console.Out
            );
            return await runner.RunAsync(lines);
        }
        finally
        {
            TryDelete(temporary);
        }
    }

    public void Dispose()
    {
        foreach (var program in _programs.Values)
            program.Dispose();
    }

    /// <summary>Ignores a failure, since servers and programs may still be writing their last lines.</summary>
    public static void TryDelete(DirectoryInfo? folder)
    {
        try
        {
            folder?.Delete(recursive: true);
        }
        catch (IOException) { }
    }

    private async Task<bool> RunAsync(List<JourneyLine> lines)
    {
        File.Delete(Path.Combine(pictureFolder, "failed.png"));
        foreach (var line in lines)
            if (!await TryAsync(line))
                return false;
        // Quitting is checked like any step, so an error logged while closing still fails the
        // journey. The keys are copied because quitting removes them from the dictionary.
        return await TryAsync(new JourneyLine([.. _programs.Keys], "quit", "the end"));
    }

    private async Task<bool> TryAsync(JourneyLine line)
    {
        var start = Stopwatch.GetTimestamp();
        // The step is awaited before the logs are read, so errors it caused are reported with it.
        // Both may fail, and then both are listed.
        string[] failures = [.. new[] { await RunStepAsync(line), _errors.TakeUnexpected() }.OfType<string>()];
        output.WriteLine($"{Stopwatch.GetElapsedTime(start).TotalSeconds, 6:0.00} s  {string.Join(", ", line.Users)}: {line.Step}");
        if (failures.Length == 0)
            return true;
        // The result is ignored: a program that can't take a picture any more must not hide the
        // actual failure.
        await PictureAsync([.. _programs.Keys], "failed.png");
        CopyLog(ServerLink.LogOf(dataFolder), "servers.txt");
        foreach (var user in _programs.Keys)
            CopyLog(HostLog.FileOf(Path.Combine(dataFolder, "users", user)), $"{user}.events.txt");
        output.WriteLine(
            $"          failed at {line.Place}: {string.Join("\n          ", failures)}\n          failed.png, servers.txt and the users' events are in {pictureFolder}"
        );
        return false;
    }

    /// <summary>
    /// Copies are needed because a temporary data folder is gone once the run ends.
    /// </summary>
    private void CopyLog(string log, string name)
    {
        if (File.Exists(log))
            File.Copy(log, Path.Combine(pictureFolder, name), overwrite: true);
    }

    /// <summary>Runs a step in the programs of its users. Returns why it failed, or null on success.</summary>
    private async Task<string?> RunStepAsync(JourneyLine line)
    {
        switch (line.Word)
        {
            // Without a text the line falls through to the default case, since every error
            // contains the empty text and would be excused.
            case "expect-error" when line.Rest != "":
                _errors.Expect(line.Rest);
                return null;
            case "picture":
                return await PictureAsync(line.Users, line.Rest);
            case "sheet":
                return SaveContactSheet(line.Rest);
            case "start":
                return await EachAsync(line.Users, user => RestartAsync(user, line.Rest.Split(' ', StringSplitOptions.RemoveEmptyEntries)));
            case "quit":
                return await EachAsync(line.Users, user => QuitAsync(user));
            case "quit-by":
                return await EachAsync(line.Users, user => QuitAsync(user, line.Rest));
            case "die":
                // Disposes without quitting first. The user's next step starts a new program on
                // the same data folder.
                foreach (var user in line.Users)
                    if (_programs.Remove(user, out var program))
                        program.Dispose();
                return null;
            default:
                return await EachAsync(line.Users, user => ProgramOf(user).TryAsync(line.Step));
        }
    }

    /// <summary>
    /// Waits for all users even when one fails, then returns the first failure in the order of the
    /// users: if ann and ben both fail, only ann's is reported.
    /// </summary>
    private static async Task<string?> EachAsync(IReadOnlyList<string> users, Func<string, Task<string?>> step) =>
        (await Task.WhenAll(users.Select(async user => await step(user) is { } failure ? $"{user}: {failure}" : null))).FirstOrDefault(failure =>
            failure != null
        );

    private IDrivenProgram ProgramOf(string user, params string[] options)
    {
        // Held while starting too, so that one user can't get two programs.
        lock (_programs)
        {
            // A running program is returned as it is and the options have no effect, which is why
            // a restart quits first.
            if (_programs.TryGetValue(user, out var running))
                return running;
            var program = startProgram(
                [.. arguments, "--data", dataFolder, "--pictures", pictureFolder, "--user", user, .. options, "--journey", "-"],
                error => _errors.Add($"{user}'s program logged: {error}")
            );
            _programs[user] = program;
            return program;
        }
    }

    /// <summary>
    /// A failed quit is returned and nothing is started. The trivial step makes this wait until the
    /// new program answers, so one that can't start fails here and not in a later step.
    /// </summary>
    private async Task<string?> RestartAsync(string user, string[] options) =>
        await QuitAsync(user) ?? await ProgramOf(user, options).TryAsync("wait 0");

    private async Task<string?> QuitAsync(string user, string? step = null)
    {
        IDrivenProgram? program;
        lock (_programs)
            _programs.Remove(user, out program);
        // Having no program counts as success, so "start" also works for a user's first program.
        if (program is null)
            return null;
        using (program)
            return step is null ? await program.QuitAsync() : await program.QuitByAsync(step);
    }

    /// <summary>Joins all pictures taken so far, side by side, into one.</summary>
    private string? SaveContactSheet(string name)
    {
        if (_pictures.Count == 0)
            return "No picture was taken before.";
        Join([.. _pictures], Path.Combine(pictureFolder, name));
        return null;
    }

    /// <summary>What several users see is saved side by side, as one picture.</summary>
    private async Task<string?> PictureAsync(IReadOnlyList<string> users, string name)
    {
        _pictures.Add(Path.Combine(pictureFolder, name));
        if (users is [var onlyUser])
            return await ProgramOf(onlyUser).TryAsync("picture " + name);
        var failure = await EachAsync(users, user => ProgramOf(user).TryAsync($"picture {user}.{name}"));
        // Skips users whose picture failed, so the others' are still joined.
        string[] files = [.. users.Select(user => Path.Combine(pictureFolder, $"{user}.{name}")).Where(File.Exists)];
        if (files.Length > 0)
            Join(files, Path.Combine(pictureFolder, name));
        Array.ForEach(files, File.Delete);
        return failure;
    }

    private static void Join(string[] files, string target)
    {
        const int gap = 8;
        SKImage[] pictures = [.. files.Select(file => SKImage.FromEncodedData(File.ReadAllBytes(file)))];
        // Each picture adds its width and a gap, less the last gap: three of 100 pixels give 3 *
        // 108 - 8 = 316. Shorter pictures leave white below them. Needs at least one file, which
        // both callers check.
        using var surface = SKSurface.Create(
            new SKImageInfo(pictures.Sum(picture => picture.Width + gap) - gap, pictures.Max(picture => picture.Height))
        );
        surface.Canvas.Clear(SKColors.White);
        foreach (var picture in pictures)
        {
            surface.Canvas.DrawImage(picture, 0, 0, SKSamplingOptions.Default);
            // Translations add up, so each picture is drawn at 0, 0 and still lands to the right
            // of the previous one.
            surface.Canvas.Translate(picture.Width + gap, 0);
            picture.Dispose();
        }
        using var image = surface.Snapshot();
        var format = Path.GetExtension(target) == ".jpg" ? SKEncodedImageFormat.Jpeg : SKEncodedImageFormat.Png;
        File.WriteAllBytes(target, image.Encode(format, 90).ToArray());
    }
}
