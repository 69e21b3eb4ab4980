using System.Globalization;
using System.Text;

namespace Engine;

/// <summary>Cleans and shortens text before it is put into a field.</summary>
internal static class TypedText
{
    /// <summary>Unifies line breaks and removes control characters. In a single-line field, line breaks and tabs become spaces.</summary>
    public static string Clean(string text, bool multiline)
    {
        var clean = new StringBuilder(text.Length);
        foreach (var character in text.ReplaceLineEndings("\n"))
            if (character is '\n' or '\t')
                clean.Append(multiline ? character : ' ');
            else if (!char.IsControl(character))
                clean.Append(character);
        return clean.ToString();
    }

    /// <summary>As many whole graphemes as fit into this many UTF-16 units.</summary>
    public static string Cut(string text, int units)
    {
        var end = 0;
        while (end < text.Length && end + StringInfo.GetNextTextElementLength(text.AsSpan(end)) is var next && next <= units)
            end = next;
        return text[..end];
    }
}
