namespace Tesmira.Avatars;

/// <summary>A rectangle that is given a place in an atlas, in texels.</summary>
internal sealed class TextureAtlasPart(int width, int height)
{
    public int Width => width;
    public int Height => height;
    public int OffsetX { get; set; }
    public int OffsetY { get; set; }
}

/// <summary>Packs rectangles by cutting the free room in two behind each.</summary>
internal static class ImagePacker
{
    /// <summary>Places every part, the widest first, and returns the size that they need: the base size, doubled until all fit.</summary>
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
            var beside = width - part.Width;
            var above = height - part.Height;
            if (beside < 0 || above < 0)
                return false;
            part.OffsetX = x;
            part.OffsetY = y;
            _children =
                above < beside
                    ? (new(x, y + part.Height, part.Width, above), new(x + part.Width, y, beside, height))
                    : (new AtlasNode(x + part.Width, y, beside, part.Height), new AtlasNode(x, y + part.Height, width, above));
            return true;
        }
    }
}
