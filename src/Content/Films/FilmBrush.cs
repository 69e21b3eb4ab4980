/*
 * Draws filled and stroked shapes on a canvas that it borrows: disposing the brush releases only
 * its own paint. Fills go through Ink, which recolours that one paint, while gradients and strokes
 * take a paint of their own for the call. Heights count downwards from the top. At moves the
 * origin until its result is disposed, so a scene must end one placement before it draws
 * elsewhere.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>Draws the shapes that films are made of.</summary>
internal sealed class FilmBrush(SKCanvas canvas, float width) : IDisposable
{
    private readonly SKPaint _paint = new() { IsAntialias = true };

    public float Width => width;

    public void Dispose() => _paint.Dispose();

    /// <param name="colors">From the top.</param>
    public void Sky(params SKColor[] colors)
    {
        // The colours are spread evenly from height 0 to 85, and Clamp continues the last one
        // below that.
        using var shader = SKShader.CreateLinearGradient(default, new(0, 85), colors, SKShaderTileMode.Clamp);
        using var gradient = new SKPaint { Shader = shader };
        canvas.DrawPaint(gradient);
    }

    public void Disc(float x, float y, float radius, SKColor color) => canvas.DrawCircle(x, y, radius, Ink(color));

    /// <summary>Something that shines, with a soft ring around it.</summary>
    public void Light(float x, float y, float radius, uint color, float strength = 1)
    {
        Disc(x, y, radius * 2, Content.Ink.Rgb(color, 0.15f * strength));
        Disc(x, y, radius * 1.5f, Content.Ink.Rgb(color, 0.25f * strength));
        Disc(x, y, radius, Content.Ink.Rgb(color, strength));
    }

    public void Cloud(float x, float y, float size, SKColor color)
    {
        canvas.DrawRoundRect(x - 14 * size, y, 28 * size, 7 * size, 3.5f * size, 3.5f * size, Ink(color));
        // Both circles rely on the colour that Ink has just put into the shared paint.
        canvas.DrawCircle(x - 4 * size, y, 6 * size, _paint);
        canvas.DrawCircle(x + 5 * size, y + size, 4.5f * size, _paint);
    }

    /// <summary>Fills all below a line.</summary>
    public void Ground(Func<float, float> height, SKColor color)
    {
        using var outline = new SKPathBuilder();
        outline.MoveTo(0, 100);
        // Goes past the width so that the last point lies on or beyond the right edge: for 177 it
        // is 178.
        for (var x = 0f; x < width + 2; x += 2)
            outline.LineTo(x, height(x));
        outline.LineTo(width + 2, 100);
        using var path = outline.Detach();
        canvas.DrawPath(path, Ink(color));
    }

    /// <param name="outline">In the notation of SVG, around the point.</param>
    public void Shape(string outline, SKColor color)
    {
        using var path = SKPath.ParseSvgPathData(outline);
        canvas.DrawPath(path, Ink(color));
    }

    public void Line(string outline, float thickness, SKColor color)
    {
        using var path = SKPath.ParseSvgPathData(outline);
        using var line = Content.Ink.Line(color, thickness);
        canvas.DrawPath(path, line);
    }

    /// <summary>Draws around this point until the result is disposed.</summary>
    public IDisposable At(float x, float y, float size = 1, float degrees = 0)
    {
        var restore = new SKAutoCanvasRestore(canvas);
        // Moving comes first, so that turning and scaling happen around the point and not around
        // the old origin.
        canvas.Translate(x, y);
        canvas.RotateDegrees(degrees);
        canvas.Scale(size);
        return restore;
    }

    private SKPaint Ink(SKColor color)
    {
        _paint.Color = color;
        return _paint;
    }
}
