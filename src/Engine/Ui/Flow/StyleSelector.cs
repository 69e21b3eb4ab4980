namespace Engine;

/// <summary>
/// Which elements a rule is for: "Type", "#name", ".class", joined without spaces where one element must match them all, and
/// with spaces where each must be somewhere below the one before.
/// </summary>
internal sealed class StyleSelector
{
    private readonly Part[] _parts;

    private StyleSelector(Part[] parts)
    {
        _parts = parts;
        Specificity = parts.Sum(part => (part.Name is null ? 0 : 10000) + part.Classes.Length * 100 + (part.Type is null ? 0 : 1));
    }

    /// <summary>Within a sheet, rules with a higher specificity override others. Names count more than classes, classes more than types.</summary>
    public int Specificity { get; }

    /// <summary>Null when the text is no selector.</summary>
    public static StyleSelector? Read(string text)
    {
        var parts = Array.ConvertAll(text.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries), Part.Read);
        return parts.Length == 0 || parts.Contains(null) ? null : new StyleSelector(parts!);
    }

    public bool Matches(Element element)
    {
        if (!_parts[^1].Matches(element))
            return false;
        var next = _parts.Length - 2;
        for (var above = element.ParentElement; above != null && next >= 0; above = above.ParentElement)
            if (_parts[next].Matches(above))
                next--;
        return next < 0;
    }

    private sealed record Part(string? Type, string? Name, string[] Classes)
    {
        public static Part? Read(string text)
        {
            string? type = null;
            string? name = null;
            var classes = new List<string>();
            var start = 0;
            while (start < text.Length)
            {
                var end = text.AsSpan(start + 1).IndexOfAny('.', '#') is >= 0 and var next ? start + 1 + next : text.Length;
                var word = text[start..end].TrimStart('.', '#');
                if (word.Length == 0)
                    return null;
                if (text[start] == '.')
                    classes.Add(word);
                else if (text[start] == '#')
                    name = word;
                else
                    type = word == "*" ? null : word;
                start = end;
            }
            return new Part(type, name, [.. classes]);
        }

        public bool Matches(Element element)
        {
            foreach (var name in Classes)
                if (!element.HasClass(name))
                    return false;
            return (Name is null || Name == element.Owner.Name) && (Type is null || IsOf(element.GetType(), Type));
        }

        private static bool IsOf(Type? type, string name)
        {
            for (; type is not null && type != typeof(Graphic); type = type.BaseType)
                if (type.Name == name)
                    return true;
            return false;
        }
    }
}
