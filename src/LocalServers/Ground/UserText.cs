using System.Globalization;
using System.Text;

namespace Tesmira.LocalServers;

/// <summary>What one user writes and others are shown: names, titles, comments.</summary>
internal static class UserText
{
    /// <summary>The maximum number of accents on one letter. No script needs more, and piles of them cover the lines above and below.</summary>
    private const int MaxMarks = 4;

    /// <summary>The text on one line, with single spaces; empty when nothing of it can be seen.</summary>
    public static string Clean(string text)
    {
        var clean = new StringBuilder();
        var marks = 0;
        var isVisible = false;
        foreach (var rune in text.EnumerateRunes())
        {
            var category = Rune.GetUnicodeCategory(rune);
            marks =
                category is UnicodeCategory.NonSpacingMark or UnicodeCategory.EnclosingMark ? marks + 1
                : category is UnicodeCategory.Format ? marks
                : 0;
            if (Rune.IsControl(rune) || Rune.IsWhiteSpace(rune) || IsBlankLetter(rune))
                clean.Append(clean.Length == 0 || clean[^1] == ' ' ? "" : " ");
            else if (marks <= MaxMarks)
            {
                clean.Append(rune.ToString());
                isVisible |= marks == 0 && category != UnicodeCategory.Format;
            }
        }
        return isVisible ? clean.ToString().TrimEnd() : "";
    }

    /// <summary>The Hangul fillers and the empty Braille cell, which Unicode does not count as spaces.</summary>
    private static bool IsBlankLetter(Rune rune) => rune.Value is 0x115F or 0x1160 or 0x3164 or 0xFFA0 or 0x2800;
}
