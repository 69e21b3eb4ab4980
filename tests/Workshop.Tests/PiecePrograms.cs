using System.Collections.Concurrent;

namespace Tesmira.Workshop;

/// <summary>A few programs side by side, which try one piece after the other.</summary>
public sealed class PiecePrograms : IDisposable
{
    private readonly BlockingCollection<(Piece Piece, TaskCompletionSource<string?> Result)> _waiting = [];
    private readonly List<Thread> _threads = [];

    public PiecePrograms()
    {
        for (var i = 0; i < Math.Max(1, Environment.ProcessorCount / 2); i++)
        {
            var thread = new Thread(Work) { IsBackground = true };
            _threads.Add(thread);
            thread.Start();
        }
    }

    /// <summary>Completes with what went wrong, or with null.</summary>
    internal Task<string?> TryAsync(Piece piece)
    {
        var result = new TaskCompletionSource<string?>(TaskCreationOptions.RunContinuationsAsynchronously);
        _waiting.Add((piece, result));
        return result.Task;
    }

    public void Dispose()
    {
        _waiting.CompleteAdding();
        _threads.ForEach(static thread => thread.Join());
        _waiting.Dispose();
    }

    private void Work()
    {
        PieceProgram? program = null;
        foreach (var (piece, result) in _waiting.GetConsumingEnumerable())
            try
            {
                var isFresh = program is null;
                program ??= new PieceProgram();
                var failure = program.Try(piece);
                if (failure != null && !isFresh)
                {
                    // The user of this program has done much before. What only that prevents is worth a look, but the piece is whole.
                    Console.WriteLine($"'{piece.Name}' fails after other pieces: {failure}");
                    program.Dispose();
                    program = new PieceProgram();
                    failure = program.Try(piece);
                }
                result.SetResult(failure);
                // What a failure leaves behind must not fail the next piece.
                if (failure != null)
                {
                    program.Dispose();
                    program = null;
                }
            }
            catch (Exception error)
            {
                result.TrySetException(error);
                program = null;
            }
        program?.Dispose();
    }
}
