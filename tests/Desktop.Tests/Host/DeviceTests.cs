/*
 * Checks how DesktopDeviceUtil writes ordinals, dates and plural forms for different languages and
 * regions. Each test starts an app, hands a new device to Localizer.Setup, and then asks the
 * device or the Localizer for texts. The setup has to come first, as it sets the language and
 * region that the answers follow.
 */
using Tesmira.Core;
using Tesmira.Desktop;

public class DeviceTests
{
    /// <summary>
    /// The numbers are picked where the last digit misleads: 12 is 12th and not 12nd, and in
    /// Russian 21 takes the singular while 12 takes another form than 3.
    /// </summary>
    [Theory]
    [InlineData("ja", 3, "3", "あと3日", "2024/03/02 15:04")]
    [InlineData("en", 1, "1st", "1 day left", null)]
    [InlineData("en", 12, "12th", "12 days left", null)]
    [InlineData("de", 2, "2.", "Noch 2 Tage", "02.03.2024 15:04")]
    [InlineData("ru", 21, "21-й", "Ещё 21 день", "02.03.2024 15:04")]
    [InlineData("ru", 3, "3-й", "Ещё 3 дня", "02.03.2024 15:04")]
    [InlineData("ru", 12, "12-й", "Ещё 12 дней", "02.03.2024 15:04")]
    public void Numbers_and_dates_follow_the_rules_of_the_language(string language, int number, string ordinal, string days, string? date)
    {
        using var app = TestApp.Start(AppSetup.MakeOptions());
        var device = new DesktopDeviceUtil(null!);
        Localizer.Setup(null, language, device);
        Assert.Equal(ordinal, device.FormatOrdinalString(number));
        Assert.Equal(days, Localizer.GetFormattedString(Label.GachaClosetButtonDiscountEndsDay, number));
        if (date != null)
            Assert.Equal(date, device.FormatDate("2024-03-02T15:04:05", DateFormat.YearMonthDayHourMinute));
        // Text that is no date comes back as it is.
        Assert.Equal("soon", device.FormatDate("soon", DateFormat.MonthDayHourMinute));
    }

    [Theory]
    [InlineData("GB", "25/12/2024 15:04")]
    [InlineData("JP", "12/25/2024 3:04 PM")] // English has no format for Japan, so the usual one is used
    public void Dates_follow_the_region_that_the_language_is_spoken_in(string region, string date)
    {
        using var app = TestApp.Start(AppSetup.MakeOptions());
        var device = new DesktopDeviceUtil(null!);
        Localizer.Setup("US", "en", device);
        // The later setup must replace the earlier one: if US stayed in force, the row for GB
        // would get the month first.
        Localizer.Setup(region, "en", device);
        Assert.Equal(date, device.FormatDate("2024-12-25T15:04:05", DateFormat.YearMonthDayHourMinute));
    }

    [Theory]
    [InlineData("en", "other one other")]
    [InlineData("fr", "one one other")]
    [InlineData("ru", "many one few")]
    public void Zero_one_and_two_take_the_plural_forms_of_the_language(string language, string forms)
    {
        using var app = TestApp.Start(AppSetup.MakeOptions());
        var device = new DesktopDeviceUtil(null!);
        Localizer.Setup(null, language, device);
        // The range gives 0, 1 and 2, so "many one few" means many for 0, one for 1 and few for 2.
        Assert.Equal(forms, string.Join(' ', Enumerable.Range(0, 3).Select(device.GetPluralType)));
    }
}
