namespace Tesmira.Core;

public class LocaliserTests
{
    [Theory]
    [InlineData("Hello %1$s, you have %2$s", false, "Hello {0}, you have {1}")]
    [InlineData("%10$s of %1$s", false, "{9} of {0}")]
    [InlineData("&lt;b&gt; a\\/b %d", false, "<b> a/b %d")]
    [InlineData("%d items of %2$d", true, "{0} items of {1}")]
    public void Translators_texts_become_ours(string text, bool isPlural, string expected) =>
        Assert.Equal(expected, LokaliseUtil.Convert(text, isPlural));
}
