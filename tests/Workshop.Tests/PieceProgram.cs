namespace Tesmira.Workshop;

/// <summary>A program with a bench, and with a user and servers of its own.</summary>
internal sealed class PieceProgram : IAsyncDisposable
{
    private readonly string _folder;
    private readonly OwnServers _servers;
    private readonly JourneyErrors _errors;
    private readonly SteppedProgram _program;
    private Bench? _bench;

    private PieceProgram(string folder, OwnServers servers)
    {
        _folder = folder;
        _servers = servers;
        _errors = new JourneyErrors(ServerLink.LogOf(folder));
        _program = new SteppedProgram(["--offscreen", "--language", "en", "--data", folder], _errors.Add);
    }

    public static async Task<PieceProgram> StartAsync()
    {
        var folder = Directory.CreateTempSubdirectory("tesmira-pieces-").FullName;
        return new PieceProgram(folder, await OwnServers.StartAsync(folder));
    }

    /// <summary>Completes with what went wrong, or with null.</summary>
    public async Task<string?> TryAsync(Piece piece) => await _program.DoAsync(() => TakeAsync(piece)) ?? _errors.TakeUnexpected();

    public async ValueTask DisposeAsync()
    {
        // It ends in the middle of a piece, which no user can do. Journeys watch how the program quits.
        _program.Dispose();
        await _servers.DisposeAsync();
        Directory.Delete(_folder, recursive: true);
    }

    private async Task<string?> TakeAsync(Piece piece)
    {
        _bench ??= new Bench();
        await _bench.LayAsync(piece);
        foreach (var step in _bench.Steps.ToArray())
        {
            await step.TakeAsync();
            if (step.Failure != null)
                return $"{step.Name}: {step.Failure}";
        }
        return null;
    }
}
