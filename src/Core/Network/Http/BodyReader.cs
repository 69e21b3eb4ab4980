namespace Tesmira.Core;

/// <summary>Reads the body of a response and reports the progress.</summary>
internal static class BodyReader
{
    public static async Task<byte[]> ReadAsync(HttpContent content, IProgress<float>? progress, IdleTimeout idleTimeout)
    {
        using var source = await content.ReadAsStreamAsync(idleTimeout.Token);
        return content.Headers.ContentLength is > 0 and var total
            ? await idleTimeout.ReadAllAsync(source, receivedBytes => progress?.Report((float)receivedBytes / total))
            : await idleTimeout.ReadAllAsync(source);
    }
}
