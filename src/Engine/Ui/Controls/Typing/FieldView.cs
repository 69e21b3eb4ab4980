namespace Engine;

/// <summary>Where the caret of a field is, and which part of a long text is shown. Points count from the label's upper left corner.</summary>
internal static class FieldView
{
    public const float CaretWidth = 1.5f;

    /// <summary>As a part of a line's height. A text that shrinks until its letters fit may be higher by this much.</summary>
    private const float MaxLeading = 0.125f;

    /// <summary>The caret before this character, with its upper left corner at X and Y.</summary>
    public static Rect CaretOf(TextGraphic label, int index)
    {
        var layout = label.Layout;
        var character = layout.Characters[index];
        var line = layout.Lines[character.Line];
        return new Rect(character.X, line.Top, CaretWidth, line.Height);
    }

    /// <summary>Whether the letters fit. The space above and below them may stick out.</summary>
    public static bool Fits(TextGraphic label)
    {
        var layout = label.Layout;
        var window = label.Owner.Rect.Area.Size;
        return layout.Size.X <= window.X && layout.Size.Y - layout.Lines[^1].Height * MaxLeading <= window.Y;
    }

    /// <summary>How far the text must move behind its window for the caret to show. It moves no further than it must.</summary>
    public static Vector2 ScrollOffsetFor(TextGraphic label, Rect caret)
    {
        var layout = label.Layout;
        var window = label.Owner.Rect.Area.Size;
        var min = 0f;
        var max = 0f;
        foreach (var character in layout.Characters)
        {
            min = Math.Min(min, character.X);
            max = Math.Max(max, character.X + character.Width);
        }
        var current = label.ScrollOffset ?? default;
        return new(
            // A wrapped line is wider than the window only by the space at its end.
            label.Wrap
                ? 0
                : ScrollOffsetFor(current.X, caret.X, caret.Max.X, min, max + CaretWidth, window.X),
            ScrollOffsetFor(current.Y, caret.Y, caret.Max.Y, 0, layout.Lines[^1].Top + layout.Lines[^1].Height, window.Y)
        );
    }

    public static Rect OnScreen(TextGraphic label, Rect caret)
    {
        var rect = label.Owner.Rect;
        var offset = label.ScrollOffset ?? default;
        var top = new Vector2(rect.Area.X + caret.X - offset.X, rect.Area.Max.Y - caret.Y + offset.Y);
        var from = rect.ToScreen(top - new Vector2(0, caret.Height));
        var to = rect.ToScreen(top + new Vector2(caret.Width, 0));
        return new Rect(from.X, from.Y, to.X - from.X, to.Y - from.Y);
    }

    private static float ScrollOffsetFor(float current, float from, float to, float min, float max, float window)
    {
        if (max - min <= window)
            return 0;
        current = Math.Clamp(current, to - window, Math.Max(to - window, from));
        return Math.Clamp(current, min, max - window);
    }
}
