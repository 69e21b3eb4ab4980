using System.Collections.Concurrent;

namespace Tesmira.Workshop;

/// <summary>A few programs side by side, each of which tries one piece after the other.</summary>
public sealed class PiecePrograms : IAsyncLifetime
{
    private readonly SemaphoreSlim _places = new(Math.Max(1, Environment.ProcessorCount / 2));
    private readonly ConcurrentBag<PieceProgram> _idle = [];

    public ValueTask InitializeAsync() => ValueTask.CompletedTask;

    /// <summary>Completes with what went wrong, or with null.</summary>
    internal async Task<string?> TryAsync(Piece piece)
    {
        await _places.WaitAsync();
        try
        {
            if (_idle.TryTake(out var used))
            {
                var failure = await TryAsync(piece, used);
                if (failure == null)
                    return null;
                // Its user has done much before. What only that prevents is worth a look, but the piece is whole.
                Console.WriteLine($"'{piece.Name}' fails after other pieces: {failure}");
            }
            return await TryAsync(piece, await PieceProgram.StartAsync());
        }
        finally
        {
            _places.Release();
        }
    }

    public async ValueTask DisposeAsync()
    {
        foreach (var program in _idle)
            await program.DisposeAsync();
    }

    /// <summary>What a failure leaves behind must not fail the next piece, so that program ends.</summary>
    private async Task<string?> TryAsync(Piece piece, PieceProgram program)
    {
        var failure = await program.TryAsync(piece);
        if (failure == null)
            _idle.Add(program);
        else
            await program.DisposeAsync();
        return failure;
    }
}
