/*
 * Checks that a required text section can be submitted only if its text holds more than white
 * space, where the ideographic space and line breaks count as blank.
 */
namespace Tesmira.Features;

public class FormTextSectionStatusTests
{
    [Theory]
    [InlineData("", false)]
    [InlineData(" ", false)]
    [InlineData("\u3000\n", false)]
    [InlineData("1-2 Shibuya", true)]
    public void Blanks_are_no_answer(string text, bool isAnswer)
    {
        var status = new FormTextSectionStatus();
        status.SetFormSection(new FormSection(7, Required: true, Api.FormSectionType.Address, "", "", "", [], ""));
        status.SetText(text);

        Assert.Equal(isAnswer, status.IsSubmittable());
    }
}
