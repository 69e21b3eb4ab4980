/*
 * Checks that EmojiTextProcessor and Shorten count what a reader sees as one character, even where
 * it consists of several code points.
 */
namespace Tesmira.Core;

public sealed class EmojiTextProcessorTests
{
    [Theory]
    [InlineData("a👨‍👩‍👧b", "a👨‍👩‍👧", "ab")]
    [InlineData("🇯🇵👋🏽1️⃣", "🇯🇵👋🏽", "")]
    [InlineData("𠮷野家", "𠮷野", "𠮷野家")]
    [InlineData("1♪❤️", "1♪", "1♪")]
    [InlineData("✿♥✧⭐", "✿♥", "✿♥✧")] // drawn as text, but for the last
    public void Cutting_text_and_removing_emoji_never_split_a_character(string text, string firstTwo, string withoutEmoji) =>
        Assert.Equal((firstTwo, withoutEmoji), (EmojiTextProcessor.Substring(text, 2), EmojiTextProcessor.RemoveEmoji(text)));

    /// <summary>
    /// The family is the eighth character, so the first name fits the limit of 8. The second has
    /// nine, so eight are kept and the dots come on top of the limit.
    /// </summary>
    [Theory]
    [InlineData("Elí Muñ👨‍👩‍👧", "Elí Muñ👨‍👩‍👧")]
    [InlineData("Elí Muñoz", "Elí Muño...")]
    public void A_long_name_is_cut_and_an_emoji_counts_as_one_character(string name, string shown) => Assert.Equal(shown, name.Shorten(8, "..."));
}
