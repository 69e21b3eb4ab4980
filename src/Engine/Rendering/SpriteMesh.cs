namespace Engine;

/// <summary>The quad that shows a sprite, rebuilt when the sprite or its colour changes.</summary>
internal sealed class SpriteMesh
{
    private Sprite? _sprite;
    private Color _color;

    public Mesh Mesh { get; } = new() { Parts = { new[] { 0, 1, 2, 0, 2, 3 } } };

    public static Bounds BoundsOf(Sprite sprite)
    {
        var size = sprite.Area.Size / sprite.PixelsPerUnit;
        var min = -size * sprite.Pivot;
        return new Bounds(new Vector3(min, 0), new Vector3(min + size, 0));
    }

    public void Show(Sprite sprite, Color color)
    {
        if (ReferenceEquals(_sprite, sprite) && _color == color)
            return;
        _sprite = sprite;
        _color = color;
        var (min, max) = BoundsOf(sprite);
        var texture = new Vector2(sprite.Texture.Width, sprite.Texture.Height);
        var from = sprite.Area.Min / texture;
        var to = sprite.Area.Max / texture;
        Mesh.Positions = [min, new(min.X, max.Y, 0), max, new(max.X, min.Y, 0)];
        Mesh.Uvs = [from, new(from.X, to.Y), to, new(to.X, from.Y)];
        Mesh.Colors = [color, color, color, color];
        Mesh.Apply();
    }
}
