namespace Engine;

/// <summary>Which characters are pictures in colour.</summary>
public static class Emoji
{
    private const char AsText = '\uFE0E';
    private const char AsPicture = '\uFE0F';
    private const int FirstPictureBlock = 0x1F000;

    // Older characters that are shown as emoji by default; the rest of their blocks is text.
    private const string OldPictures = "⌚⌛⏩⏪⏫⏬⏰⏳◽◾☔☕♈♉♊♋♌♍♎♏♐♑♒♓♿⚓⚡⚪⚫⚽⚾⛄⛅⛎⛔⛪⛲⛳⛵⛺⛽✅✊✋✨❌❎❓❔❕❗➕➖➗➰➿⬛⬜⭐⭕";

    /// <param name="grapheme">The whole grapheme; a selector in it may ask for a picture or for text.</param>
    /// <param name="first">Its first code point.</param>
    public static bool IsColored(ReadOnlySpan<char> grapheme, int first)
    {
        if (grapheme.Contains(AsPicture))
            return true;
        if (grapheme.Contains(AsText))
            return false;
        // The code points after the emoji are rare kanji.
        return first >= FirstPictureBlock ? first < 0x20000 : OldPictures.Contains((char)first);
    }
}
