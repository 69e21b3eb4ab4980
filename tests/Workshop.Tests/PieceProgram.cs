namespace Tesmira.Workshop;

/// <summary>The program without a window, for one thread, with a user and servers of its own.</summary>
internal sealed class PieceProgram : IDisposable
{
    private const float Patience = 120;

    private readonly string _folder = Directory.CreateTempSubdirectory("tesmira-pieces-").FullName;
    private readonly OwnServers _servers;
    private readonly TestApp _app;
    private readonly Bench _bench;

    public PieceProgram(params string[] options)
    {
        var all = ProgramOptions.Read(["--offscreen", "--language", "en", "--data", _folder, .. options]);
        _servers = Task.Run(() => OwnServers.StartAsync(_folder)).GetAwaiter().GetResult();
        _app = TestApp.Start(Bench.WithTools(all.ForApp()));
        HostApp.Start(all.Host);
        _bench = new Bench();
        _app.Finish(App.Scene.LoadAsync(ProgramOptions.BootScene), Patience);
    }

    /// <summary>Gives what went wrong, or null.</summary>
    public string? Try(Piece piece)
    {
        try
        {
            _app.Finish(_bench.LayAsync(piece), Patience);
            foreach (var step in _bench.Steps.ToArray())
            {
                _app.Finish(step.TakeAsync(), Patience);
                if (step.Failure != null)
                    return $"{step.Name}: {step.Failure}";
            }
        }
        catch (Exception error)
        {
            return error.ToString();
        }
        return TakeError();
    }

    public Bench Bench => _bench;

    public OwnServers Servers => _servers;

    /// <summary>Runs the program until the work has ended.</summary>
    public T Finish<T>(Task<T> work) => _app.Finish(work, Patience);

    /// <summary>Keeps what the user would see now.</summary>
    public void SavePicture(string file)
    {
        var picture = _app.Picture();
        File.WriteAllBytes(file, picture.Encode(ImageFormat.Png));
        picture.Destroy();
    }

    /// <summary>The first error in the log since the last look, or null.</summary>
    public string? TakeError() => _app.TakeErrors().FirstOrDefault();

    public void Dispose()
    {
        _bench.Dispose();
        try
        {
            _app.Dispose();
        }
        catch (Exception error)
        {
            // It ends in the middle of a piece, which no user can do. Journeys watch how the program quits.
            Console.WriteLine($"While the program ended: {error.Message}");
        }
        Task.Run(async () => await _servers.DisposeAsync()).Wait();
        Microsoft.Data.Sqlite.SqliteConnection.ClearAllPools();
        Directory.Delete(_folder, recursive: true);
    }
}
