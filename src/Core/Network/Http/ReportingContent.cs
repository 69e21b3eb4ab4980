using System.Net;
using System.Net.Http.Headers;

namespace Tesmira.Core;

/// <summary>A request body that reports how much of it has been sent. Each chunk restarts the idle timeout.</summary>
internal sealed class ReportingContent : HttpContent
{
    private const int ChunkBytes = 16 << 10;

    private readonly byte[] _bytes;
    private readonly IProgress<float>? _progress;
    private readonly IdleTimeout _idleTimeout;

    public ReportingContent(byte[] bytes, HttpContentHeaders headers, IProgress<float>? progress, IdleTimeout idleTimeout)
    {
        _bytes = bytes;
        _progress = progress;
        _idleTimeout = idleTimeout;
        foreach (var (name, values) in headers)
            Headers.TryAddWithoutValidation(name, values);
    }

    protected override async Task SerializeToStreamAsync(Stream stream, TransportContext? context)
    {
        var sentBytes = 0;
        while (sentBytes < _bytes.Length)
        {
            var count = Math.Min(ChunkBytes, _bytes.Length - sentBytes);
            await stream.WriteAsync(_bytes.AsMemory(sentBytes, count)).ConfigureAwait(false);
            sentBytes += count;
            _idleTimeout.Restart();
            _progress?.Report((float)sentBytes / _bytes.Length);
        }
    }

    protected override bool TryComputeLength(out long length)
    {
        length = _bytes.Length;
        return true;
    }
}
