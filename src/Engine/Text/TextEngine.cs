using SkiaSharp;

namespace Engine;

/// <summary>
/// Breaks, shapes and paints text for everybody: canvases, elements, input fields and text in the world. Shaped runs
/// are kept and shared.
/// </summary>
internal sealed class TextEngine
{
    public TextLayout Layout(string text, in TextFormat format, float maxWidth, float maxHeight) => throw null!;

    public void Paint(SKCanvas canvas, TextLayout layout, Color color, float alpha, int shown = -1) => throw null!;
}

internal readonly record struct TextFormat(
    Font? Font,
    float Size,
    Vector2 Align,
    bool Wrap,
    TextOverflow Overflow,
    float LineHeight,
    float ShrinkTo,
    bool Rich,
    SpriteAtlas? Sprites
);
