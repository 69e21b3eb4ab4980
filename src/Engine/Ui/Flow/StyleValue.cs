namespace Engine;

/// <summary>How values are written in style sheets: as in all other files, and lengths with "%" or as "auto".</summary>
internal static class StyleValue
{
    public static object? Read(Type type, string text)
    {
        type = Nullable.GetUnderlyingType(type) ?? type;
        if (type == typeof(Length))
            return ReadLength(text);
        if (type == typeof(Font))
            return App.Assets.Load<Font>(text);
        if (type == typeof(Texture))
            return App.Assets.Load<Texture>(text);
        // One number applies to all sides, corners or directions.
        if (AuthoredText.Numbers(text, 1) is [var all])
            text =
                type == typeof(Vector2) ? $"{text} {text}"
                : type == typeof(Vector4) ? $"{text} {text} {text} {text}"
                : text;
        return AuthoredText.Read(type, text);
    }

    private static object? ReadLength(string text)
    {
        if (text == "auto")
            return Length.Auto;
        if (text.EndsWith('%') && AuthoredText.Numbers(text[..^1], 1) is [var part])
            return Length.Percent(part);
        return AuthoredText.Numbers(text, 1) is [var value] ? new Length(value, LengthUnit.Unit) : null;
    }
}
