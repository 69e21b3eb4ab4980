namespace Tesmira.Core;

/// <summary>Reads the body of an answer and tells how far it is.</summary>
internal static class BodyReader
{
    private const int Step = 64 << 10;

    public static async Task<byte[]> ReadAsync(HttpContent content, IProgress<float>? progress, CancellationToken cancellationToken)
    {
        if (progress is null || content.Headers.ContentLength is not > 0)
            return await content.ReadAsByteArrayAsync(cancellationToken);
        var total = content.Headers.ContentLength.Value;
        using var body = new MemoryStream();
        using var source = await content.ReadAsStreamAsync(cancellationToken);
        var part = new byte[Step];
        int read;
        while ((read = await source.ReadAsync(part, cancellationToken)) > 0)
        {
            body.Write(part, 0, read);
            progress.Report((float)body.Length / total);
        }
        return body.ToArray();
    }
}
