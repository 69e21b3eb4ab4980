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
        var image = await networkImageRepository.GetImageRawDataAsync(pickedUrl, cancellationToken);
        if (!image.Ok)
            return null;
        var address = await repository.FetchUploadUrlAsync(formSubmissionService.CurrentFormDetails!.Id, sectionId, cancellationToken);
        if (!Succeeded(address) || address.Result == "")
            return null;
        var stored = await repository.UploadImageAsync(address.Result, image.Result, progress, cancellationToken);
        return Succeeded(stored) ? stored.Result : null;
    }

    private bool Succeeded(APIResponse response)
    {
        if (!response.Ok)
            errorHandler.ThrowError(response);
        return response.Ok;
    }
}
