/*
 * Turns the avatar's texture into a PNG and stores it for the current form. It asks for an upload
 * address, then uploads with retries, and every failure ends as null, which makes the section's
 * status return no answer.
 */
namespace Tesmira.Features;

/// <summary>Uploads the photo of the avatar.</summary>
public sealed class FormAvatarUploadSectionService(
    FormSubmissionService formSubmissionService,
    FormSubmissionRepository repository,
    ErrorHandler errorHandler
)
{
    private const int UploadRetryLimit = 3;

    /// <summary>Completes with the stored image's address, or with null once the user has been told of the failure.</summary>
    public async Task<string?> UploadAvatarImageAsync(int sectionId, ImageTexture image, CancellationToken cancellationToken)
    {
        // A current form must be set before this call, since its id is read without a null check.
        var address = await repository.FetchUploadUrlAsync(formSubmissionService.CurrentFormDetails!.Id, sectionId, cancellationToken);
        if (!errorHandler.Accepts(address))
            return null;
        if (address.Result == "")
            return ShowFailure();
        // Encoded once, outside the retried lambda, so that each attempt sends the same bytes.
        var png = image.Encode(ImageFormat.Png);
        var stored = await NetworkUtil.SilentRetryAsync(
            token => repository.UploadImageAsync(address.Result, png, null, token),
            UploadRetryLimit,
            giveUpRetry: true,
            errorHandler,
            cancellationToken
        );
        // ShowFailure covers only an upload that succeeded but brought back no address.
        return !stored.Ok ? null
            : string.IsNullOrEmpty(stored.Result) ? ShowFailure()
            : stored.Result;
    }

    /// <summary>
    /// Returns null so that a caller can report and give up in one expression.
    /// </summary>
    private string? ShowFailure()
    {
        errorHandler.ThrowClientError(
            ClientErrorCode.NetworkError,
            Localizer.GetString(Label.FormSubmissionNoticeSubmitFailed),
            "The form's upload address is empty.",
            ShowType.Message
        );
        return null;
    }
}
