using Tesmira.Core;

namespace Tesmira.Workshop;

/// <summary>Programs that give up a silent call after two seconds. Their results are written to "build/faults/table.txt".</summary>
public sealed class FaultPrograms() : PiecePrograms("--patience", "2")
{
    private static readonly string Folder = Path.GetFullPath(Path.Combine(AppSetup.ContentFolder, "../faults"));

    private static readonly string Table = Path.Combine(Folder, "table.txt");

    private readonly Lock _writing = new();

    public override ValueTask InitializeAsync()
    {
        if (Directory.Exists(Folder))
            Directory.Delete(Folder, recursive: true);
        Directory.CreateDirectory(Folder);
        File.WriteAllText(Table, "");
        return base.InitializeAsync();
    }

    /// <summary>Finds what the piece calls, and lets these calls fail in every way that is chosen. Returns the table's lines that failed.</summary>
    internal async Task<IReadOnlyList<string>> TryAsync(Piece piece, Func<Fault, bool> isChosen)
    {
        IReadOnlyList<Fault> faults = [];
        var trouble = await TryAsync(
            piece.Name,
            program =>
                program.TryAsync(async bench =>
                {
                    faults = await new FaultTrial(program.Servers, piece).FindFaultsAsync(bench);
                    return null;
                })
        );
        if (trouble != null)
            return [trouble];
        var lines = await Task.WhenAll(faults.Where(isChosen).Select(TryAsync));
        return [.. lines.OfType<string>()];
    }

    public override async ValueTask DisposeAsync()
    {
        await base.DisposeAsync();
        File.WriteAllLines(Table, File.ReadAllLines(Table).Order());
    }

    /// <summary>Returns the table's line if it failed.</summary>
    private async Task<string?> TryAsync(Fault fault)
    {
        var line = "";
        var failure = await TryAsync(
            fault.ToString(),
            async program =>
            {
                var trial = new FaultTrial(program.Servers, fault.Piece);
                var failure = await program.TryAsync(bench => TryAsync(trial, bench, fault));
                line = $"{fault} {(failure is null ? "" : $"FAILS: {failure.ReplaceLineEndings(" ")} ")}{trial.Summary}";
                return failure;
            }
        );
        // Written at once, so that one can watch, and sorted at the end.
        lock (_writing)
            File.AppendAllLines(Table, [line]);
        return failure is null ? null : line;
    }

    private static async Task<string?> TryAsync(FaultTrial trial, Bench bench, Fault fault)
    {
        var failure = await trial.TryAsync(bench, fault);
        if (failure != null)
            await bench.SavePictureAsync(Path.Combine(Folder, fault.FileName + ".png"));
        return failure;
    }
}
