namespace Tesmira.Core;

/// <summary>Reads the body of an answer and tells how far it is.</summary>
internal static class BodyReader
{
    private const int Step = 64 << 10;

    public static async Task<byte[]> ReadAsync(HttpContent content, IProgress<float>? progress, SilenceLimit silence)
    {
        var total = content.Headers.ContentLength ?? 0;
        using var body = new MemoryStream();
        using var source = await content.ReadAsStreamAsync(silence.Token);
        var part = new byte[Step];
        int read;
        while ((read = await source.ReadAsync(part, silence.Token)) > 0)
        {
            body.Write(part, 0, read);
            silence.Restart();
            if (total > 0)
                progress?.Report((float)body.Length / total);
        }
        return body.ToArray();
    }
}
