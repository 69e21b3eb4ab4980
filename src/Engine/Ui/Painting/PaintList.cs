using System.Runtime.InteropServices;
using SkiaSharp;

namespace Engine;

/// <summary>
/// Everything that a canvas shows, from back to front. It is collected again for every frame, which costs little, and
/// compared with the last list, so no change can be missed, whoever made it.
/// </summary>
internal sealed class PaintList(Canvas canvas)
{
    private List<PaintStep> _steps = [];
    private List<PaintStep> _before = [];
    private int _pass;

    public ReadOnlySpan<PaintStep> Steps => CollectionsMarshal.AsSpan(_steps);

    /// <param name="transform">Of the canvas on its layer.</param>
    /// <param name="changed">Receives the pixels that look different now.</param>
    public void Collect(in LayerTransform transform, PixelAreas changed)
    {
        (_steps, _before) = (_before, _steps);
        _steps.Clear();
        _pass++;
        var context = new PaintContext(transform.Matrix, SKRect.Create(transform.Width, transform.Height), 0);
        var fade = transform.Alpha < 1 ? Open(PaintAction.Fade, null, context, Vector2.Zero, transform.Alpha, 0) : -1;
        Add(canvas.Owner, context.Within(transform.Alpha.GetHashCode()));
        Close(fade);
        Compare(changed);
    }

    /// <param name="element">What to add with all that is below it.</param>
    /// <param name="context">Its own transform, and the masks and groups around it.</param>
    private void Add(SceneObject element, PaintContext context)
    {
        var look = ElementLook.Of(element, canvas);
        if (look.Alpha <= 0)
            return;
        var area = element.Rect.Area;
        var corner = context with { Transform = new Matrix3x2(1, 0, 0, -1, area.X, area.Max.Y) * context.Transform };
        var fade = -1;
        var clip = -1;
        if (look.Alpha < 1)
        {
            fade = Open(PaintAction.Fade, null, corner, area.Size, look.Alpha, 0);
            corner = corner.Within(look.Alpha.GetHashCode());
        }
        if (look.Mask == PaintAction.Clip)
        {
            clip = Open(PaintAction.Clip, null, corner, area.Size, 1, 0, look.SoftTop);
            corner = corner.ClipTo(area.Size).Within(look.SoftTop.GetHashCode());
        }
        if (look.Graphic != null)
            Add(look.Graphic, corner, area.Size);
        if (look.Mask == PaintAction.ClipByGraphic)
        {
            var version = HashCode.Combine(look.Graphic!.Version, TextureVersionOf(look.Graphic));
            clip = Open(PaintAction.ClipByGraphic, look.Graphic, corner, area.Size, 1, version);
            corner = corner.ClipTo(area.Size).Within(version);
        }
        AddChildren(element, corner with { Transform = context.Transform });
        Close(clip);
        Close(fade);
    }

    private void AddChildren(SceneObject element, in PaintContext context)
    {
        if (context.ClipArea.IsEmpty)
            return;
        foreach (var child in element.Children)
            if (child.Active && child.HasRect)
                Add(child, context with { Transform = LayerTransform.InParent(child) * context.Transform });
    }

    private void Add(Graphic graphic, in PaintContext corner, Vector2 size)
    {
        var bounds = SKRect.Intersect(SKRect.Inflate(corner.PixelsOf(graphic.PaintBounds(size)), 1, 1), corner.ClipArea);
        if (bounds.IsEmpty)
            return;
        var version = HashCode.Combine(graphic.Version, corner.Version);
        _steps.Add(
            new PaintStep(PaintAction.Paint, graphic, corner.Transform, size, graphic.Alpha, version)
            {
                PaintBounds = bounds,
                TextureVersion = TextureVersionOf(graphic),
            }
        );
    }

    private static int TextureVersionOf(Graphic graphic)
    {
        var texture = graphic.ShownTexture;
        return texture == null ? 0 : texture.Version;
    }

    private int Open(PaintAction action, Graphic? graphic, in PaintContext corner, Vector2 size, float alpha, int version, float softTop = 0)
    {
        _steps.Add(new PaintStep(action, graphic, corner.Transform, size, alpha, version) { SoftTop = softTop });
        return _steps.Count - 1;
    }

    /// <summary>Ends what was opened at this index; -1 stands for nothing.</summary>
    private void Close(int index)
    {
        if (index < 0)
            return;
        if (index == _steps.Count - 1)
        {
            _steps.RemoveAt(index);
            return;
        }
        var steps = CollectionsMarshal.AsSpan(_steps);
        var bounds = steps[index + 1].PaintBounds;
        for (var i = index + 2; i < steps.Length; i++)
            bounds.Union(steps[i].PaintBounds);
        steps[index].PaintBounds = bounds;
        steps[index].End = steps.Length;
    }

    private void Compare(PixelAreas changed)
    {
        var steps = CollectionsMarshal.AsSpan(_steps);
        var before = CollectionsMarshal.AsSpan(_before);
        var furthest = -1;
        for (var i = 0; i < steps.Length; i++)
        {
            if (steps[i].Action != PaintAction.Paint)
                continue;
            var graphic = steps[i].Graphic!;
            var old = graphic.Painted;
            graphic.Painted = new PaintListEntry(this, _pass, i);
            if (old.List != this || old.Pass != _pass - 1)
            {
                changed.Add(steps[i].PaintBounds);
                continue;
            }
            // A graphic that has moved behind another one looks different wherever they overlap.
            if (old.Index < furthest || steps[i] != before[old.Index])
                AddChange(before[old.Index], steps[i], old.Index < furthest, changed);
            furthest = Math.Max(furthest, old.Index);
        }
        foreach (ref readonly var step in before)
            if (step.Action == PaintAction.Paint && !IsStillThere(step.Graphic!))
                changed.Add(step.PaintBounds);
    }

    private static void AddChange(in PaintStep before, in PaintStep now, bool isBehind, PixelAreas changed)
    {
        var image = isBehind || now != before with { TextureVersion = now.TextureVersion } ? null : now.Graphic as TextureImage;
        if (image == null || image.Texture!.ChangedSince(before.TextureVersion) is not { } parts)
        {
            changed.Add(before.PaintBounds);
            changed.Add(now.PaintBounds);
            return;
        }
        // If the image shows another canvas, only the parts that changed there are painted again.
        foreach (var part in parts)
            changed.Add(SKRect.Intersect(now.PaintBounds, SKRect.Inflate(PixelsOf(image.RectOf(part, now.Size), now.Transform), 2, 2)));
    }

    private bool IsStillThere(Graphic graphic) => graphic.Painted.List == this && graphic.Painted.Pass == _pass;

    /// <summary>The bounding box of an area after its transformation.</summary>
    private static SKRect PixelsOf(SKRect area, Matrix3x2 transform)
    {
        var a = Vector2.Transform(new(area.Left, area.Top), transform);
        var b = Vector2.Transform(new(area.Right, area.Bottom), transform);
        var c = Vector2.Transform(new(area.Left, area.Bottom), transform);
        var d = Vector2.Transform(new(area.Right, area.Top), transform);
        var min = Vector2.Min(Vector2.Min(a, b), Vector2.Min(c, d));
        var max = Vector2.Max(Vector2.Max(a, b), Vector2.Max(c, d));
        return new SKRect(min.X, min.Y, max.X, max.Y);
    }

    /// <summary>What holds for an element and all below it.</summary>
    /// <param name="Transform">From the element to pixels.</param>
    /// <param name="ClipArea">The pixels that masks leave visible.</param>
    /// <param name="Version">Changes with the masks and groups.</param>
    private readonly record struct PaintContext(Matrix3x2 Transform, SKRect ClipArea, int Version)
    {
        public PaintContext Within(int version) => this with { Version = HashCode.Combine(Version, version) };

        /// <summary>Clips to an area of this size, whose upper left corner is the origin.</summary>
        public PaintContext ClipTo(Vector2 size) =>
            (this with { ClipArea = SKRect.Intersect(ClipArea, PixelsOf(SKRect.Create(size.X, size.Y))) }).Within(HashCode.Combine(Transform, size));

        public SKRect PixelsOf(SKRect area) => PaintList.PixelsOf(area, Transform);
    }
}
