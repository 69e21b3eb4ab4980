namespace Tesmira.Workshop;

/// <summary>A few programs side by side, each of which tries one thing after the other.</summary>
public class PiecePrograms : IAsyncLifetime
{
    /// <summary>For all classes of tests together.</summary>
    private static readonly SemaphoreSlim Places = new(Math.Max(1, Environment.ProcessorCount / 2));

    /// <summary>Each fills half a gigabyte. With those at work there are never more of them than places.</summary>
    private static readonly List<(PiecePrograms Owner, PieceProgram Program)> Idle = [];

    private readonly string[] _options;

    public PiecePrograms()
        : this([]) { }

    /// <param name="options">For each program.</param>
    protected PiecePrograms(params string[] options) => _options = options;

    public virtual ValueTask InitializeAsync() => ValueTask.CompletedTask;

    /// <summary>Does the work in one of the programs. Completes with what went wrong, or with null.</summary>
    internal async Task<string?> TryAsync(string name, Func<PieceProgram, Task<string?>> work)
    {
        await Places.WaitAsync();
        try
        {
            if (TakeIdle(isOwn: true) is { } used)
            {
                var failure = await TryAsync(work, used);
                if (failure == null)
                    return null;
                // Its user has done much before. What only that prevents is worth a look, but the piece is whole.
                Console.WriteLine($"'{name}' fails after others: {failure}");
            }
            if (TakeIdle(isOwn: false) is { } other)
                await other.DisposeAsync();
            return await TryAsync(work, await PieceProgram.StartAsync(_options));
        }
        finally
        {
            Places.Release();
        }
    }

    public virtual async ValueTask DisposeAsync()
    {
        while (TakeIdle(isOwn: true) is { } program)
            await program.DisposeAsync();
        GC.SuppressFinalize(this);
    }

    /// <summary>What a failure leaves behind must not fail what comes next, so that program ends.</summary>
    private async Task<string?> TryAsync(Func<PieceProgram, Task<string?>> work, PieceProgram program)
    {
        var failure = await work(program);
        if (failure == null)
            lock (Idle)
                Idle.Add((this, program));
        else
            await program.DisposeAsync();
        return failure;
    }

    private PieceProgram? TakeIdle(bool isOwn)
    {
        lock (Idle)
        {
            var place = Idle.FindIndex(idle => idle.Owner == this == isOwn);
            if (place < 0)
                return null;
            var program = Idle[place].Program;
            Idle.RemoveAt(place);
            return program;
        }
    }
}
