namespace Tesmira.Core;

/// <summary>Chinese writes many characters in another way than Japanese, so there each font has a sister that draws in its place.</summary>
internal static class LocalizeFont
{
    private static readonly string[] Fonts = ["Fonts/Medium", "Fonts/Bold"];

    public static void Setup(string language)
    {
        foreach (var path in Fonts)
        {
            var font = App.Assets.Load<Font>(path);
            if (font != null)
                font.StandIn = language == "zh-Hant" ? App.Assets.Load<Font>(path + "Chinese") : null;
        }
    }
}
