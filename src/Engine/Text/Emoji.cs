namespace Engine;

/// <summary>Tells which characters are shown as emoji in colour.</summary>
public static class Emoji
{
    private const char TextSelector = '\uFE0E';
    private const char EmojiSelector = '\uFE0F';
    private const int FirstEmojiBlock = 0x1F000;

    // Older characters that are shown as emoji by default; the rest of their blocks is text.
    private const string OldEmoji = "⌚⌛⏩⏪⏫⏬⏰⏳◽◾☔☕♈♉♊♋♌♍♎♏♐♑♒♓♿⚓⚡⚪⚫⚽⚾⛄⛅⛎⛔⛪⛲⛳⛵⛺⛽✅✊✋✨❌❎❓❔❕❗➕➖➗➰➿⬛⬜⭐⭕";

    /// <param name="grapheme">The whole grapheme; a selector in it may request an emoji or text.</param>
    /// <param name="first">Its first code point.</param>
    public static bool IsColored(ReadOnlySpan<char> grapheme, int first)
    {
        if (grapheme.Contains(EmojiSelector))
            return true;
        if (grapheme.Contains(TextSelector))
            return false;
        // The code points after the emoji are rare kanji.
        return first >= FirstEmojiBlock ? first < 0x20000 : OldEmoji.Contains((char)first);
    }
}
