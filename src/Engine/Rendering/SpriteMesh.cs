/*
 * Keeps one quad mesh and refits it to the sprite last shown: Show compares its arguments with the
 * remembered ones and, on a difference, takes the corners from BoundsOf and rewrites the vertex
 * data.
 */
namespace Engine;

/// <summary>The quad that shows a sprite, rebuilt when the sprite or its colour changes.</summary>
internal sealed class SpriteMesh
{
    private Sprite? _sprite;
    private Color _color;
    private float _heightsBelow;

    public Mesh Mesh { get; } = new() { Parts = { new[] { 0, 1, 2, 0, 2, 3 } } };

    public static Bounds BoundsOf(Sprite sprite, float heightsBelow)
    {
        // Puts the pivot at the origin: 100 by 50 pixels at 100 per unit with pivot (0.5, 0) reach
        // from (-0.5, 0) to (0.5, 0.5).
        var size = sprite.Area.Size / sprite.PixelsPerUnit;
        var min = -size * sprite.Pivot;
        var below = new Vector2(0, size.Y * heightsBelow);
        return new Bounds(new Vector3(min - below, 0), new Vector3(min + size, 0));
    }

    public void Show(Sprite sprite, Color color, float heightsBelow)
    {
        if (ReferenceEquals(_sprite, sprite) && _color == color && _heightsBelow == heightsBelow)
            return;
        _sprite = sprite;
        _color = color;
        _heightsBelow = heightsBelow;
        var (min, max) = BoundsOf(sprite, heightsBelow);
        var texture = new Vector2(sprite.Texture.Width, sprite.Texture.Height);
        var from = sprite.Area.Min / texture;
        var to = sprite.Area.Max / texture;
        // Lengthens the texture range by the same share as the quad, so the sprite's own part
        // keeps its scale.
        from.Y -= (to.Y - from.Y) * heightsBelow;
        Mesh.Positions = [min, new(min.X, max.Y, 0), max, new(max.X, min.Y, 0)];
        Mesh.Uvs = [from, new(from.X, to.Y), to, new(to.X, from.Y)];
        Mesh.Colors = [color, color, color, color];
        Mesh.Apply();
    }
}
