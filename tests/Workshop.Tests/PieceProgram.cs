namespace Tesmira.Workshop;

/// <summary>A program with a bench, and with a user and servers of its own.</summary>
internal sealed class PieceProgram : IAsyncDisposable
{
    private readonly string _folder;
    private readonly JourneyErrors _errors;
    private readonly SharedClock _clock = new(SharedClock.SingleSpeed);
    private readonly SteppedProgram _program;
    private Bench? _bench;

    private PieceProgram(string folder, InProcessServers servers, string[] options)
    {
        _folder = folder;
        Servers = servers;
        _errors = new JourneyErrors(ServerLink.LogOf(folder));
        _program = new SteppedProgram(["--offscreen", "--language", "en", "--data", folder, .. options], _clock, _errors.Add);
    }

    public InProcessServers Servers { get; }

    public static async Task<PieceProgram> StartAsync(params string[] options)
    {
        var folder = Directory.CreateTempSubdirectory("tesmira-pieces-").FullName;
        return new PieceProgram(folder, await InProcessServers.StartAsync(folder), options);
    }

    /// <summary>Completes with what went wrong, or with null.</summary>
    public Task<string?> TryAsync(Piece piece) => TryAsync(bench => bench.RunAsync(piece, () => bench.DoAsync("texts-fit")));

    /// <summary>Does the work on the program's thread. Completes with what went wrong, or with null.</summary>
    public async Task<string?> TryAsync(Func<Bench, Task<string?>> work)
    {
        var failure = await _program.DoAsync(_ =>
        {
            _bench ??= new Bench();
            return work(_bench);
        });
        return failure ?? _errors.TakeUnexpected();
    }

    public async ValueTask DisposeAsync()
    {
        // It ends in the middle of a piece, which no user can do. Journeys watch how the program quits.
        _program.Dispose();
        await Servers.DisposeAsync();
        JourneyRunner.TryDelete(new DirectoryInfo(_folder));
    }
}
