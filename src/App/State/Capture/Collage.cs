namespace Tesmira.Features;

/// <summary>Lays textures over each other, from back to front, and returns the result as one.</summary>
public sealed class Collage : IDisposable
{
    private readonly Material _material = new(App.Assets.Load<Shader>("Tesmira/Shaders/Collage")!);
    private readonly RenderTarget _target;
    private readonly bool _flipVertical;

    public Collage(int width, int height, bool flipVertical = false)
    {
        _target = RenderTarget.Borrow(width, height);
        _flipVertical = flipVertical;
        App.Graphics.Draw((Texture?)null, _target);
    }

    /// <summary>Stretches the texture over the whole area.</summary>
    public void DrawStretched(Texture? texture) => Draw(texture, Vector2.One, null);

    /// <summary>Fills the whole area with the texture, which is cropped to keep its aspect ratio.</summary>
    /// <param name="mask">The texture is only visible where the mask is opaque.</param>
    public void DrawCropped(Texture texture, Texture? mask = null, bool mirror = false)
    {
        if (texture.Width > 2 * _target.Width && texture.Height > 2 * _target.Height)
        {
            // Shrunk to less than half in one go it would lose pixels, and get jagged edges.
            var half = RenderTarget.Borrow(texture.Width / 2, texture.Height / 2);
            App.Graphics.Draw(texture, half);
            DrawCropped(half, mask, mirror);
            half.Return();
            return;
        }
        var wider = (float)texture.Width * _target.Height / (texture.Height * _target.Width);
        Draw(texture, new Vector2(MathF.Min(1, 1 / wider) * (mirror ? -1 : 1), MathF.Min(1, wider)), mask);
    }

    /// <summary>The result belongs to the caller.</summary>
    public ImageTexture Read()
    {
        var image = new ImageTexture(_target.Width, _target.Height);
        image.ReadFrom(_target, new Rect(0, 0, image.Width, image.Height));
        image.Apply();
        return image;
    }

    public void Dispose()
    {
        _target.Return();
        _material.DestroyNow();
    }

    private void Draw(Texture? texture, Vector2 part, Texture? mask)
    {
        if (texture == null)
            return;
        _material.Set("_Part", new Vector4(part.X, _flipVertical ? -part.Y : part.Y, 0, 0));
        _material.Set("_MaskTex", mask);
        App.Graphics.Draw(texture, _target, _material);
    }
}
