namespace Tesmira.Features;

/// <summary>What the program remembers of its downloads while it runs.</summary>
public sealed class DownloadService
{
    public DateTime LastAssetDownloadSucceeded { get; private set; } = DateTime.MinValue;

    public void UpdateLastAssetDownloadSucceeded() => LastAssetDownloadSucceeded = DateTime.Now;
}
