namespace Tesmira.Avatars;

/// <summary>
/// The colours of a part from its file: a line for each colour that the item can have, and in it one colour for each shader
/// property.
/// </summary>
internal sealed class ColorTable
{
    private readonly IReadOnlyList<NameHash> _properties;
    private readonly List<Color[]> _rows = [];

    /// <summary>Lines that begin with "//" are comments. A field that is not a colour counts as transparent.</summary>
    public ColorTable(string text, IReadOnlyList<NameHash> properties)
    {
        _properties = properties;
        foreach (var line in text.Replace("\r", "").Split('\n'))
            if (line.Split(',') is { Length: >= 2 } fields && !line.StartsWith("//", StringComparison.Ordinal))
                _rows.Add([
                    .. properties.Select((_, i) => i < fields.Length && Color.TryParse(fields[i].Trim(), out var color) ? color : Color.Clear),
                ]);
    }

    /// <summary>The colours of an id such as "0001", or null when the file lacks it.</summary>
    public IReadOnlyList<Color>? RowOf(string? colorId) =>
        int.TryParse(colorId, out var number) && number <= PartsSet.MaxColors ? _rows.ElementAtOrDefault(number - 1) : null;

    public void SetColor(Material material, string colorId)
    {
        if (RowOf(colorId) is not { } row)
            return;
        for (var i = 0; i < _properties.Count; i++)
            if (material.Has(_properties[i]))
                material.Set(_properties[i], row[i]);
    }
}
