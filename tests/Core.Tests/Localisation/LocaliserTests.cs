/*
 * Tests how texts reach the user: the conversion of translators' placeholders, the choice of
 * language, font and culture at a start, and the translation of phrases that come as "Japanese /
 * English". The tests that call Localizer.Setup start a test program with the real options first,
 * as texts and fonts come from its assets.
 */
namespace Tesmira.Core;

public class LocaliserTests
{
    /// <summary>
    /// Numbered placeholders count from 1 and ours from 0, so "%10$s" becomes "{9}". A bare "%d" is
    /// converted only in a plural text, where it stands for the first value.
    /// </summary>
    [Theory]
    [InlineData("Hello %1$s, you have %2$s", false, "Hello {0}, you have {1}")]
    [InlineData("%10$s of %1$s", false, "{9} of {0}")]
    [InlineData("&lt;b&gt; a\\/b %d", false, "<b> a/b %d")]
    [InlineData("%d items of %2$d", true, "{0} items of {1}")]
    public void Placeholders_of_translators_texts_are_converted(string text, bool isPlural, string expected) =>
        Assert.Equal(expected, LokaliseUtil.Convert(text, isPlural));

    [Fact]
    public void Each_start_speaks_the_language_of_the_host()
    {
        using var app = TestApp.Start(AppSetup.MakeOptions());
        var warnings = new List<string>();
        // Listens before the first Setup, so the single warning expected below covers the earlier
        // starts, too.
        App.Log.Written.Where(entry => entry.Level == LogLevel.Warning).Subscribe(entry => warnings.Add(entry.Message));
        var font = App.Assets.Load<Font>("Fonts/Bold")!;
        Assert.True(Localizer.Setup("TW", "zh-Hant", null));
        Assert.Equal(App.Assets.Load<Font>("Fonts/BoldChinese"), font.Replacement);

        Assert.True(Localizer.Setup("DE", "de", null));
        Assert.Equal(("Abbrechen", "1.234,5"), (Localizer.GetString(Label.CommonCancel), 1234.5.ToString("N1", Localizer.Culture)));
        // A later Setup must undo what an earlier one did to the shared font.
        Assert.Null(font.Replacement);
        Assert.False(Localizer.ShouldShowTokushou());
        // An unknown key gives an empty text. Asking for it twice adds just one warning to the
        // log.
        Assert.Equal(("", ""), (Localizer.GetString("nobody_wrote_this"), Localizer.GetFormattedString("nobody_wrote_this", 1)));
        Assert.Single(warnings);

        Assert.True(Localizer.Setup("FR", "fr", null));
        // French puts a no-break space before the colon.
        Assert.Equal("Abonnés\u00A0: 12", Localizer.GetLabelledValue(Label.SettingsFollowers, "12"));

        // This code is not taken as a language here, and the texts fall back to Japanese.
        Assert.True(Localizer.Setup(null, "pt-br", null));
        Assert.Equal(("ja", true), (Localizer.GetLanguageString(), Localizer.ShouldShowTokushou()));
    }

    /// <summary>
    /// Japanese takes the part before the slash and English the one after it. Other languages look
    /// up a translation and fall back to the English part. An entry without a slash is shown as it
    /// is, and null gives an empty text.
    /// </summary>
    [Theory]
    [InlineData("ja", "ピザ / Pizza", "ピザ")]
    [InlineData("en", "エレベーター / Elevator", "Elevator")]
    [InlineData("de", "エレベーター / Elevator", "Aufzug")]
    [InlineData("fr", "眠そうな / Sleepy ", "Qui a sommeil\u00A0: ")]
    [InlineData("de", "だれも訳していない / Nobody translated this", "Nobody translated this")]
    [InlineData("de", "ann", "ann")]
    [InlineData("de", null, "")]
    public void A_phrase_of_a_list_is_shown_in_the_users_language(string language, string? entry, string shown)
    {
        using var app = TestApp.Start(AppSetup.MakeOptions());
        Localizer.Setup(null, language, null);
        Assert.Equal(shown, entry.InOwnLanguage());
    }
}
