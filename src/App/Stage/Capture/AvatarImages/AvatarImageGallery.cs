namespace Tesmira.Features;

/// <summary>Shows the images that its child exporters make, each as soon as it is complete. The oldest are removed.</summary>
public sealed class AvatarImageGallery : Component
{
    private const int MaxPictures = 30;

    /// <summary>For a square picture in a grid of this width, in the canvas's units. Others get a cell of the same area.</summary>
    private const float CellSize = 61;
    private const float NarrowGrid = 335;

    /// <summary>In pixels, enough for a cell on a large screen.</summary>
    private const int PictureHeight = 256;

    private readonly Queue<TextureImage> _shown = [];

    /// <summary>The template of all cells.</summary>
    [Authored]
    private readonly TextureImage _picture;

    [Authored]
    private readonly GridLayout _grid;

    /// <param name="layers">From back to front.</param>
    public void Add(IReadOnlyList<AvatarImageExportResult> layers, bool isFlipped)
    {
        var aspect = (float)layers[0].Texture.Width / layers[0].Texture.Height;
        var widening = MathF.Sqrt(_grid.Owner.Rect.Area.Width / NarrowGrid);
        _grid.CellSize = new Vector2(MathF.Sqrt(aspect), 1 / MathF.Sqrt(aspect)) * CellSize * widening;
        using var collage = new Collage((int)(PictureHeight * aspect), PictureHeight, isFlipped);
        foreach (var layer in layers)
            collage.DrawStretched(layer.Texture);
        var cell = _picture.Copy(_picture.Owner.Parent);
        cell.Texture = collage.Read();
        cell.Owner.Active = true;
        cell.Owner.LocalScale = Vector3.Zero;
        cell.Owner.ScaleTo(Vector3.One, 0.35f).With(Ease.OutBack);
        _shown.Enqueue(cell);
        if (_shown.Count > MaxPictures)
            Remove(_shown.Dequeue());
    }

    protected override void OnDestroy()
    {
        foreach (var cell in _shown)
            cell.Texture!.Destroy();
    }

    private static void Remove(TextureImage cell)
    {
        cell.Texture!.Destroy();
        cell.Owner.Destroy();
    }
}
