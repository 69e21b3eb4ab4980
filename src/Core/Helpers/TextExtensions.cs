/*
 * Counts digits, parses numbers leniently, writes colours as hex and strips whitespace, with the
 * invariant culture wherever numbers are parsed or written.
 */
using System.Globalization;
using System.Text.RegularExpressions;

namespace Tesmira.Core;

/// <summary>Numbers and colours as text, and back.</summary>
public static partial class TextExtensions
{
    public static int GetPositiveDigits(this int self) => GetNumberOfDigits(self);

    public static int GetPositiveDigits(this long self) => GetNumberOfDigits(self);

    /// <summary>
    /// The sign doesn't count: -120 gives 3, and 0 gives 1. As a BigInteger, even int.MinValue has
    /// an absolute value.
    /// </summary>
    public static int GetNumberOfDigits(this BigInteger self) => BigInteger.Abs(self).ToString(CultureInfo.InvariantCulture).Length;

    /// <summary>0 for a text that is no such number.</summary>
    public static long ConvertToLong(this string? self) => long.TryParse(self, CultureInfo.InvariantCulture, out var number) ? number : 0;

    /// <inheritdoc cref="ConvertToLong"/>
    public static BigInteger ConvertToBigInteger(this string? self) =>
        BigInteger.TryParse(self, CultureInfo.InvariantCulture, out var number) ? number : 0;

    /// <summary>Six digits without "#".</summary>
    public static string ToHexRGB(this Color color, bool lowerCase = false) => color.ToHexRGBA(lowerCase)[..6];

    public static string ToHexRGBA(this Color color, bool lowerCase = false)
    {
        // Alpha must stay last, since ToHexRGB keeps just the first six digits.
        ReadOnlySpan<byte> channels = [ToByte(color.R), ToByte(color.G), ToByte(color.B), ToByte(color.A)];
        return lowerCase ? Convert.ToHexStringLower(channels) : Convert.ToHexString(channels);
    }

    /// <summary>
    /// Removes the matches instead of shrinking them to one space: "a  b" becomes "ab", while "a b"
    /// and line breaks stay.
    /// </summary>
    public static string RemoveTabAndMoreThanDoubleSpace(this string self) => TabsAndRuns().Replace(self, "");

    /// <summary>
    /// Clamps before the cast, so that 1.2 gives 255 and doesn't wrap round.
    /// </summary>
    private static byte ToByte(float channel) => (byte)Math.Clamp(MathF.Round(channel * 255), 0, 255);

    [GeneratedRegex(@"[^\S\r\n]{2,}|\t")]
    private static partial Regex TabsAndRuns();
}
