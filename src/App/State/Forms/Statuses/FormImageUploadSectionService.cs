/*
 * Reads the picked picture's bytes and stores them for the current form, which must be set. Unlike
 * the avatar's upload it makes a single attempt and reports progress.
 */
namespace Tesmira.Features;

/// <summary>Uploads an image that the user has picked.</summary>
public sealed class FormImageUploadSectionService(
    FormSubmissionService formSubmissionService,
    FormSubmissionRepository repository,
    NetworkImageRepository networkImageRepository,
    ErrorHandler errorHandler
)
{
    /// <summary>Completes with the stored image's address, or with null.</summary>
    public async Task<string?> UploadImageAsync(int sectionId, string pickedUrl, IProgress<float> progress, CancellationToken cancellationToken)
    {
        // Read first, so that no upload address is requested for a picture that cannot be read.
        var image = await networkImageRepository.GetImageRawDataAsync(pickedUrl, cancellationToken);
        if (!image.Ok)
            return null;
        var address = await repository.FetchUploadUrlAsync(formSubmissionService.CurrentFormDetails!.Id, sectionId, cancellationToken);
        if (!errorHandler.Accepts(address) || address.Result == "")
            return null;
        var stored = await repository.UploadImageAsync(address.Result, image.Result, progress, cancellationToken);
        // Can be null or empty even on success; FormImageUploadSectionStatus treats both as a
        // failed upload.
        return errorHandler.Accepts(stored) ? stored.Result : null;
    }
}
