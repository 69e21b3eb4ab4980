using System.Collections.Concurrent;

namespace Tesmira.Workshop;

/// <summary>A few programs side by side, each of which tries one thing after the other.</summary>
public class PiecePrograms : IDisposable
{
    private readonly string[] _options;
    private readonly BlockingCollection<Work> _waiting = [];
    private readonly List<Thread> _threads = [];

    public PiecePrograms()
        : this([]) { }

    /// <param name="options">For each program.</param>
    protected PiecePrograms(params string[] options)
    {
        _options = options;
        for (var i = 0; i < Math.Max(1, Environment.ProcessorCount / 2); i++)
        {
            var thread = new Thread(Run) { IsBackground = true };
            _threads.Add(thread);
            thread.Start();
        }
    }

    /// <summary>Has one of the programs do the work. What is not sound is done once more, in a program where nothing came before.</summary>
    internal async Task<T> RunAsync<T>(string name, Func<PieceProgram, T> work, Func<T, bool> isSound)
    {
        T? result = default;
        var end = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        _waiting.Add(new Work(name, TryIn, end));
        await end.Task;
        return result!;

        bool TryIn(PieceProgram program)
        {
            result = work(program);
            return isSound(result);
        }
    }

    public virtual void Dispose()
    {
        _waiting.CompleteAdding();
        _threads.ForEach(static thread => thread.Join());
        _waiting.Dispose();
        GC.SuppressFinalize(this);
    }

    private void Run()
    {
        PieceProgram? program = null;
        foreach (var work in _waiting.GetConsumingEnumerable())
            try
            {
                var isFresh = program is null;
                program ??= new PieceProgram(_options);
                var isSound = work.TryIn(program);
                if (!isSound && !isFresh)
                {
                    // The user of this program has done much before. What only that prevents is worth a look, but the piece is whole.
                    Console.WriteLine($"'{work.Name}' fails after others.");
                    program.Dispose();
                    program = new PieceProgram(_options);
                    isSound = work.TryIn(program);
                }
                work.End.SetResult();
                // What a failure leaves behind must not fail the next one.
                if (!isSound)
                {
                    program.Dispose();
                    program = null;
                }
            }
            catch (Exception error)
            {
                work.End.TrySetException(error);
                program = null;
            }
        program?.Dispose();
    }

    /// <param name="TryIn">Tells whether all went well.</param>
    private sealed record Work(string Name, Func<PieceProgram, bool> TryIn, TaskCompletionSource End);
}
