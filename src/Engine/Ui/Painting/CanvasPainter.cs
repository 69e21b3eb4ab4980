/*
 * Turns a canvas into pixels on a render target, either the canvas's own Target or a private
 * layer. Paint collects a flat list of steps, in which a group's nested steps follow it up to its
 * End, together with the areas that changed. It then refreshes Covered and Fills, and repaints
 * just those areas by walking the list recursively. When the context, target, version or transform
 * differs from the last call, the whole layer counts as changed; when nothing changed, nothing is
 * painted.
 */
using SkiaSharp;

namespace Engine;

/// <summary>Keeps the layer of one canvas, and paints again what changed on it.</summary>
internal sealed class CanvasPainter(Canvas canvas)
{
    private readonly PaintList _list = new(canvas);
    private readonly PixelAreas _changed = new();
    private readonly PixelAreas _covered = new();
    private readonly WorldDensity _density = new();
    private readonly SKPaint _blend = new();
    private readonly SKPaint _keepInside = new() { BlendMode = SKBlendMode.DstIn };
    private RenderTarget? _ownLayer;
    /// <summary>
    /// What the last Paint worked with; empty at first, so that the first call paints everything.
    /// </summary>
    private (GpuContext? Gpu, RenderTarget? Target, int Version, LayerTransform Transform) _painted;

    public List<SKRectI> Covered => _covered.All;

    /// <summary>The plain colours that cover the whole layer, from back to front: backgrounds of pages, and the dimming behind dialogs.</summary>
    public List<PlainFill> Fills { get; } = [];

    public RenderTarget Paint(GpuContext gpu)
    {
        var transform = LayerTransform.Of(canvas, _density.Of(canvas));
        _changed.Clear();
        // Comes before OwnLayer, which sizes the layer by whether any steps were collected.
        _list.Collect(transform, _changed);
        var target = canvas.Target != null ? canvas.Target : OwnLayer(transform);
        if (_painted != (gpu, target, target.Version, transform))
        {
            _changed.Clear();
            _changed.Add(SKRect.Create(transform.Width, transform.Height));
        }
        if (_changed.All.Count > 0)
        {
            FindCovered();
            Fills.Clear();
            FindFills(SKRect.Create(transform.Width, transform.Height), 0, _list.Steps.Length, 1);
            var before = target.Version;
            PaintChanged(gpu.SurfaceOf(target).Canvas);
            target.NoteChanges(before, _changed.All);
        }
        // Takes the version after painting, so that the next call doesn't mistake these changes
        // for somebody else's and paint everything again.
        _painted = (gpu, target, target.Version, transform);
        return target;
    }

    /// <summary>Frees the layer's memory, for a canvas that isn't shown.</summary>
    public void Release()
    {
        if (_ownLayer != null)
            _ownLayer.Destroy();
        _ownLayer = null;
    }

    /// <summary>The layer of an empty canvas has a single pixel, to save memory. When it grows again, it is transparent, as the canvas was.</summary>
    private RenderTarget OwnLayer(in LayerTransform transform)
    {
        var (width, height) = _list.Steps.IsEmpty ? (1, 1) : (transform.Width, transform.Height);
        if (_ownLayer == null)
            _ownLayer = new RenderTarget(width, height);
        _ownLayer.Resize(width, height);
        return _ownLayer;
    }

    private void FindCovered()
    {
        _covered.Clear();
        foreach (ref readonly var step in _list.Steps)
            if (step.Action == PaintAction.Paint)
                _covered.Add(step.PaintBounds);
    }

    /// <summary>Ignores what is masked by a graphic or fades out at the top: it may not cover the whole layer.</summary>
    private void FindFills(SKRect layer, int first, int end, float alpha)
    {
        // Jumps over the steps nested in this one, but goes on by at least one.
        for (var i = first; i < end; i = Math.Max(i + 1, _list.Steps[i].End))
        {
            ref readonly var step = ref _list.Steps[i];
            // Opacity multiplies on the way down: a fill of 0.8 inside a fade of 0.5 counts as
            // 0.4.
            if (step.Action == PaintAction.Fade || step is { Action: PaintAction.Clip, SoftTop: 0 })
                FindFills(layer, i + 1, step.End, alpha * step.Alpha);
            else if (
                step.Action == PaintAction.Paint
                && step.PaintBounds.Contains(layer)
                && step.Fills(layer)
                && step.Graphic!.SolidColor is { A: > 0 } color
            )
                Fills.Add(new PlainFill(color, step.Alpha * alpha));
        }
    }

    private void PaintChanged(SKCanvas skCanvas)
    {
        for (var i = 0; i < _changed.All.Count; i++)
        {
            var area = _changed.All[i];
            var saved = skCanvas.Save();
            // Areas are in layer pixels, so no transform may apply to them. The clip also limits
            // Clear to the area.
            skCanvas.ResetMatrix();
            skCanvas.ClipRect(area);
            skCanvas.Clear();
            Paint(skCanvas, area, 0, _list.Steps.Length);
            skCanvas.RestoreToCount(saved);
        }
    }

    private void Paint(SKCanvas skCanvas, SKRect area, int first, int end)
    {
        for (var i = first; i < end; i = Math.Max(i + 1, _list.Steps[i].End))
        {
            ref readonly var step = ref _list.Steps[i];
            // A group outside the area is skipped together with all that is nested in it.
            if (!step.PaintBounds.IntersectsWith(area))
                continue;
            var saved = skCanvas.Save();
            Paint(skCanvas, area, step, i + 1);
            // Ends the clip, the transform and the layers that the step opened; this is when those
            // layers are blended into what lies below.
            skCanvas.RestoreToCount(saved);
        }
    }

    private void Paint(SKCanvas skCanvas, SKRect area, in PaintStep step, int first)
    {
        switch (step.Action)
        {
            case PaintAction.Paint:
                if (step.Alpha < 1)
                    Blend(skCanvas, step);
                Paint(skCanvas, step);
                break;
            case PaintAction.Fade:
                Blend(skCanvas, step);
                Paint(skCanvas, area, first, step.End);
                break;
            case PaintAction.Clip:
                SetTransform(skCanvas, step.Transform);
                skCanvas.ClipRect(SKRect.Create(step.Size.X, step.Size.Y), antialias: true);
                // A layer of its own keeps the fade at the top from erasing what was painted
                // behind the clip.
                if (step.SoftTop > 0)
                    skCanvas.SaveLayer();
                Paint(skCanvas, area, first, step.End);
                if (step.SoftTop > 0)
                    AppHost.Current.Shapes.FadeTop(skCanvas, new Vector2(step.Size.X, step.SoftTop));
                break;
            default:
                SetTransform(skCanvas, step.Transform);
                // True means that the graphic has clipped the canvas itself; otherwise its picture
                // serves as the mask.
                if (step.Graphic!.Clip(skCanvas, step.Size))
                    Paint(skCanvas, area, first, step.End);
                else
                    PaintInside(skCanvas, area, step, first);
                break;
        }
    }

    /// <summary>For a mask that is a picture: what is inside is multiplied by the picture's alpha.</summary>
    private void PaintInside(SKCanvas skCanvas, SKRect area, in PaintStep step, int first)
    {
        skCanvas.ResetMatrix();
        skCanvas.SaveLayer(step.PaintBounds, null);
        Paint(skCanvas, area, first, step.End);
        skCanvas.ResetMatrix();
        // When the layers close, DstIn keeps the content times the mask's alpha: 0.8 under a mask
        // of 0.5 becomes 0.4. The outer layer confines this to the content, sparing what is
        // already on the canvas.
        skCanvas.SaveLayer(step.PaintBounds, _keepInside);
        Paint(skCanvas, step);
    }

    private void Blend(SKCanvas skCanvas, in PaintStep step)
    {
        _blend.Color = new Color(1, 1, 1, step.Alpha);
        skCanvas.ResetMatrix();
        skCanvas.SaveLayer(step.PaintBounds, _blend);
    }

    private static void Paint(SKCanvas skCanvas, in PaintStep step)
    {
        SetTransform(skCanvas, step.Transform);
        try
        {
            step.Graphic!.PaintOn(skCanvas, step.Size);
        }
        catch (Exception error) when (error is not OutOfMemoryException)
        {
            // One failing graphic is logged, and the steps after it are still painted.
            App.Log.Error(error, step.Graphic);
        }
    }

    private static void SetTransform(SKCanvas skCanvas, Matrix3x2 transform)
    {
        // Matrix3x2 multiplies row vectors and SKMatrix column vectors, so M21, not M12, comes
        // second: x becomes x * M11 + y * M21 + M31.
        var matrix = new SKMatrix(transform.M11, transform.M21, transform.M31, transform.M12, transform.M22, transform.M32, 0, 0, 1);
        skCanvas.SetMatrix(in matrix);
    }
}
