/*
 * Paints the selection, the underline of composed text and the caret in a child object stretched
 * over the label. GetOrAdd finds or creates that child, Show records what to draw, and Paint draws
 * from the record and the label's current layout. Recorded indices count characters of the shown
 * text, composed part included.
 */
using SkiaSharp;

namespace Engine;

/// <summary>The caret, the selection and the line under composed text, laid over a label.</summary>
internal sealed class CaretGraphic : Graphic
{
    private static readonly Color Selection = new(0.3f, 0.75f, 0.92f, 0.35f);

    /// <summary>
    /// Includes the scroll offset, so that scrolling alone also causes a redraw.
    /// </summary>
    private (int Start, int End, bool Caret, (int Start, int End) Composed, Vector2 ScrollOffset) _shown;

    private TextGraphic Label => Owner.Parent!.Require<TextGraphic>();

    public static CaretGraphic GetOrAdd(TextGraphic label)
    {
        if (label.Owner.GetBelow<CaretGraphic>(inactiveToo: true) is { } known)
            return known;
        var graphic = new SceneObject("Caret", label.Owner).Add<CaretGraphic>();
        graphic.Owner.Rect.AnchorMin = Vector2.Zero;
        graphic.Owner.Rect.AnchorMax = Vector2.One;
        graphic.HitTarget = false;
        return graphic;
    }

    public void Hide() => Enabled = false;

    public void Show(int start, int end, bool caret, (int, int) composed)
    {
        // Comes before the comparison, because Hide keeps the record: showing the same state again
        // would otherwise return while still hidden.
        Enabled = true;
        var shown = (start, end, caret, composed, Label.ScrollOffset ?? default);
        if (shown == _shown)
            return;
        _shown = shown;
        Redraw();
    }

    protected override void Paint(SKCanvas canvas, Vector2 size)
    {
        canvas.Save();
        // Clipped before the shift, so the clip stays on the window while the text moves behind
        // it.
        canvas.ClipRect(SKRect.Create(size.X, size.Y));
        canvas.Translate(-_shown.ScrollOffset.X, -_shown.ScrollOffset.Y);
        PaintScrolled(canvas, size);
        canvas.Restore();
    }

    private void PaintScrolled(SKCanvas canvas, Vector2 size)
    {
        var (start, end, caret, composed, window) = _shown;
        using var paint = new SKPaint { Color = Selection };
        FillBehind(canvas, start, end, paint, lineHeight: 1);
        paint.Color = Label.Color;
        FillBehind(canvas, composed.Start, composed.End, paint, lineHeight: 0.05f);
        if (start != end || !caret || start >= Label.Layout.Characters.Length)
            return;
        var caretRect = FieldView.CaretOf(Label, start);
        // Keeps the whole caret inside the window: at width 100, offset 0 and X 99.5, it is drawn
        // at 98.5.
        canvas.DrawRect(Math.Min(caretRect.X, window.X + size.X - caretRect.Width), caretRect.Y, caretRect.Width, caretRect.Height, paint);
    }

    /// <summary>Fills the lower part of the lines behind these characters.</summary>
    private void FillBehind(SKCanvas canvas, int start, int end, SKPaint paint, float lineHeight)
    {
        var layout = Label.Layout;
        for (var i = start; i < Math.Min(end, layout.Characters.Length); i++)
        {
            var character = layout.Characters[i];
            var line = layout.Lines[character.Line];
            canvas.DrawRect(character.X, line.Top + line.Height * (1 - lineHeight), character.Width, line.Height * lineHeight, paint);
        }
    }
}
