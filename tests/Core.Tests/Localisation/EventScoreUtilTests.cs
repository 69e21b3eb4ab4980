/*
 * Checks how scores are shortened: digits past the first decimal are cut, not rounded, and a
 * decimal of zero is left out. So 10,500 is 1.05万 and becomes "1万", and 1,250 becomes "1.2K".
 */
using System.Globalization;

namespace Tesmira.Core;

public class EventScoreUtilTests
{
    [Theory]
    [InlineData("ja", 9_999, "9,999")]
    [InlineData("ja", 10_500, "1万")]
    [InlineData("ja", 99_999_999, "9999.9万")]
    [InlineData("en", 1_250, "1.2K")]
    [InlineData("en", 1_000_000_000, "1B")]
    [InlineData("en", -1, "")]
    public void A_score_is_cut_to_one_decimal_of_the_languages_unit(string language, long score, string expected)
    {
        using var app = TestApp.Start(AppSetup.MakeOptions());
        Localizer.Setup(null, language, null);
        // Formatting a score does not need the device helper, so null will do. A score of -1
        // leaves only the label.
        var text = new EventScoreUtil(deviceUtil: null!).FormatScoreString(score, CultureInfo.InvariantCulture);
        Assert.Equal(Localizer.GetString(Label.BroadcasterEventLeft) + expected, text);
    }
}
