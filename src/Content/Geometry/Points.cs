using System.Globalization;

namespace Tesmira.Content;

/// <summary>Reads drawn curves: pairs in millimetres, written "x,y x,y".</summary>
internal static class Points
{
    public static Vector2[] Of(string pairs) =>
        [.. pairs.Split(' ').Select(pair => pair.Split(',')).Select(pair => new Vector2(Number(pair[0]), Number(pair[1])) / 1000)];

    private static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);
}
