namespace Tesmira.Fishing;

public enum DamageEffectType
{
    Small,
    Middle,
    High,
    Special,
}

public static class VodoMathUtility
{
    public static string GetBoostValueFormat(long value) =>
        Math.Abs(value) switch
        {
            < 1_000 => $"x{value}",
            < 1_000_000 => $"x{value / 1_000}K",
            < 1_000_000_000 => $"x{value / 1_000_000}m",
            < 1_000_000_000_000 => $"x{value / 1_000_000_000}b",
            < 10_000_000_000_000_000 => $"x{value / 1_000_000_000_000}t",
            _ => "x999t+",
        };

    /// <summary>Seconds for counting up: the more the amount multiplies, the longer.</summary>
    public static float GetDoCountDuration(long fromValue, long toValue) =>
        (toValue / Math.Max(fromValue, 1)) switch
        {
            < 3 => 0,
            < 5 => 1,
            < 10 => 2,
            < 15 => 3,
            < 20 => 4,
            _ => 5,
        };

    public static DamageEffectType CalcDamageEffectType(long damage) =>
        damage switch
        {
            > 999 => DamageEffectType.Special,
            > 199 => DamageEffectType.High,
            > 149 => DamageEffectType.Middle,
            _ => DamageEffectType.Small,
        };

    public static Vector3 CalcPosOffsetY(SceneObject target, float offset) => target.Position + Vector3.UnitY * offset;

    /// <summary>An index into a ring of <paramref name="count"/> items: -1 is the last. 0 for an empty ring.</summary>
    public static int Wrap(int index, int count) => count == 0 ? 0 : (index % count + count) % count;

    /// <summary>The item at the index, else the first or the last.</summary>
    public static T? Nearest<T>(this IReadOnlyList<T> items, int index) => items.Count == 0 ? default : items[Math.Clamp(index, 0, items.Count - 1)];
}

/// <summary>Large numbers in short: 1,500,000 is 1.5M.</summary>
public static class DigitUtil
{
    private static readonly string[] Notations =
        "K M B T Qa Qi Sx Sp Oc No Dc Ud Dd Td Qad Qid Sxd Spd Ocd Nod Vg Uvg Dvg Tvg Qavg Qivg Sxvg Spvg Ocvg Novg".Split(' ');
    private static readonly string[] SIPrefixes = "k M G T P E Z Y R Q".Split(' ');

    /// <param name="format">Not applied below 1,000.</param>
    public static string GetNumericStringWithKMBTNotation(long num, string format)
    {
        if (num < 1000)
            return num.ToString();
        var exponent = 3;
        while (num >= 1_000_000)
        {
            num /= 1000;
            exponent += 3;
        }
        return (num / 1000.0).ToString(format) + GetKMBTNotation(exponent);
    }

    public static string GetKMBTNotation(int exponent) => Suffix(Notations, exponent);

    public static string GetSIPrefix(int exponent) => Suffix(SIPrefixes, exponent);

    private static string Suffix(string[] names, int exponent) =>
        (exponent % 3 == 0 ? names.ElementAtOrDefault(exponent / 3 - 1) : null) ?? $"E{exponent:N0}";
}
