/*
 * Turns a canvas layer into a draw item, with the layer's picture as an override. The overrides
 * are kept for each canvas between calls, and destroyed canvases are dropped when a new one turns
 * up.
 */
namespace Engine;

/// <summary>Canvases that stand in the world, each as a quad with its layer as the texture.</summary>
internal sealed class WorldCanvases(Graphics graphics)
{
    private static readonly NameHash MainTexture = "_MainTex";

    private readonly Dictionary<Canvas, ShaderValues> _values = [];

    public void Collect(DrawList list, in CanvasLayer layer)
    {
        if (!_values.TryGetValue(layer.Canvas, out var values))
        {
            Forget();
            values = new ShaderValues();
            _values.Add(layer.Canvas, values);
        }
        // `StillPicture` compares the overrides' version, so a needless `Set` could make a resting
        // canvas look changed.
        if (values.GetTexture(MainTexture) != layer.Picture)
            values.Set(MainTexture, layer.Picture);
        var owner = layer.Root.Owner;
        var area = owner.Rect.Area;
        // Scale comes first: with a 200 by 100 area centred at (50, 0), the point (0.5, 0.5)
        // becomes (150, 50) in the owner's space.
        var world =
            Matrix4x4.CreateScale(area.Width, area.Height, 1) * Matrix4x4.CreateTranslation(area.Center.X, area.Center.Y, 0) * owner.LocalToWorld;
        list.Add(
            new DrawItem(graphics.Shapes.Of(MeshShape.Quad), world, world.Translation)
            {
                Material = graphics.Materials.Sprite,
                Overrides = values,
                Order = layer.Canvas.Order,
            }
        );
    }

    /// <summary>Drops the values of canvases that are gone.</summary>
    private void Forget()
    {
        // A destroyed canvas equals null but keeps its hash, so `Remove` finds it.
        foreach (var canvas in _values.Keys.ToArray())
            if (canvas == null)
                _values.Remove(canvas!);
    }
}
