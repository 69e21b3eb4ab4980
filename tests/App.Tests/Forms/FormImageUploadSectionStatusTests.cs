/*
 * Checks what a form's picture section submits while the picked file has not been uploaded: the
 * address submitted earlier, or null if that was empty.
 */
namespace Tesmira.Features;

public class FormImageUploadSectionStatusTests
{
    [Theory]
    [InlineData("https://example.com/earlier.png", "https://example.com/earlier.png")]
    [InlineData("", null)]
    public void A_picture_that_was_not_uploaded_leaves_the_submitted_one(string submitted, string? sent)
    {
        using var app = TestApp.Start();
        // Nothing is uploaded here, so the service is not needed.
        var status = new FormImageUploadSectionStatus(null!);
        status.SetFormSection(new FormSection(7, false, Api.FormSectionType.ImageUpload, "", "", "", [], ""));
        status.SetSubmittedSection(new SubmittedSection(7, "", 0, submitted));
        status.SetSelectedImageUrl("file:///new.png");

        // The service is null, so an attempt to upload would throw here instead of giving an
        // answer.
        var answer = app.Finish(status.ExtractContentAsSubmissionSectionAsync(default));

        Assert.Equal(sent, answer!.ImageUrl);
    }
}
