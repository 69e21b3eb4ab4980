namespace Tesmira.Avatars;

/// <summary>A rectangle to be packed into an atlas, in texels.</summary>
internal sealed class TextureAtlasPart(int width, int height)
{
    public int Width => width;
    public int Height => height;
    public int OffsetX { get; set; }
    public int OffsetY { get; set; }
}

/// <summary>Packs rectangles into an atlas. Each splits the free space around it into two smaller rectangles.</summary>
internal static class ImagePacker
{
    /// <summary>Positions every part, the widest first, and returns the atlas's size: the base size, doubled until all fit.</summary>
    public static (int Width, int Height) Pack(IEnumerable<TextureAtlasPart> atlasPartList, int baseWidth, int baseHeight)
    {
        var parts = atlasPartList.OrderByDescending(part => part.Width).ThenByDescending(part => part.Height).ToList();
        var width = baseWidth;
        var height = baseHeight;
        while (!parts.All(new AtlasNode(0, 0, width, height).Insert))
        {
            width *= 2;
            height *= 2;
        }
        return (width, height);
    }

    private sealed class AtlasNode(int x, int y, int width, int height)
    {
        private (AtlasNode Left, AtlasNode Right)? _children;

        public bool Insert(TextureAtlasPart part)
        {
            if (_children is var (left, right))
                return left.Insert(part) || right.Insert(part);
            var freeWidth = width - part.Width;
            var freeHeight = height - part.Height;
            if (freeWidth < 0 || freeHeight < 0)
                return false;
            part.OffsetX = x;
            part.OffsetY = y;
            _children =
                freeHeight < freeWidth
                    ? (new(x, y + part.Height, part.Width, freeHeight), new(x + part.Width, y, freeWidth, height))
                    : (new AtlasNode(x + part.Width, y, freeWidth, part.Height), new AtlasNode(x, y + part.Height, width, freeHeight));
            return true;
        }
    }
}
