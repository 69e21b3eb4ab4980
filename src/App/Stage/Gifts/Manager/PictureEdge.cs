namespace Tesmira.Features;

/// <summary>Hangs gifts at the upper edge of the user's picture, where the owner is out of it or before a film.</summary>
public static class PictureEdge
{
    /// <summary>Where the top of a rainbow is, below the live's title; its width, as a part of the picture's shorter side.</summary>
    private const float Height = 0.85f;
    private const float Width = 0.36f;

    /// <summary>In metres from the camera, before all that stands in a world.</summary>
    private const float Distance = 1;

    /// <summary>Flat, or a scroll would be seen higher than a rainbow, which is further behind.</summary>
    private const float Depth = 0.1f;

    public static void Hang(SceneObject anchor, Camera camera)
    {
        var size = camera.PixelSize;
        var top = camera.ToWorld(new(size.X / 2, Height * size.Y, Distance));
        var side = camera.ToWorld(new(size.X / 2 + Width / 2 * Math.Min(size.X, size.Y), Height * size.Y, Distance));
        var scale = Vector3.Distance(top, side) / GiftAnchor.Behind[1].X;
        anchor.Rotation = Rotations.Look(-camera.Owner.Forward, camera.Owner.Up);
        anchor.Position = top - Vector3.Transform(scale * GiftAnchor.Behind[0] with { Z = Depth * GiftAnchor.Behind[0].Z }, anchor.Rotation);
        anchor.LocalScale = new(scale, scale, scale * Depth);
    }
}
