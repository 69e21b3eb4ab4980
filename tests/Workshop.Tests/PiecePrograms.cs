using System.Collections.Concurrent;

namespace Tesmira.Workshop;

/// <summary>A few programs side by side, each of which tries one thing after the other.</summary>
public class PiecePrograms : IAsyncLifetime
{
    private static int _classes;

    /// <summary>Idle programs end with the last test of their class. So one class goes after the other, or those of all would fill the memory.</summary>
    private readonly int _turn = Interlocked.Increment(ref _classes);

    private readonly string[] _options;
    private readonly ConcurrentBag<PieceProgram> _idle = [];

    public PiecePrograms()
        : this([]) { }

    /// <param name="options">For each program.</param>
    protected PiecePrograms(params string[] options) => _options = options;

    public virtual ValueTask InitializeAsync() => ValueTask.CompletedTask;

    /// <summary>Does the work in one of the programs. Completes with what went wrong, or with null.</summary>
    internal async Task<string?> TryAsync(string name, Func<PieceProgram, Task<string?>> work)
    {
        using var slot = await WorkshopSlots.TakeForPieceAsync(_turn);
        if (_idle.TryTake(out var used))
        {
            var failure = await TryAsync(work, used);
            if (failure == null)
                return null;
            // Something that the same user did in earlier pieces may be the reason. So this is only logged, and a new program decides.
            Console.WriteLine($"'{name}' fails after others: {failure}");
        }
        return await TryAsync(work, await PieceProgram.StartAsync(_options));
    }

    public virtual async ValueTask DisposeAsync()
    {
        foreach (var program in _idle)
            await program.DisposeAsync();
        GC.SuppressFinalize(this);
    }

    /// <summary>What a failure leaves behind must not fail what comes next, so that program ends.</summary>
    private async Task<string?> TryAsync(Func<PieceProgram, Task<string?>> work, PieceProgram program)
    {
        var failure = await work(program);
        if (failure == null)
            _idle.Add(program);
        else
            await program.DisposeAsync();
        return failure;
    }
}
