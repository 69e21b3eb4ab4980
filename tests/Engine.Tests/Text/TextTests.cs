/// <summary>
/// Checks text layout with real fonts: which glyphs are chosen, where lines break, how text shrinks
/// or is cut, and how points map to characters. Most tests call Lay, which runs the shared
/// TextEngine with the base Format or a variation of it, and then inspect the pieces, lines and
/// characters of the TextLayout. LinesOf turns a layout back into text with "|" between the lines,
/// so expected breaks can be read directly. Sizes are chosen so that widths can be counted in
/// kanji.
/// </summary>
public class TextTests
{
    private const float Size = 10; // a kanji is as wide

    /// <summary>
    /// Shared by the tests of this class, so the font files need not be read anew for each test.
    /// The fallback gets a function that reads them, not the fonts themselves.
    /// </summary>
    private static readonly TextEngine Engine = new(new FontFallback(() => [.. Directory.GetFiles(TestFonts.Folder, "*.ttf").Select(Read)]));

    /// <summary>
    /// The starting point that tests vary by "with". Wrap is on, but Lay's default width is
    /// infinite, so without a width given, lines end at line breaks alone.
    /// </summary>
    private static readonly TextFormat Format = new(null, Size, Vector2.Zero, Wrap: true, TextOverflow.Visible, 0, 0, Rich: false, null);

    [Theory]
    [InlineData("配信中 LIVE 🔴 Ünïcödé ¥1,200")]
    [InlineData("한국어, ไทย, 繁體中文, ❤ ★ ♪ ①")]
    [InlineData("👋🏽 👨‍👩‍👧‍👦 🇯🇵 1️⃣ ❤️ 葛󠄀 か゚")]
    public void Every_character_is_shown_in_a_font_that_has_it(string text)
    {
        // Glyph 0 is what a font gives for a character it does not have.
        foreach (var piece in Lay(text).Pieces)
            Assert.DoesNotContain((ushort)0, piece.Glyphs);
    }

    [Theory]
    [InlineData("👋🏽")]
    [InlineData("👨‍👩‍👧‍👦")]
    [InlineData("🇯🇵")]
    [InlineData("1️⃣")]
    [InlineData("❤️")]
    [InlineData("葛󠄀")]
    [InlineData("\u2001")] // stands for a picture that is laid over it
    public void A_character_of_several_code_units_has_one_position(string sign)
    {
        // Characters has one entry per UTF-16 code unit and one more for the end of the text. The
        // slice drops the first kana and that end, so places[0] is where the sign begins and
        // places[sign.Length] is the kana after it.
        var places = Lay("あ" + sign + "い").Characters[1..^1].ToArray();

        Assert.InRange(places[0].Width, Size * 0.9f, Size * 1.3f);
        // The first code unit carries the whole width. The others sit at the same X with width 0,
        // so a caret cannot stop inside the sign.
        Assert.All(places[1..sign.Length], place => Assert.Equal((places[0].X, 0), (place.X, place.Width)));
        Assert.Equal(places[0].X + places[0].Width, places[sign.Length].X, 3);
    }

    /// <summary>
    /// The width is that of four kanji. A line break belongs to the line that it ends, and one at
    /// the very end opens an empty last line, hence the closing "|" in that row.
    /// </summary>
    [Theory]
    [InlineData("あいうえおか", "あいう|えおか")] // no line has only the last two letters
    [InlineData("あいうえ、お", "あいう|え、お")] // no line begins with a comma
    [InlineData("あいうえっと", "あいう|えっと")] // nor with a small kana
    [InlineData("あいう「えお」", "あいう|「えお」")] // and none ends with an opening bracket
    [InlineData("am 1/2/30", "am |1/2/30")] // a date stays whole
    [InlineData("to the sea", "to the |sea")]
    [InlineData("it’s 5.00% off", "it’s |5.00% |off")]
    [InlineData("初回セール中", "初回|セール中")] // a word of katakana stays whole
    [InlineData("Extraordinary", "Extraor|dinary")] // too long for any line
    [InlineData("あ\nい\r\n", "あ\n|い\r\n|")]
    [InlineData("👨‍👩‍👧‍👦👨‍👩‍👧‍👦👨‍👩‍👧‍👦👨‍👩‍👧‍👦", "👨‍👩‍👧‍👦👨‍👩‍👧‍👦👨‍👩‍👧‍👦|👨‍👩‍👧‍👦")]
    public void Lines_end_where_readers_expect(string text, string lines) => Assert.Equal(lines, LinesOf(text, Lay(text, width: 4 * Size)));

    /// <summary>
    /// Eleven kanji fit. The first text has twelve characters, so filling the line would leave a
    /// single one over; the break moves back to the start of the phrase instead, giving 7 and 5.
    /// </summary>
    [Theory]
    [InlineData("あひるちゃんを贈りました", "あひるちゃんを|贈りました")] // a phrase, not a letter, is left for the last line
    [InlineData("つぎに呼べるのは15:00からです。", "つぎに呼べるのは|15:00からです。")]
    [InlineData("みんなでたのしかったですね", "みんなでたのしかった|ですね")] // nor two kana, without a phrase
    [InlineData("楽しい配信でした😊ありがとう", "楽しい配信でした😊|ありがとう")]
    public void Lines_do_not_begin_with_endings(string text, string lines) => Assert.Equal(lines, LinesOf(text, Lay(text, width: 11 * Size)));

    /// <summary>
    /// Texts of more than 20 characters get a width of 13 kanji, the others 16. The first has 17
    /// characters, so it has to wrap, and Balance ends the line after the ninth, where the phrase
    /// ends, not at the sixteenth.
    /// </summary>
    [Theory]
    [InlineData("保存せずにルックを切り替えますか？", "保存せずにルックを|切り替えますか？")]
    [InlineData("保存しました！ありがとうございます", "保存しました！|ありがとうございます")]
    [InlineData("ひよこをタップ！この配信の回数が合計されます", "ひよこをタップ！この配信の|回数が合計されます")] // "this" stays with its noun
    [InlineData("Switch looks without saving?", "Switch looks |without saving?")]
    public void Balanced_lines_end_where_a_reader_pauses(string text, string lines) =>
        Assert.Equal(lines, LinesOf(text, Lay(text, Format with { Balance = true }, width: text.Length > 20 ? 13 * Size : 16 * Size)));

    [Fact]
    public void Tags_are_applied_and_not_shown_and_unknown_ones_stay_text()
    {
        var plain = Lay("1 < 2 <you> !");
        var tagged = Lay("1 < 2 <color=\"blue\"><you></color> !", Format with { Rich = true });

        // Equal sizes show that the color tag takes no room, while the unknown tag and the single
        // "<" are laid out as they are.
        Assert.Equal(plain.Size, tagged.Size);
        Assert.Equal(plain.Characters[^1].X, tagged.Characters[^1].X, 3);
        // Index 6 is the "<" of the unknown tag in the plain text. In the tagged text the same
        // sign comes after the color tag, because hidden tags still count in the indices.
        Assert.Equal(plain.Characters[6].X, tagged.Characters["1 < 2 <color=\"blue\">".Length].X, 3);
        Assert.Contains(tagged.Pieces, piece => piece.Color == new Color(0, 0, 1));
    }

    [Fact]
    public void Text_that_does_not_fit_shrinks_first_and_then_ends_with_dots()
    {
        // ShrinkTo is the smallest size allowed before text is cut. The box is 50 wide and one
        // line high.
        var format = Format with { Wrap = false, Overflow = TextOverflow.Ellipsis, ShrinkTo = 8 };

        // Six kana need 60 at size 10 but 48 at size 8, so all of them fit.
        var shrunk = Lay("あいうえおか", format, 5 * Size, Size);
        Assert.Equal((6, 8 * 6), (shrunk.Fitting, (int)MathF.Round(shrunk.Size.X)));

        // Seven need 56 even at size 8. Five remain, and the dots take the width of one more: 5 *
        // 8 + 8 = 48.
        var cut = Lay("あいうえおかき", format, 5 * Size, Size);
        Assert.Equal((5, 8 * 6), (cut.Fitting, (int)MathF.Round(cut.Size.X)));
    }

    [Fact]
    public void A_word_shrinks_a_little_further_before_it_is_broken()
    {
        var format = Format with { Wrap = true, ShrinkTo = 9 };
        // Measured at size 8, below the ShrinkTo of 9, so the word fits on one line only if the
        // limit is passed a little. At 0.7 of this width it would need size 5.6, which is too far,
        // and the word is broken.
        var width = Lay("Geschichtenparty", Format with { Size = 8 }, 1000, 1000).Size.X;

        Assert.Equal(1, Lay("Geschichtenparty", format, width, 100).Lines.Length);
        Assert.Equal(2, Lay("Geschichtenparty", format, 0.7f * width, 100).Lines.Length);
    }

    [Fact]
    public void A_box_drops_the_lines_that_it_cannot_hold()
    {
        // A line is 10 * 1.5 = 15 high, so the box of 30 holds two. Ten kana at three a line would
        // need four; the first two lines leave 6 characters fitting.
        var layout = Lay("あいうえおかきくけこ", Format with { Overflow = TextOverflow.Cut, LineHeight = 1.5f }, 3 * Size, 30);

        Assert.Equal((2, 6), (layout.Lines.Length, layout.Fitting));
        Assert.Equal(30, layout.Size.Y);
    }

    [Fact]
    public void A_point_is_mapped_to_the_nearest_caret_position()
    {
        var layout = Lay("ab👋🏽c\nかな", Format with { Align = new(1, 0) }, 100, 100);
        var text = "ab👋🏽c\nかな";

        // The indices 3 to 5 are left out because they lie inside the emoji, which fills 2 to 5
        // and has one position. Index 7 is the line break at the end of the first line, and
        // text.Length is the end of the text.
        foreach (var index in new[] { 0, 1, 2, 6, 7, 8, 9, text.Length })
        {
            var character = layout.Characters[index];
            // One unit to the right of a caret position is still nearer to it than to the next
            // one.
            Assert.Equal(index, layout.IndexAt(new Vector2(character.X + 1, layout.Lines[character.Line].Baseline)));
        }
    }

    [Fact]
    public void Right_to_left_text_is_laid_out_in_its_order()
    {
        var text = "Hi שלום! 🎉 עולם you";
        var places = Lay(text).Characters.ToArray();
        // Sorting the words by X gives their order on screen. The two Hebrew words swap places and
        // the emoji between them stays in the middle, while the Latin words keep the outer places.
        Assert.Equal(["Hi", "עולם", "🎉", "שלום!", "you"], text.Split(' ').OrderBy(word => places[text.IndexOf(word)].X));
    }

    [Fact]
    public void Fonts_of_the_app_are_found_by_path_and_by_family()
    {
        using var app = TestApp.Start(new AppOptions { AssetRoots = [TestFonts.Root] });

        // Both ways must lead to the same Font object, not to two copies of one file.
        Assert.Same(App.Assets.Load<Font>("Fonts/Medium"), Font.Find("Noto Sans JP"));
        Assert.Null(Font.Find("No such family"));
    }

    private static string LinesOf(string text, TextLayout layout)
    {
        // The text's length is added as the end of the last line, and neighbouring starts are then
        // paired: 0, 3, 6 gives the ranges 0 to 3 and 3 to 6. An empty last line starts at the
        // length itself and gives an empty string.
        var starts = layout.Lines.ToArray().Select(line => line.FirstCharacter).Append(text.Length).ToArray();
        return string.Join('|', starts.Zip(starts.Skip(1), (from, to) => text[from..to]));
    }

    private static TextLayout Lay(
        string text,
        TextFormat? format = null,
        float width = float.PositiveInfinity,
        float height = float.PositiveInfinity
    ) => Engine.Layout(text, format ?? Format, width, height);

    private static Font Read(string path)
    {
        // The file is closed on return, so the Font must have read what it needs by then.
        using var file = File.OpenRead(path);
        return Font.Read(file, Path.GetFileNameWithoutExtension(path));
    }
}
