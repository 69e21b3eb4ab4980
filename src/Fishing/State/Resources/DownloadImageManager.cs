/*
 * Keeps one sprite per URL in _sprites and counts the images that show it. AttachSprite takes the
 * kept entry or downloads a new one, assigns it and starts a watcher, which lowers the count once
 * the image is gone or shows something else. At zero the entry joins _abandoned, where it can be
 * picked up again until newer unused sprites push it out. DownloadSprite alone bypasses this
 * bookkeeping.
 */
namespace Tesmira.Fishing;

/// <summary>Downloads images as sprites. Image components share the sprite of a URL; up to 2 MiB of unused sprites are kept.</summary>
public sealed class DownloadImageManager(NetworkImageRepository repository) : IDisposable
{
    /// <summary>
    /// 2 &lt;&lt; 20 is 2,097,152 bytes. At four bytes per pixel, one unused 1024 x 512 texture
    /// fills it exactly and is still kept.
    /// </summary>
    private const long AbandonedImageStorageSize = 2 << 20;

    private readonly Dictionary<string, SpriteData> _sprites = [];

    /// <summary>Oldest first.</summary>
    private readonly List<SpriteData> _abandoned = [];
    private readonly CancellationTokenSource _end = new();

    /// <returns>Whether the image shows a sprite afterwards.</returns>
    public async Task<bool> AttachSprite(Image component, string? url, CancellationToken token)
    {
        if (!string.IsNullOrEmpty(url) && (_sprites.GetValueOrDefault(url) ?? await DownloadAndRegistSprite(url)) is { } entry)
        {
            // The token is tested only after the download, so a cancelled request still leaves its
            // sprite for the next one. With no image counted, the sprite goes straight to the
            // unused ones and falls under their limit.
            if (!token.IsCancellationRequested && component != null)
                AttachToImage(entry, component);
            else if (entry.ReferenceCount == 0)
                AddAbandonSprite(entry);
        }
        return component != null && component.Sprite != null;
    }

    /// <summary>A new sprite that belongs to the caller; null when the download fails.</summary>
    public async Task<Sprite?> DownloadSprite(string? url) =>
        string.IsNullOrEmpty(url) ? null : SpriteOf((await repository.GetImageAsync(url, _end.Token)).Result);

    public void Dispose()
    {
        _end.Cancel();
        // Destroy removes entries from _sprites, so the loop walks a copy.
        foreach (var entry in _sprites.Values.ToArray())
            Destroy(entry);
    }

    internal static Sprite? SpriteOf(Texture? texture) =>
        texture == null ? null : new Sprite(texture, new Rect(0, 0, texture.Width, texture.Height), Vector2.Zero);

    private async Task<SpriteData?> DownloadAndRegistSprite(string url)
    {
        var sprite = await DownloadSprite(url);
        // Another component may have requested the same URL meanwhile, and its sprite came first.
        if (sprite != null && !_sprites.TryAdd(url, new SpriteData(url, sprite)))
            sprite.Texture.Destroy();
        // Looks the entry up again so that whoever lost the race gets the winner's sprite.
        return _sprites.GetValueOrDefault(url);
    }

    private void AttachToImage(SpriteData entry, Image image)
    {
        if (image.Sprite == entry.Sprite)
            return;
        image.Sprite = entry.Sprite;
        entry.ReferenceCount++;
        // A sprite in use must leave the unused list, or the size limit could destroy it on
        // screen.
        _abandoned.Remove(entry);
        ReleaseLaterAsync(entry, image).Forget();
    }

    private async Task ReleaseLaterAsync(SpriteData entry, Image image)
    {
        await App.Frame.Until(() => image == null || image.Sprite != entry.Sprite, _end.Token);
        entry.ReferenceCount--;
        if (entry.ReferenceCount == 0)
            AddAbandonSprite(entry);
    }

    private void AddAbandonSprite(SpriteData entry)
    {
        if (entry.TextureSize > AbandonedImageStorageSize)
            Destroy(entry);
        else if (!_abandoned.Contains(entry))
            _abandoned.Add(entry);
        // With two unused sprites of 1 MiB nothing happens; a third makes 3 MiB and the oldest
        // goes. Destroy shortens the list, which ends the loop.
        while (_abandoned.Sum(static kept => kept.TextureSize) > AbandonedImageStorageSize)
            Destroy(_abandoned[0]);
    }

    private void Destroy(SpriteData entry)
    {
        _sprites.Remove(entry.Url);
        _abandoned.Remove(entry);
        entry.Sprite.Texture.Destroy();
        entry.Sprite.Destroy();
    }

    private sealed class SpriteData(string url, Sprite sprite)
    {
        public string Url => url;
        public Sprite Sprite => sprite;
        public long TextureSize { get; } = 4L * sprite.Texture.Width * sprite.Texture.Height;
        public int ReferenceCount { get; set; }
    }
}
