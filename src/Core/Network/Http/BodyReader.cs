namespace Tesmira.Core;

/// <summary>Reads the body of a response and reports the progress.</summary>
internal static class BodyReader
{
    public static async Task<byte[]> ReadAsync(HttpContent content, IProgress<float>? progress, SilenceLimit silence)
    {
        using var source = await content.ReadAsStreamAsync(silence.Token);
        return content.Headers.ContentLength is > 0 and var total
            ? await silence.ReadAllAsync(source, arrived => progress?.Report((float)arrived / total))
            : await silence.ReadAllAsync(source);
    }
}
