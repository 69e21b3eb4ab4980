using System.Globalization;
using System.Text;

namespace Engine;

/// <summary>How a stretch of text looks. Sizes and heights are in canvas units.</summary>
internal readonly record struct TextStyle(float Size)
{
    public Color? Color { get; init; }
    public bool Bold { get; init; }
    public bool Italic { get; init; }
    public bool Strikethrough { get; init; }

    /// <summary>Height of its line; 0 leaves it to the format.</summary>
    public float LineHeight { get; init; }

    /// <summary>A sprite that is shown instead of the text.</summary>
    public Sprite? Sprite { get; init; }
}

/// <summary>A text without its tags, and what they said.</summary>
/// <param name="Visible">What the reader sees; a sprite is one U+FFFC.</param>
/// <param name="Sources">For each unit of <paramref name="Visible"/> its index in the source; null when nothing was left out.</param>
/// <param name="Styles">In order; each holds until the next begins.</param>
/// <param name="Length">Of the source.</param>
internal sealed record MarkedText(string Visible, int[]? Sources, IReadOnlyList<(int Start, TextStyle Style)> Styles, int Length);

/// <summary>Reads the tags of a text. Unknown tags stay in the text.</summary>
internal sealed class TextMarkup
{
    private const char ObjectReplacement = '\uFFFC';
    private const int MaxTagLength = 80;

    private readonly TextStyle _plain;
    private readonly SpriteAtlas? _sprites;
    private readonly StringBuilder _visible = new();
    private readonly List<int> _sources = [];
    private readonly List<(string Name, string Value)> _open = [];
    private readonly List<(int Start, TextStyle Style)> _styles = [];

    private TextMarkup(float size, SpriteAtlas? sprites)
    {
        _plain = new TextStyle(size);
        _sprites = sprites;
        _styles.Add((0, _plain));
    }

    public static MarkedText Read(string text, float size, bool tags, SpriteAtlas? sprites)
    {
        if (!tags || !text.Contains('<'))
            return new MarkedText(text, null, [(0, new TextStyle(size))], text.Length);
        return new TextMarkup(size, sprites).Read(text);
    }

    private MarkedText Read(string text)
    {
        var i = 0;
        while (i < text.Length)
        {
            var end = text[i] == '<' ? text.IndexOf('>', i, Math.Min(MaxTagLength, text.Length - i)) : -1;
            if (end > 0 && Apply(text[(i + 1)..end], i))
            {
                i = end + 1;
                continue;
            }
            Show(text[i], i);
            i++;
        }
        return new MarkedText(_visible.ToString(), [.. _sources], _styles, text.Length);
    }

    private void Show(char unit, int source)
    {
        _visible.Append(unit);
        _sources.Add(source);
    }

    /// <summary>False when this is no known tag.</summary>
    private bool Apply(string tag, int source)
    {
        if (tag.StartsWith('/'))
            return Close(tag[1..]);
        var split = tag.IndexOfAny(['=', ' ']);
        var name = split < 0 ? tag : tag[..split];
        var value = split < 0 ? "" : tag[(split + 1)..];
        if (name == "sprite")
            return ShowSprite(value, source);
        value = value.Trim('"', '\'', ' ');
        if (!IsKnownTag(name, value))
            return false;
        _open.Add((name, value));
        Restyle();
        return true;
    }

    private bool Close(string name)
    {
        var index = _open.FindLastIndex(tag => tag.Name == name);
        if (index < 0)
            return false;
        _open.RemoveAt(index);
        Restyle();
        return true;
    }

    private static bool IsKnownTag(string name, string value) =>
        name switch
        {
            "b" or "i" or "s" => value.Length == 0,
            "color" => Color.TryParse(value, out _),
            "size" or "line-height" => NumberIn(value) > 0,
            _ => false,
        };

    private void Restyle() => Start(_open.Aggregate(_plain, With));

    private static TextStyle With(TextStyle style, (string Name, string Value) tag) =>
        tag.Name switch
        {
            "b" => style with { Bold = true },
            "i" => style with { Italic = true },
            "s" => style with { Strikethrough = true },
            "color" => style with { Color = Color.TryParse(tag.Value, out var color) ? color : null },
            "size" => style with { Size = NumberIn(tag.Value) },
            _ => style with { LineHeight = NumberIn(tag.Value) },
        };

    private void Start(TextStyle style)
    {
        if (_styles[^1].Start == _visible.Length)
            _styles.RemoveAt(_styles.Count - 1);
        _styles.Add((_visible.Length, style));
    }

    /// <summary>By name, as in <c>sprite name="Coin"</c>, or by index, as in <c>sprite=3</c>.</summary>
    private bool ShowSprite(string value, int source)
    {
        if (_sprites == null)
            return false;
        var nameOrIndex = value[(value.IndexOf('=') + 1)..].Trim('"', '\'', ' ');
        var sprite =
            _sprites.Find(nameOrIndex) is { } named ? named
            : int.TryParse(nameOrIndex, NumberStyles.None, CultureInfo.InvariantCulture, out var index) && index < _sprites.Sprites.Count
                ? _sprites.Sprites[index]
            : null;
        if (sprite is null)
            return false;
        var style = _styles[^1].Style;
        Start(style with { Sprite = sprite });
        Show(ObjectReplacement, source);
        Start(style);
        return true;
    }

    private static float NumberIn(string value) =>
        float.TryParse(value, NumberStyles.AllowDecimalPoint, CultureInfo.InvariantCulture, out var number) ? number : 0;
}
