namespace Tesmira.Avatars;

/// <summary>
/// The colours of a part from its file: a line for each colour that the item can have, and in it one colour for each shader
/// property.
/// </summary>
internal sealed class ColorTable
{
    private readonly IReadOnlyList<NameHash> _properties;
    private readonly List<Color[]> _rows = [];

    /// <summary>Lines that begin with "//" are comments. What is no colour counts as transparent.</summary>
    public ColorTable(string text, IReadOnlyList<NameHash> properties)
    {
        _properties = properties;
        foreach (var line in text.Replace("\r", "").Split('\n'))
            if (line.Split(',') is { Length: >= 2 } fields && !line.StartsWith("//", StringComparison.Ordinal))
                _rows.Add([
                    .. properties.Select((_, i) => i < fields.Length && Color.TryParse(fields[i].Trim(), out var color) ? color : Color.Clear),
                ]);
    }

    /// <summary>Gives the material the colours of an id such as "0001". One that the file lacks changes nothing.</summary>
    public void SetColor(Material material, string colorId)
    {
        if (!int.TryParse(colorId, out var number) || number < 1 || number > Math.Min(_rows.Count, PartsSet.MaxColors))
            return;
        for (var i = 0; i < _properties.Count; i++)
            if (material.Has(_properties[i]))
                material.Set(_properties[i], _rows[number - 1][i]);
    }
}
