using System.Globalization;
using System.Text;
using SkiaSharp;

namespace Engine;

/// <summary>
/// All fonts of the app, and the choice between them for each grapheme: the wanted one, then the others by the nearest
/// weight, then those of the system. Emoji come from the font with colours.
/// </summary>
internal sealed class FontFallback(Func<IReadOnlyList<Font>> load)
{
    private const int NormalWeight = 500;

    private readonly Dictionary<(FontFace Wanted, int CodePoint, bool Colored), FontFace> _known = [];
    private readonly Dictionary<string, Font?> _system = new(StringComparer.OrdinalIgnoreCase);

    private IReadOnlyList<Font> Fonts => field ??= load();

    /// <summary>The face of a text that names no font.</summary>
    public FontFace DefaultFace =>
        field ??=
            ByWeight(NormalWeight).Select(font => font.Face).FirstOrDefault(face => !face.HasColors)
            ?? FaceOf(SKTypeface.Default)
            ?? throw new InvalidOperationException("There is no font.");

    public Font? Find(string family)
    {
        foreach (var font in ByWeight(NormalWeight))
        {
            if (family.Equals(font.Face.Typeface.FamilyName, StringComparison.OrdinalIgnoreCase))
                return font;
        }
        if (!_system.TryGetValue(family, out var found))
        {
            found = FaceOf(SKFontManager.Default.MatchFamily(family)) is { } face ? new Font(face) : null;
            _system[family] = found;
        }
        return found;
    }

    /// <summary>The bold face of the same family, or the face itself when the app has none.</summary>
    public FontFace BoldOf(FontFace face)
    {
        foreach (var font in Fonts)
        {
            if (font.Face.Typeface.IsBold && font.Face.Typeface.FamilyName == face.Typeface.FamilyName)
                return font.Face;
        }
        return face;
    }

    /// <summary>The face for one grapheme, with its marks, joiners and skin tones.</summary>
    /// <param name="previous">Face of the grapheme before it. Spaces stay with it, so that they split no run.</param>
    public FontFace FaceFor(ReadOnlySpan<char> grapheme, FontFace preferred, FontFace previous)
    {
        Rune.DecodeFromUtf16(grapheme, out var first, out _);
        if (IsBlank(first))
            return previous.HasColors ? preferred : previous;
        var key = (preferred, first.Value, Emoji.IsColored(grapheme, first.Value));
        if (!_known.TryGetValue(key, out var face))
        {
            face = Choose(preferred, first.Value, key.Item3);
            _known[key] = face;
        }
        return face;
    }

    private static bool IsBlank(Rune character) =>
        Rune.GetUnicodeCategory(character) is UnicodeCategory.SpaceSeparator or UnicodeCategory.Control or UnicodeCategory.Format;

    private static FontFace? FaceOf(SKTypeface? typeface)
    {
        var index = 0;
        using var stream = typeface?.OpenStream(out index);
        return stream is null ? null : new FontFace(SKData.Create(stream), index, typeface!.FamilyName);
    }

    private FontFace Choose(FontFace preferred, int codePoint, bool colored)
    {
        if (!colored && preferred.Has(codePoint))
            return preferred;
        var others = ByWeight(preferred.Typeface.FontWeight).Select(font => font.Face).Where(face => face.Has(codePoint));
        // Plain fonts also know some emoji, and the one with colours also has digits.
        return others.OrderByDescending(face => face.HasColors == colored).FirstOrDefault() ?? SystemFaceFor(codePoint) ?? preferred;
    }

    private FontFace? SystemFaceFor(int codePoint)
    {
        using var typeface = SKFontManager.Default.MatchCharacter(codePoint);
        return typeface is null ? null : Find(typeface.FamilyName)?.Face;
    }

    private IEnumerable<Font> ByWeight(int weight) =>
        Fonts.OrderBy(font => Math.Abs(font.Face.Typeface.FontWeight - weight)).ThenBy(font => font.Face.Name, StringComparer.Ordinal);
}
