/*
 * Checks that masking puts one asterisk for each character of a bad word and leaves the rest
 * alone.
 */
namespace Tesmira.Features;

public class NGWordModeratorTests
{
    /// <summary>
    /// Level 0 words are masked even inside longer words, level 1 words where white space or the
    /// text's end surrounds them. The dot in "a.b" is literal.
    /// </summary>
    private static readonly NGWordModerator Moderator = new([
        new NgWord { Level = 0, Words = ["mist", "a.b"] },
        new NgWord { Level = 1, Words = ["rat", "蛇"] },
    ]);

    [Theory]
    [InlineData("So ein MISTkerl", "So ein ****kerl")]
    [InlineData("a.b but not acb", "*** but not acb")]
    [InlineData("rat!", "rat!")]
    [InlineData("Rat for Rathaus", "*** for Rathaus")]
    [InlineData("one\nrat\ntwo", "one\n***\ntwo")]
    [InlineData("大　蛇　", "大　*　")]
    [InlineData("", "")]
    public void Bad_words_become_asterisks(string text, string masked) => Assert.Equal(masked, Moderator.ReplaceImmediate(text));
}
