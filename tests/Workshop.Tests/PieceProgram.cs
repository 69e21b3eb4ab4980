namespace Tesmira.Workshop;

/// <summary>The program without a window, for one thread, with a user and servers of its own.</summary>
internal sealed class PieceProgram : IDisposable
{
    private const float Patience = 120;

    private readonly string _folder = Directory.CreateTempSubdirectory("tesmira-pieces-").FullName;
    private readonly OwnServers _servers;
    private readonly TestApp _app;
    private readonly Bench _bench;

    public PieceProgram()
    {
        var options = ProgramOptions.Read(["--offscreen", "--language", "en", "--data", _folder]);
        _servers = Task.Run(() => OwnServers.StartAsync(_folder)).GetAwaiter().GetResult();
        _app = TestApp.Start(Bench.WithTools(options.ForApp()));
        HostApp.Start(options.Host);
        _bench = new Bench();
        _app.Finish(App.Scene.LoadAsync(ProgramOptions.BootScene), Patience);
    }

    /// <summary>Gives what went wrong, or null.</summary>
    public string? Try(Piece piece)
    {
        try
        {
            _app.Finish(_bench.LayAsync(piece), Patience);
            _app.Finish(_bench.DoAsync("texts-fit"), Patience);
            foreach (var step in _bench.Steps.ToArray())
            {
                _app.Finish(step.TakeAsync(), Patience);
                if (step.Failure != null)
                    return $"{step.Name}: {step.Failure}";
                _app.Finish(_bench.DoAsync("texts-fit"), Patience);
            }
        }
        catch (Exception error)
        {
            return error.ToString();
        }
        return _app.TakeErrors() is [var first, ..] ? first : null;
    }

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
