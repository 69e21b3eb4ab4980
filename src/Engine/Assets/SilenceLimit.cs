using System.Buffers;
using System.Globalization;

namespace Engine;

/// <summary>
/// Takes silence for no connection: ends a call when no byte has come or gone for <see cref="AppOptions.MostSilence"/>. Each piece begins
/// the time anew, so what is large may take as long as it needs. Time in which this program stood still itself is no silence.
/// </summary>
public sealed class SilenceLimit : IDisposable
{
    /// <summary>Unless the options say otherwise.</summary>
    public static readonly TimeSpan Usual = TimeSpan.FromSeconds(20);

    /// <summary>
    /// On a busy machine an answer can be there before the caller has finished asking. Whoever asks while they subscribe to something would miss
    /// what the answer changes there, so it waits for the next frame like every other.
    /// </summary>
    private const ConfigureAwaitOptions NeverAtOnce = ConfigureAwaitOptions.ForceYielding | ConfigureAwaitOptions.ContinueOnCapturedContext;

    private const int Step = 64 << 10;

    private readonly TimeSpan _most = AppHost.Running?.Options.MostSilence ?? Usual;
    private readonly CancellationTokenSource _end;
    private readonly StallProofTimer _timer;

    private SilenceLimit(CancellationToken cancel)
    {
        _end = CancellationTokenSource.CreateLinkedTokenSource(cancel);
        _timer = new StallProofTimer(_most, _end.Cancel);
    }

    /// <summary>For every step of the call.</summary>
    public CancellationToken Token => _end.Token;

    /// <summary>Runs the call. When silence ends it, that is a <see cref="HttpRequestException"/> like every lost connection.</summary>
    public static async Task<T> WatchAsync<T>(Func<SilenceLimit, Task<T>> call, CancellationToken cancel)
    {
        using var silence = new SilenceLimit(cancel);
        try
        {
            var answer = await call(silence).ConfigureAwait(NeverAtOnce);
            if (!cancel.IsCancellationRequested)
                return answer;
            // Whoever asked has gone between the answer and this frame.
            (answer as IDisposable)?.Dispose();
            throw new OperationCanceledException(cancel);
        }
        catch (OperationCanceledException) when (silence.Token.IsCancellationRequested && !cancel.IsCancellationRequested)
        {
            throw new HttpRequestException(
                HttpRequestError.ConnectionError,
                $"Nothing came or went for {silence._most.TotalSeconds.ToString(CultureInfo.InvariantCulture)} seconds."
            );
        }
    }

    /// <summary>Reads to the end, and tells after each piece how much there is.</summary>
    public async Task<byte[]> ReadAllAsync(Stream source, Action<long>? tell = null)
    {
        using var all = new MemoryStream();
        // Most answers are tiny, and a live asks several times a second.
        var piece = ArrayPool<byte>.Shared.Rent(Step);
        try
        {
            int read;
            while ((read = await source.ReadAsync(piece, Token)) > 0)
            {
                all.Write(piece, 0, read);
                Restart();
                tell?.Invoke(all.Length);
            }
        }
        finally
        {
            ArrayPool<byte>.Shared.Return(piece);
        }
        return all.ToArray();
    }

    /// <summary>A piece has come or gone.</summary>
    public void Restart() => _timer.Restart();

    void IDisposable.Dispose()
    {
        _timer.Dispose();
        _end.Dispose();
    }
}
