namespace Tesmira.Core;

/// <summary>Many characters have other glyphs in Chinese than in Japanese, so for Chinese each font is replaced by a Chinese one.</summary>
internal static class LocalizeFont
{
    private static readonly string[] Fonts = ["Fonts/Medium", "Fonts/Bold"];

    public static void Setup(string language)
    {
        foreach (var path in Fonts)
        {
            var font = App.Assets.Load<Font>(path);
            if (font != null)
                font.Replacement = language == "zh-Hant" ? App.Assets.Load<Font>(path + "Chinese") : null;
        }
    }
}
