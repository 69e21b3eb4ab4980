/*
 * Shortens a number by dividing it in steps of a thousand, then appends the name that Suffix finds
 * for the power of ten removed.
 */
namespace Tesmira.Fishing;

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
        // Leaves four to six digits for the final division to turn into decimals: 1,234,567
        // becomes 1234 with exponent 6, then 1.234 and M.
        while (num >= 1_000_000)
        {
            num /= 1000;
            exponent += 3;
        }
        return (num / 1000.0).ToString(format) + GetKMBTNotation(exponent);
    }

    public static string GetKMBTNotation(int exponent) => Suffix(Notations, exponent);

    public static string GetSIPrefix(int exponent) => Suffix(SIPrefixes, exponent);

    /// <summary>
    /// Entry 0 belongs to exponent 3, so 6 gives entry 1. Exponents 0 and 4, or one past the table,
    /// give E0, E4 and so on.
    /// </summary>
    private static string Suffix(string[] names, int exponent) =>
        (exponent % 3 == 0 ? names.ElementAtOrDefault(exponent / 3 - 1) : null) ?? $"E{exponent:N0}";
}
