using System.Collections.Concurrent;
using Tesmira.Core;

namespace Tesmira.Workshop;

/// <summary>Programs that soon take silence for a lost connection. They fill the table of faults, "build/faults/table.txt".</summary>
public sealed class FaultPrograms() : PiecePrograms("--patience", "2")
{
    private static readonly string Folder = Directory.CreateDirectory(Path.Combine(AppSetup.ContentFolder, "../faults")).FullName;

    private readonly ConcurrentBag<Outcome> _outcomes = [];

    /// <summary>Finds what the piece calls, and lets each of these calls fail in each way that is chosen.</summary>
    internal async Task<IReadOnlyList<Outcome>> TryAsync(Piece piece, Func<Fault, int, bool> isChosen)
    {
        var calls = await RunAsync(piece.Name, program => program.Finish(TrialIn(program, piece).FindCallsAsync()), static _ => true);
        var faults = from call in calls from kind in Fault.KindsFor(call) select new Fault(piece, call, kind);
        return await Task.WhenAll(
            faults
                .Where(isChosen)
                .Select(fault => RunAsync(fault.ToString(), program => Try(program, fault), static outcome => outcome.Failure == null))
        );
    }

    public override void Dispose()
    {
        base.Dispose();
        File.WriteAllLines(Path.Combine(Folder, "table.txt"), _outcomes.Select(static outcome => outcome.ToString()).Order());
    }

    private static FaultTrial TrialIn(PieceProgram program, Piece piece) => new(program.Bench, program.Servers.Behaviour, piece);

    private Outcome Try(PieceProgram program, Fault fault)
    {
        var outcome = program.Finish(TrialIn(program, fault.Piece).TryAsync(fault));
        if (program.TakeError() is { } error)
            outcome = outcome with { Failure = $"{outcome.Failure} logs an error: {error.ReplaceLineEndings(" ")}" };
        if (outcome.Failure != null)
            program.SavePicture(Path.Combine(Folder, fault.FileName + ".png"));
        _outcomes.Add(outcome);
        File.AppendAllText(Path.Combine(Folder, "log.txt"), outcome + "\n");
        return outcome;
    }
}
