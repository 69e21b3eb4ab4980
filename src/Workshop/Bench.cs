namespace Tesmira.Workshop;

/// <summary>
/// Opens pieces in the real program, with a signed-in user at their Home, and holds the steps and knobs that each piece brings. Opening a piece again
/// keeps the values of its knobs, unless their code has been changed.
/// </summary>
internal sealed class Bench : IDisposable
{
    /// <summary>The timeout for what comes after a long load.</summary>
    private const float LongLoadSeconds = 60;

    private readonly Journey _journey;
    private readonly List<BenchStep> _steps = [];
    private readonly List<Knob> _knobs = [];

    /// <summary>What the user has set each knob to, and what its code said then.</summary>
    private readonly Dictionary<string, (object Usual, object Turned)> _knobValues = [];
    private readonly Subject<Unit> _setupEnded = new();
    private CancellationTokenSource _lifetime = new();
    private Task _opening = Task.CompletedTask;
    private bool _hasBegun;
    private bool _hasLeftView;

    public Bench()
    {
        _journey = new Journey(Directory.CreateDirectory(Path.Combine(AppSetup.ContentFolder, "../pieces")).FullName);
        // Answered beforehand, so that the question for the camera doesn't come up.
        HostApp.Current.Settings.MayUseCamera = false;
    }

    public IReadOnlyList<BenchStep> Steps => _steps;

    public IReadOnlyList<Knob> Knobs => _knobs;

    public Piece? Open { get; private set; }

    /// <summary>Fires after the first steps, such as going live, which many pieces share. What follows is the piece's own.</summary>
    public Observable<Unit> SetupEnded => _setupEnded;

    /// <inheritdoc cref="Journey.WhileWaiting"/>
    public Func<Task>? WhileWaiting
    {
        set => _journey.WhileWaiting = value;
    }

    /// <summary>Returns the source that would keep the knobs' current values, and its file. They are shown while the knobs are turned.</summary>
    public Func<(string File, string Line)>? LineToPaste { get; set; }

    /// <summary>The file that defines how the piece looks, relative to the project's folder.</summary>
    public string? Source { get; set; }

    /// <summary>Tells what shows a saved file while the piece is in a live, which isn't opened again by itself.</summary>
    public string SavedHint { get; set; } = "";

    public bool IsOnAir => !_hasLeftView && Get<LiveService>().IsOnAir;

    /// <summary>Cancelled when the next piece is opened.</summary>
    public CancellationToken Lifetime => _lifetime.Token;

    /// <summary>The container of everything in the program.</summary>
    public Container View => MainInstaller.View;

    public T Get<T>()
        where T : class => View.Resolve<T>();

    /// <summary>The program's options with the templates and components of the workshop.</summary>
    public static AppOptions WithTools(AppOptions program) =>
        program with
        {
            AssetRoots = [.. program.AssetRoots, Path.Combine(AppSetup.ContentFolder, "../../src/Workshop/Templates")],
            ComponentAssemblies = [.. program.ComponentAssemblies, typeof(Bench).Assembly],
        };

    /// <summary>Opens the piece in place of the last one; completes when it can be looked at. Cancels one that is still being opened.</summary>
    public async Task OpenPieceAsync(Piece piece)
    {
        _lifetime.Cancel();
        var before = _opening;
        var opened = new TaskCompletionSource();
        _opening = opened.Task;
        try
        {
            await before;
            if (_opening != opened.Task)
                throw new OperationCanceledException("Another piece was chosen meanwhile.");
            _lifetime = new CancellationTokenSource();
            _journey.Lifetime = Lifetime;
            await OpenNowAsync(piece);
        }
        finally
        {
            opened.SetResult();
        }
    }

    /// <summary>Opens the piece and takes its steps. Returns what went wrong, or null.</summary>
    /// <param name="afterEach">Called when the piece is open, and after each step.</param>
    public async Task<string?> RunAsync(Piece piece, Func<Task>? afterEach = null)
    {
        afterEach ??= static () => Task.CompletedTask;
        await OpenPieceAsync(piece);
        await afterEach();
        foreach (var step in _steps.ToArray())
        {
            await step.RunAsync();
            if (step.Failure != null)
                return $"{step.Name}: {step.Failure}";
            await afterEach();
        }
        return null;
    }

    /// <summary>Goes to a window, as a button would.</summary>
    public Task OpenAsync(WindowType window) => DoAsync($"open {window}", $"window {window} 15");

    /// <summary>Unloads the program's scene, for pieces that need nothing of it.</summary>
    /// <param name="scene">The scene that is loaded instead.</param>
    public Task ClearSceneAsync(string scene = "Workshop/Empty")
    {
        _hasLeftView = true;
        return App.Scene.LoadAsync(scene);
    }

    /// <summary>Clears the services' state and the cached pictures, so that the next piece begins as on a new device.</summary>
    public async Task ResetAsync()
    {
        if (!_hasBegun)
            return;
        if (!_hasLeftView)
            Get<NetworkImageFileCacheService>().ClearCache();
        await EndLiveAsync();
        await ClearSceneAsync();
        Open = null;
    }

    /// <summary>Opens the program as the host does for this launch option, in place of what is there.</summary>
    public void Launch(string option, object? param = null)
    {
        RootNavigator.GetRouter().GoToVantorCloseState(startFromDownload: false);
        HostApp.Current.Launch(option, param ?? new { });
    }

    /// <summary>Goes on air, for pieces that are about lives.</summary>
    public async Task GoLiveAsync()
    {
        Launch("DirectRandomCollabLive");
        await DoAsync("window Live 30", "gifts-ready", "gone RoomSplash");
        EndSetup();
    }

    /// <inheritdoc cref="SetupEnded"/>
    public void EndSetup() => _setupEnded.OnNext(Unit.Default);

    /// <summary>Starts a game or a world in the live.</summary>
    public async Task PlayAsync(int gameId)
    {
        await DoAsync("tap ExtraButton", "tap LiveGameButton", $"see PlayGame{gameId}");
        EndSetup();
        await DoAsync($"tap PlayGame{gameId}");
    }

    /// <summary>Takes steps of journeys, such as "tap OkButton", on the way to what the piece shows.</summary>
    public async Task DoAsync(params string[] steps)
    {
        var lifetime = Lifetime;
        foreach (var step in steps)
        {
            lifetime.ThrowIfCancellationRequested();
            if (await _journey.TryAsync(step) is not { } failure)
                continue;
            lifetime.ThrowIfCancellationRequested();
            throw new InvalidOperationException($"{step}: {failure}");
        }
    }

    /// <summary>Waits until the condition holds, for screens that can look in one way or another.</summary>
    public Task WaitForAsync(Func<bool> holds) =>
        _journey.UntilAsync(() => holds() ? true : throw new InvalidOperationException("What the piece waits for does not come."), LongLoadSeconds);

    /// <summary>Saves a picture of what the window shows.</summary>
    public Task SavePictureAsync(string file) => _journey.SavePictureAsync(file);

    /// <summary>Adds steps that are written as in journeys.</summary>
    public void Step(params string[] steps)
    {
        foreach (var step in steps)
            Step(step, () => DoAsync(step));
    }

    public void Step(string name, Action run) =>
        Step(
            name,
            () =>
            {
                run();
                return Task.CompletedTask;
            }
        );

    public void Step(string name, Func<Task> run) => _steps.Add(new BenchStep(name, run));

    /// <summary>Adds a slider. Subscribers get its value at once, and whenever it changes.</summary>
    public ReactiveProperty<float> Number(string name, float value, float min, float max, bool isWhole = false)
    {
        var kept = MakeValue(name, value);
        _knobs.Add(new NumberKnob(name, kept, min, max, isWhole));
        return kept;
    }

    public ReactiveProperty<bool> Switch(string name, bool isOn = false)
    {
        var kept = MakeValue(name, isOn);
        _knobs.Add(new SwitchKnob(name, kept));
        return kept;
    }

    public ReactiveProperty<string> Choice(string name, params IReadOnlyList<string> choices)
    {
        var kept = MakeValue(name, choices[0]);
        _knobs.Add(new ChoiceKnob(name, kept, choices));
        return kept;
    }

    public void Dispose() => _lifetime.Cancel();

    /// <summary>Makes a new property, since subscribers of the old one belong to the piece as it was.</summary>
    private ReactiveProperty<T> MakeValue<T>(string name, T usual)
        where T : notnull
    {
        var isTurned = _knobValues.TryGetValue(name, out var before) && before.Usual.Equals(usual);
        var kept = new ReactiveProperty<T>(isTurned ? (T)before.Turned : usual);
        kept.Skip(1).Subscribe(now => _knobValues[name] = (usual, now));
        return kept;
    }

    private async Task OpenNowAsync(Piece piece)
    {
        var isSamePiece = piece.Name == Open?.Name;
        if (!isSamePiece)
            _knobValues.Clear();
        _steps.Clear();
        _knobs.Clear();
        LineToPaste = null;
        Source = null;
        SavedHint = "What runs in every frame shows it already; \"Again\" opens the piece anew.";
        Open = piece;
        HostApp.Current.Settings.MayListen = !piece.NeedsNewUser;
        // A model, for example, stands alone, and needs nothing of the program.
        if (!isSamePiece || !_hasLeftView)
            await GoHomeAsync(isSamePiece);
        await piece.OpenAsync(this);
        Lifetime.ThrowIfCancellationRequested();
        if (piece.Window != WindowType.None)
        {
            await WaitForAsync(() => RootNavigator.GetRouter().IsOpen(piece.Window));
            Source = $"content/built-in/{Get<AbstractPresenterFactory>().Find(piece.Window)!.Template()}.xml";
        }
    }

    private async Task EndLiveAsync()
    {
        if (IsOnAir)
            await Get<LivePlayController>().StopLiveAsync(CancellationToken.None);
    }

    /// <summary>Where every piece begins: the avatar at Home, without anything that the last piece has opened.</summary>
    /// <param name="isSamePiece">The same piece was there before, so the view may stay open.</param>
    private async Task GoHomeAsync(bool isSamePiece)
    {
        if (_hasLeftView)
        {
            _hasLeftView = false;
            await App.Scene.LoadAsync("Tesmira/Scenes/Main");
            await App.Frame.Next();
            HostApp.Current.Launch("");
        }
        else if (_hasBegun)
        {
            await EndLiveAsync();
            if (isSamePiece && RootNavigator.GetRouter() is { IsCloseState: false, Top: not WindowType.Download } router)
                router.ResetHome();
            else
                Launch("");
        }
        foreach (var screen in HostApp.Current.Handlers.OfType<HostScreen>().Where(static screen => screen is not FrontPage))
            screen.Hide();
        await DoAsync("window Home 60", "gone Curtain");
        // After a restart in the middle of a live, the program asks whether to go back to it.
        if (!_hasBegun && (await Get<MediaRepository>().CheckOnAirLiveAsync(HostApp.Current.PumloId, Lifetime)).Result != null)
            await DoAsync("tap CancelButton", "gone CancelButton");
        // Marks a new user's tutorials as done. They'd cover the piece, and take its first Escape.
        Get<AvatarEmoteTutorial>().Executed(HostApp.Current.PumloId);
        foreach (var lesson in (int[])[1, 2])
            Get<Preference>().SetBool(Worlds.RoomTutorialPresenter.TutorialPrefabPrefix + lesson, true);
        _hasBegun = true;
    }
}
