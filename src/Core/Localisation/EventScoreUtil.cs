/*
 * Turns a rank or a remaining score into text, reading the current language at each call to pick
 * the rank style and the unit table. A score is matched to a unit and cut to one decimal; outside
 * 0 to MaxScore, only the text before it remains.
 */
using System.Globalization;

namespace Tesmira.Core;

/// <summary>Formats ranks and scores of broadcaster events, abbreviated as is usual in the language.</summary>
public sealed class EventScoreUtil(IDeviceUtil deviceUtil)
{
    private const long MaxScore = 999_999_999_999;

    /// <summary>
    /// Largest first, since FormatScore takes the first unit that fits: 123,456,789 would otherwise
    /// be counted in ten thousands.
    /// </summary>
    private static readonly (long Size, string Label)[] EastAsianUnits =
    [
        (100_000_000, Label.CommonNumericUnitOneHundredMillions),
        (10_000, Label.CommonNumericUnitTenThousands),
    ];

    private static readonly (long Size, string Label)[] EnglishUnits =
    [
        (1_000_000_000, Label.CommonNumericAbbreviationBillion),
        (1_000_000, Label.CommonNumericAbbreviationMillion),
        (1000, Label.CommonNumericAbbreviationThousand),
    ];

    private static bool IsEastAsian => Localizer.GetLanguageString() is "ja" or "ko" or "zh-Hant";

    public string FormatRankString(int rank, CultureInfo cultureInfo) =>
        Localizer.GetFormattedString(Label.CommonRankUnit, IsEastAsian ? rank.ToString("N0", cultureInfo) : deviceUtil.FormatOrdinalString(rank));

    /// <summary>Formats the score that is still missing.</summary>
    public string FormatScoreString(long score, CultureInfo cultureInfo) =>
        Localizer.GetString(Label.BroadcasterEventLeft) + FormatScore(score, cultureInfo);

    private static string FormatScore(long score, CultureInfo cultureInfo)
    {
        if (score is < 0 or > MaxScore)
            return "";
        // Below the smallest unit nothing matches, and the default tuple's size of 0 means that
        // the score is written in full.
        var (size, label) = (IsEastAsian ? EastAsianUnits : EnglishUnits).FirstOrDefault(unit => score >= unit.Size);
        // In English, 1,259,999 gives 1.2 with the million label, and 999,999 gives 999.9 with the
        // thousand label.
        return size == 0 ? score.ToString("N0", cultureInfo) : Localizer.GetFormattedString(label, TrimNumber(score, size));
    }

    /// <summary>Cut, never rounded, to one decimal of the unit.</summary>
    private static string TrimNumber(long number, long unit) => (number / (unit / 10) / 10m).ToString("0.#", CultureInfo.InvariantCulture);
}
