namespace Tesmira.Features;

/// <summary>The guests' icons by user. Loading and releasing them is the callers' part.</summary>
public sealed class CollabProfileImageCacheService
{
    private readonly Dictionary<string, Texture> _icons = [];

    public void SetCache(string pumloId, Texture texture) => _icons[pumloId] = texture;

    public void ClearCache() => _icons.Clear();
}
