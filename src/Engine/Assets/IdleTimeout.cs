using System.Buffers;
using System.Globalization;

namespace Engine;

/// <summary>
/// An idle timeout for network calls: ends a call when no byte was sent or received for <see cref="AppOptions.NetworkTimeout"/>. Each piece of data
/// restarts it, so a large download may take as long as it needs. Time in which this program itself was frozen does not count.
/// </summary>
public sealed class IdleTimeout : IDisposable
{
    /// <summary>The timeout, unless the options set another.</summary>
    public static readonly TimeSpan Default = TimeSpan.FromSeconds(20);

    /// <summary>
    /// Lets the caller always continue in a later frame. On a busy machine a response can be there before the call has returned; a caller that
    /// is still subscribing to something would then miss what the response changes there.
    /// </summary>
    private const ConfigureAwaitOptions AlwaysYield = ConfigureAwaitOptions.ForceYielding | ConfigureAwaitOptions.ContinueOnCapturedContext;

    private const int BufferSize = 64 << 10;

    private readonly TimeSpan _limit = AppHost.Running?.Options.NetworkTimeout ?? Default;
    private readonly CancellationTokenSource _end;
    private readonly StallProofTimer _timer;

    private IdleTimeout(CancellationToken cancel)
    {
        _end = CancellationTokenSource.CreateLinkedTokenSource(cancel);
        _timer = new StallProofTimer(_limit, _end.Cancel);
    }

    /// <summary>Pass this to every step of the call.</summary>
    public CancellationToken Token => _end.Token;

    /// <summary>Runs the call. If it times out, it fails with a <see cref="HttpRequestException"/> like every lost connection.</summary>
    public static async Task<T> WatchAsync<T>(Func<IdleTimeout, Task<T>> call, CancellationToken cancel)
    {
        using var idleTimeout = new IdleTimeout(cancel);
        try
        {
            var response = await call(idleTimeout).ConfigureAwait(AlwaysYield);
            if (!cancel.IsCancellationRequested)
                return response;
            // The caller has cancelled between the response and this frame.
            (response as IDisposable)?.Dispose();
            throw new OperationCanceledException(cancel);
        }
        catch (OperationCanceledException) when (idleTimeout.Token.IsCancellationRequested && !cancel.IsCancellationRequested)
        {
            throw new HttpRequestException(
                HttpRequestError.ConnectionError,
                $"Nothing came or went for {idleTimeout._limit.TotalSeconds.ToString(CultureInfo.InvariantCulture)} seconds."
            );
        }
    }

    /// <summary>Reads to the end, and reports after each piece how much has been read.</summary>
    public async Task<byte[]> ReadAllAsync(Stream source, Action<long>? report = null)
    {
        using var all = new MemoryStream();
        // The buffer is pooled, because most responses are tiny and a live makes several calls a second.
        var buffer = ArrayPool<byte>.Shared.Rent(BufferSize);
        try
        {
            int read;
            while ((read = await source.ReadAsync(buffer, Token)) > 0)
            {
                all.Write(buffer, 0, read);
                Restart();
                report?.Invoke(all.Length);
            }
        }
        finally
        {
            ArrayPool<byte>.Shared.Return(buffer);
        }
        return all.ToArray();
    }

    /// <summary>Restarts the timeout. Call it whenever data was sent or received.</summary>
    public void Restart() => _timer.Restart();

    void IDisposable.Dispose()
    {
        _timer.Dispose();
        _end.Dispose();
    }
}
