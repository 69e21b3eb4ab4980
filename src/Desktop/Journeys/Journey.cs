using System.Diagnostics;

namespace Tesmira.Desktop;

/// <summary>
/// A text file that drives the program like a user: one step a line, "#" begins a comment. The first step that fails ends
/// it. What a step looks for may take a moment to appear, so journeys need few waits.
/// </summary>
internal sealed class Journey
{
    private const float UnitsAcross = 375;

    /// <summary>Frames in a second of patience. Where many programs share the machine they take longer, and so may the step.</summary>
    private const int FrameRate = 60;

    /// <summary>Seconds for which a step tries again.</summary>
    private const float Patience = 15;

    private readonly string _file;

    private Journey(string file)
    {
        _file = file;
        HostApp.Running?.Heard.Subscribe(Told.Add);
    }

    /// <summary>What the view told the host since a step last waited for it.</summary>
    public List<HostEvent> Told { get; } = [];

    /// <summary>Runs the steps, then ends the program; false when one failed.</summary>
    public static async Task<bool> RunAsync(string file)
    {
        var journey = new Journey(file);
        var succeeded = true;
        await App.Frame.Next();
        foreach (var line in File.ReadLines(file).Select(WithoutComment).Where(line => line.Length > 0))
            if (!(succeeded = await journey.TryAsync(line)))
                break;
        App.Lifecycle.Quit();
        return succeeded;
    }

    /// <summary>A point of a window 375 units wide, counted from the upper left, in render pixels.</summary>
    public static Vector2 PointAt(float x, float y) => new(Length(x), App.Screen.Height - Length(y));

    /// <summary>A length in the same units, in render pixels.</summary>
    public static float Length(float units) => units * App.Screen.Width / UnitsAcross;

    /// <summary>Tries again every frame until it throws no more, as long as patience lasts.</summary>
    public Task<T> UntilAsync<T>(Func<T> attempt) => UntilAsync(attempt, Patience);

    /// <inheritdoc cref="UntilAsync{T}(Func{T})"/>
    public async Task<T> UntilAsync<T>(Func<T> attempt, float patience)
    {
        var (end, lastFrame) = (App.Time.Real + patience, App.Time.FrameCount + patience * FrameRate);
        for (; ; await App.Frame.Next())
        {
            try
            {
                return attempt();
            }
            catch (InvalidOperationException) when (App.Time.Real < end || App.Time.FrameCount < lastFrame) { }
        }
    }

    /// <summary>Saves what is on show beside the journey.</summary>
    public async Task SavePictureAsync(string name)
    {
        var picture = await AppDriver.PictureAsync();
        await File.WriteAllBytesAsync(Path.Combine(Path.GetDirectoryName(_file)!, name), picture.Encode(ImageFormat.Png));
        picture.Destroy();
    }

    private static string WithoutComment(string line) => line.StartsWith('#') ? "" : line.Split(" # ")[0].Trim();

    private async Task<bool> TryAsync(string line)
    {
        var started = Stopwatch.GetTimestamp();
        try
        {
            await Step.RunAsync(this, line);
            Print("");
            return true;
        }
        catch (Exception error)
        {
            var picture = Path.GetFileNameWithoutExtension(_file) + ".failed.png";
            await SavePictureAsync(picture);
            Print($"\n         failed: {error.Message}\n         what was on show: {picture}");
            return false;
        }

        void Print(string end) => Console.WriteLine($"{Stopwatch.GetElapsedTime(started).TotalSeconds, 6:0.00} s  {line}{end}");
    }
}
