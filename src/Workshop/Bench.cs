namespace Tesmira.Workshop;

/// <summary>
/// Opens pieces in the real program, with a signed-in user at their Home, and holds the steps and knobs that each piece brings. Opening a piece again
/// keeps the values of its knobs.
/// </summary>
internal sealed class Bench : IDisposable
{
    /// <summary>Seconds for what comes after a long load.</summary>
    private const float LongPatience = 60;

    private readonly Journey _journey;
    private readonly List<BenchStep> _steps = [];
    private readonly List<Knob> _knobs = [];
    private readonly Dictionary<string, object> _turned = [];
    private readonly Subject<Unit> _arrived = new();
    private CancellationTokenSource _lifetime = new();
    private Task _laying = Task.CompletedTask;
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

    /// <summary>Fires when the first steps are done that many pieces share, as going live. What follows is the piece's own.</summary>
    public Observable<Unit> Arrived => _arrived;

    /// <inheritdoc cref="Journey.WhileWaiting"/>
    public Func<Task>? WhileWaiting
    {
        set => _journey.WhileWaiting = value;
    }

    /// <summary>Returns the line of source that would keep the knobs' present values. It is shown while they are turned.</summary>
    public Func<string>? LineToPaste { get; set; }

    /// <summary>The file that defines how the piece looks, relative to the project's folder.</summary>
    public string? Source { get; set; }

    /// <summary>How long it took to open the piece.</summary>
    public double SecondsToLay { get; private set; }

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
    public async Task LayAsync(Piece piece)
    {
        _lifetime.Cancel();
        var before = _laying;
        var laid = new TaskCompletionSource();
        _laying = laid.Task;
        try
        {
            await before;
            if (_laying != laid.Task)
                throw new OperationCanceledException("Another piece was chosen meanwhile.");
            _lifetime = new CancellationTokenSource();
            await LayNowAsync(piece);
        }
        finally
        {
            laid.SetResult();
        }
    }

    /// <summary>Opens the piece and takes its steps. Returns what went wrong, or null.</summary>
    /// <param name="look">Called when the piece is open, and after each step.</param>
    public async Task<string?> TakeAsync(Piece piece, Func<Task>? look = null)
    {
        look ??= static () => Task.CompletedTask;
        await LayAsync(piece);
        await look();
        foreach (var step in _steps.ToArray())
        {
            await step.TakeAsync();
            if (step.Failure != null)
                return $"{step.Name}: {step.Failure}";
            await look();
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
    public async Task ForgetAsync()
    {
        if (!_hasBegun)
            return;
        if (!_hasLeftView)
            Get<NetworkImageFileCacheService>().ClearCache();
        await EndLiveAsync();
        await ClearSceneAsync();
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
        await DoAsync("window Live 30", "gifts-ready");
        Arrive();
    }

    /// <inheritdoc cref="Arrived"/>
    public void Arrive() => _arrived.OnNext(Unit.Default);

    /// <summary>Starts a game or a world in the live.</summary>
    public async Task PlayAsync(int gameId)
    {
        await DoAsync("tap ExtraButton", "tap LiveGameButton", $"see PlayGame{gameId}");
        Arrive();
        await DoAsync($"tap PlayGame{gameId}");
    }

    /// <summary>Takes steps of journeys, as "tap OkButton", on the way to what is to be seen.</summary>
    public async Task DoAsync(params string[] steps)
    {
        var lifetime = Lifetime;
        foreach (var step in steps)
        {
            lifetime.ThrowIfCancellationRequested();
            if (await _journey.TryAsync(step) is { } failure)
                throw new InvalidOperationException($"{step}: {failure}");
        }
    }

    /// <summary>Waits until the condition holds, for screens that can look in one way or another.</summary>
    public Task WaitForAsync(Func<bool> holds) =>
        _journey.UntilAsync(() => holds() ? true : throw new InvalidOperationException("What the piece waits for does not come."), LongPatience);

    /// <summary>Saves a picture of what is on show.</summary>
    public Task SavePictureAsync(string file) => _journey.SavePictureAsync(file);

    /// <summary>Adds steps that are written as in journeys.</summary>
    public void Step(params string[] steps)
    {
        foreach (var step in steps)
            Step(step, () => DoAsync(step));
    }

    public void Step(string name, Action take) =>
        Step(
            name,
            () =>
            {
                take();
                return Task.CompletedTask;
            }
        );

    public void Step(string name, Func<Task> take) => _steps.Add(new BenchStep(name, take));

    /// <summary>Adds a slider. Subscribers get its value at once, and whenever it changes.</summary>
    public ReactiveProperty<float> Number(string name, float value, float min, float max)
    {
        var kept = Keep(name, value);
        _knobs.Add(new NumberKnob(name, kept, min, max));
        return kept;
    }

    public ReactiveProperty<bool> Switch(string name, bool isOn = false)
    {
        var kept = Keep(name, isOn);
        _knobs.Add(new SwitchKnob(name, kept));
        return kept;
    }

    public ReactiveProperty<string> Choice(string name, params IReadOnlyList<string> choices)
    {
        var kept = Keep(name, choices[0]);
        _knobs.Add(new ChoiceKnob(name, kept, choices));
        return kept;
    }

    public void Dispose() => _lifetime.Cancel();

    /// <summary>Makes a new property, since subscribers of the old one belong to the piece as it was.</summary>
    private ReactiveProperty<T> Keep<T>(string name, T value)
    {
        var kept = new ReactiveProperty<T>(_turned.TryGetValue(name, out var before) && before is T turned ? turned : value);
        kept.Skip(1).Subscribe(now => _turned[name] = now!);
        return kept;
    }

    private async Task LayNowAsync(Piece piece)
    {
        var isAnew = piece.Name == Open?.Name;
        if (!isAnew)
            _turned.Clear();
        _steps.Clear();
        _knobs.Clear();
        LineToPaste = null;
        Source = null;
        Open = piece;
        HostApp.Current.Settings.MayListen = !piece.NeedsNewUser;
        await GoHomeAsync(isAnew);
        var start = App.Time.Real;
        await piece.LayAsync(this);
        Lifetime.ThrowIfCancellationRequested();
        if (piece.Window != WindowType.None)
        {
            await WaitForAsync(() => RootNavigator.GetRouter().IsOpen(piece.Window));
            Source = $"content/built-in/{Get<AbstractPresenterFactory>().Find(piece.Window)!.Template()}.xml";
        }
        SecondsToLay = App.Time.Real - start;
    }

    private async Task EndLiveAsync()
    {
        if (!_hasLeftView && Get<LiveService>().IsOnAir)
            await Get<LivePlayController>().StopLiveAsync(CancellationToken.None);
    }

    /// <summary>Where every piece begins: the avatar at Home, without anything that the last piece has opened.</summary>
    /// <param name="isAnew">The same piece was there before, so the view may stay open.</param>
    private async Task GoHomeAsync(bool isAnew)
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
            if (isAnew && RootNavigator.GetRouter() is { IsCloseState: false, Top: not WindowType.Download } router)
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
