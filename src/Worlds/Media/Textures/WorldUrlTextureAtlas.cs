using System.Runtime.InteropServices;

namespace Tesmira.Worlds;

/// <summary>All low-resolution images of a world in one texture: a grid, in which those that are too large for a cell are shrunk.</summary>
public sealed class WorldUrlTextureAtlas : IDisposable
{
    private readonly Dictionary<string, (string Url, Rect Uv)> _regions = [];

    /// <summary>Replaced by each <see cref="Update"/>.</summary>
    public ImageTexture? Texture { get; private set; }

    public int Count => _regions.Count;

    public bool Contains(string id) => _regions.ContainsKey(id);

    public bool Contains(string id, string lowUrl) => _regions.TryGetValue(id, out var region) && region.Url == lowUrl;

    public Rect? GetUV(string id) => _regions.TryGetValue(id, out var region) ? region.Uv : null;

    /// <param name="textures">One for each key; null where it has not loaded.</param>
    public void Update(int size, IReadOnlyList<(string Id, string Url)> keys, IReadOnlyList<ImageTexture?> textures)
    {
        Dispose();
        var images = keys.Zip(textures).Where(static pair => pair.Second != null).ToList();
        if (images.Count == 0)
            return;
        var columns = (int)Math.Ceiling(Math.Sqrt(images.Count));
        var cell = Math.Min(size / columns, images.Max(static pair => Math.Max(pair.Second!.Width, pair.Second.Height)));
        Texture = new(columns * cell, columns * cell);
        foreach (var (index, ((id, url), image)) in images.Index())
            _regions[id] = (url, Put(image!, index % columns * cell, index / columns * cell, cell));
        Texture.Apply();
    }

    public void Clear() => _regions.Clear();

    public void Dispose()
    {
        Clear();
        if (Texture != null)
            Texture.Destroy();
        Texture = null;
    }

    /// <summary>The returned region omits a pixel on each side, so that the neighbours do not bleed in.</summary>
    private Rect Put(ImageTexture image, int left, int bottom, int cell)
    {
        var width = Math.Min(cell, image.Width);
        var height = Math.Min(cell, image.Height);
        var side = Texture!.Width;
        var from = MemoryMarshal.Cast<byte, uint>(image.Pixels);
        var to = MemoryMarshal.Cast<byte, uint>(Texture.Pixels);
        for (var y = 0; y < height; y++)
        for (var x = 0; x < width; x++)
            to[(bottom + y) * side + left + x] = from[y * image.Height / height * image.Width + x * image.Width / width];
        return new((left + 1f) / side, (bottom + 1f) / side, (width - 2f) / side, (height - 2f) / side);
    }
}
