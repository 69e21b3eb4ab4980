using System.Collections.Concurrent;
using Tesmira.Core;

namespace Tesmira.Workshop;

/// <summary>Programs that soon take silence for a lost connection. They fill the table of faults, "build/faults/table.txt".</summary>
public sealed class FaultPrograms() : PiecePrograms("--patience", "2")
{
    private static readonly string Folder = Path.GetFullPath(Path.Combine(AppSetup.ContentFolder, "../faults"));

    private readonly ConcurrentDictionary<Fault, string> _table = [];

    public override ValueTask InitializeAsync()
    {
        if (Directory.Exists(Folder))
            Directory.Delete(Folder, recursive: true);
        Directory.CreateDirectory(Folder);
        return base.InitializeAsync();
    }

    /// <summary>Finds what the piece calls, and lets each of these calls fail in the ways that are chosen. Gives the lines that are no good.</summary>
    internal async Task<IReadOnlyList<string>> TryAsync(Piece piece, Func<Fault, int, bool> isChosen)
    {
        IReadOnlyList<Call> calls = [];
        var trouble = await TryAsync(
            piece.Name,
            program =>
                program.TryAsync(async bench =>
                {
                    calls = await new FaultTrial(bench, program.Servers.Behaviour, piece).FindCallsAsync();
                    return null;
                })
        );
        if (trouble != null)
            return [trouble];
        var faults = from call in calls from kind in Fault.KindsFor(call) select new Fault(piece, call, kind);
        var lines = await Task.WhenAll(faults.Where(isChosen).Select(TryAsync));
        return [.. lines.OfType<string>()];
    }

    public override async ValueTask DisposeAsync()
    {
        await base.DisposeAsync();
        await File.WriteAllLinesAsync(Path.Combine(Folder, "table.txt"), _table.Select(static line => $"{line.Key} {line.Value}").Order());
    }

    /// <summary>Gives the line of the table when it is no good.</summary>
    private async Task<string?> TryAsync(Fault fault)
    {
        var failure = await TryAsync(
            fault.ToString(),
            async program =>
            {
                var story = "";
                var failure = await program.TryAsync(async bench =>
                {
                    var trial = new FaultTrial(bench, program.Servers.Behaviour, fault.Piece);
                    var failure = await trial.TryAsync(fault);
                    story = trial.Story;
                    if (failure != null)
                        await bench.SavePictureAsync(Path.Combine(Folder, fault.FileName + ".png"));
                    return failure;
                });
                _table[fault] = failure is null ? story : $"FAILS: {failure.ReplaceLineEndings(" ")} ({story})";
                return failure;
            }
        );
        return failure is null ? null : $"{fault} {_table[fault]}";
    }
}
