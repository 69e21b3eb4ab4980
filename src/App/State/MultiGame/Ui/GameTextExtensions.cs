using System.Globalization;

namespace Tesmira.Features;

/// <summary>Numbers that count up, labels and units in a game's texts.</summary>
public static class GameTextExtensions
{
    private const int CountSteps = 100;

    /// <summary>Counts to a total of any size. Without a duration it is shown at once, and there is no tween.</summary>
    public static Tween? DoCountText(this TextGraphic text, BigInteger fromValue, BigInteger toValue, float duration, string prefix = "")
    {
        return Count(text, duration, 1f / CountSteps, part => Show((int)MathF.Round(part * CountSteps)));

        void Show(int step) => text.SetText($"{toValue - (toValue - fromValue) * (CountSteps - step) / CountSteps:N0}", prefix);
    }

    /// <param name="callback">Called at the end of the tween; without a duration there is none.</param>
    public static Tween? DoCountText(
        this TextGraphic text,
        long fromValue,
        long toValue,
        float duration,
        string prefix = "",
        string suffix = "",
        Func<long, string>? customValueFormatFunc = null,
        Action? callback = null
    )
    {
        return Count(text, duration, 0, part => Show(toValue - (long)Math.Round((toValue - fromValue) * (1.0 - part))))
            ?.Then(() => callback?.Invoke());

        void Show(long value) => text.SetText(customValueFormatFunc?.Invoke(value) ?? $"{value:N0}", prefix, suffix);
    }

    public static void SetText(this TextGraphic text, string str, string prefix = "", string suffix = "") => text.Text = prefix + str + suffix;

    public static void Localize(this TextGraphic text, string localizeKey) => GameLocalizer.SetText(text, localizeKey);

    public static void LocalizeFormatted(this TextGraphic text, string localizeKey, params object?[] args) =>
        GameLocalizer.SetFormattedStringText(text, localizeKey, args);

    /// <summary>Grams as kilograms, cut after two decimals.</summary>
    public static string Weight(this string str) =>
        $"{Math.Truncate(decimal.Parse(str, NumberStyles.Float, CultureInfo.CurrentCulture) / 10) / 100:0.##}kg";

    public static string Height(this string str) => str + "cm";

    private static Tween? Count(TextGraphic text, float duration, float from, Action<float> show)
    {
        if (duration != 0)
            return Tween.Value(from, 1, duration, show).With(Ease.InQuad).BoundTo(text.Owner);
        show(1);
        return null;
    }
}
