namespace Tesmira.Desktop;

/// <summary>
/// One user's side of a journey: takes the steps that <see cref="JourneyRunner"/> hands to this program. A step retries while what it looks for has
/// not appeared yet, so journeys need few waits.
/// </summary>
internal sealed class Journey
{
    private const float UnitsAcross = 375;

    /// <summary>How many seconds a step retries. On a busy machine the servers, or another user's program, may not have had their turn yet.</summary>
    private const float TimeoutSeconds = 30;

    public Journey(string pictureFolder)
    {
        PictureFolder = pictureFolder;
        DefaultPrograms.AreOff = true;
        // Lives begin in the room unless the user chooses otherwise; a journey that is about the room says so.
        if (!App.Preferences.Has(PreferenceKey.StreamingLocationKind))
            App.Preferences.Set(PreferenceKey.StreamingLocationKind, (int)LiveSettingsStreamingLocationKind.Booth);
        HostApp.Running?.ViewEvents.Subscribe(ViewEvents.Add);
    }

    public string PictureFolder { get; }

    /// <summary>The events that the view has sent to the host since a step last waited for one.</summary>
    public List<HostEvent> ViewEvents { get; } = [];

    /// <summary>Called in every frame in which a step waits, to deal with what gets in the way, such as a notice.</summary>
    public Func<Task>? WhileWaiting { private get; set; }

    /// <summary>Ends the steps that wait when it is cancelled, but none that begins after it was replaced.</summary>
    public CancellationToken Lifetime { private get; set; }

    /// <summary>Takes steps from the standard input until that ends, then ends the program.</summary>
    public async Task FollowInputAsync()
    {
        App.Log.Written.Where(entry => entry.Level == LogLevel.Error).Subscribe(entry => Answer(DrivenProgram.Logged + entry.Message));
        using var input = new StreamReader(Console.OpenStandardInput());
        await App.Frame.Next();
        while (await Task.Run(input.ReadLine) is { } step)
            Answer(await TryAsync(step) is { } failure ? DrivenProgram.Failed + failure : DrivenProgram.Done);
        App.Lifecycle.Quit();

        static void Answer(string line) => Console.WriteLine(line.ReplaceLineEndings(" "));
    }

    /// <summary>Takes a step. Returns why it failed, or null on success.</summary>
    public async Task<string?> TryAsync(string step)
    {
        try
        {
            await Step.RunAsync(this, step);
            return null;
        }
        catch (OperationCanceledException)
        {
            return "The program has ended, or what the step waited for.";
        }
        catch (Exception error)
        {
            return $"{error.Message} In reach: {string.Join(", ", Controls.InReach().Select(static control => control.Name).Distinct())}.";
        }
    }

    /// <summary>
    /// A point of a window 375 units wide, counted from the upper left, in render pixels. In a wider one, the middle of it is meant.
    /// </summary>
    public static Vector2 PointAt(float x, float y) => new(App.Screen.Width / 2f + Length(x - UnitsAcross / 2), App.Screen.Height - Length(y));

    /// <summary>A length in the same units, in render pixels.</summary>
    public static float Length(float units) => units * App.Screen.ColumnWidth / UnitsAcross;

    /// <summary>Repeats the attempt every frame until it no longer throws, or the time is over.</summary>
    /// <param name="attempt">Throws an <see cref="InvalidOperationException"/> as long as it is too early.</param>
    /// <param name="seconds">For attempts that take long. Less than the default has no effect, since a busy machine needs that time.</param>
    public async Task<T> UntilAsync<T>(Func<T> attempt, float seconds = TimeoutSeconds)
    {
        var deadline = new Deadline(Math.Max(seconds, TimeoutSeconds));
        var lifetime = Lifetime;
        while (true)
        {
            try
            {
                return attempt();
            }
            catch (InvalidOperationException) when (!deadline.HasPassed) { }
            await App.Frame.Next(lifetime);
            if (WhileWaiting is not null)
                await WhileWaiting();
        }
    }

    /// <summary>Saves a screenshot in the folder for pictures.</summary>
    public async Task SavePictureAsync(string name)
    {
        var screenshot = await AppDriver.PictureAsync();
        await File.WriteAllBytesAsync(Path.Combine(PictureFolder, name), screenshot.EncodeQuickly());
        screenshot.Destroy();
    }
}
