namespace Tesmira.Features;

/// <summary>The answer of a section that takes a picture from the device. It is uploaded as soon as it is picked; the last pick counts.</summary>
public sealed class FormImageUploadSectionStatus(FormImageUploadSectionService service) : FormSectionStatusBase
{
    private readonly ReactiveProperty<string?> _selectedImageUrl = new();
    private readonly ReactiveProperty<ImageUploadState> _state = new();
    private CancellationTokenSource? _uploading;

    /// <summary>The picture on the device.</summary>
    public ReadOnlyReactiveProperty<string?> SelectedImageUrl => _selectedImageUrl;

    /// <summary>The same picture on the servers, or the one that was submitted before.</summary>
    public string? UploadedUrl { get; private set; }

    public bool IsUploaded => !string.IsNullOrEmpty(UploadedUrl);

    public ReadOnlyReactiveProperty<ImageUploadState> State => _state;

    private bool IsInImageUploadProgress => _state.Value == ImageUploadState.Uploading;

    public void SetSelectedImageUrl(string url)
    {
        UploadedUrl = null;
        _selectedImageUrl.Value = url;
    }

    /// <summary>Uploads the picked picture unless the servers have it, in place of any upload that still runs.</summary>
    public async Task UploadAsync(IProgress<float> progress, CancellationToken cancellationToken)
    {
        if (IsUploaded || _selectedImageUrl.Value is not { Length: > 0 } picked)
            return;
        using var cancel = CancellationTokenSource.CreateLinkedTokenSource(CancellationTokenSourceHelper.Recreate(ref _uploading), cancellationToken);
        _state.Value = ImageUploadState.Uploading;
        string? url = null;
        try
        {
            url = await service.UploadImageAsync(FormSection.Id, picked, progress, cancel.Token);
        }
        finally
        {
            if (!cancel.IsCancellationRequested)
            {
                var isStored = !string.IsNullOrEmpty(url);
                UploadedUrl = isStored ? url : null;
                _state.Value = isStored ? ImageUploadState.Idle : ImageUploadState.Failed;
            }
        }
    }

    public override void SetSubmittedSection(SubmittedSection? submitted)
    {
        base.SetSubmittedSection(submitted);
        UploadedUrl = submitted?.SubmittedImageUrl;
    }

    public override bool IsDirty() => IsInImageUploadProgress || (UploadedUrl ?? "") != (SubmittedSection?.SubmittedImageUrl ?? "");

    public override bool IsSubmittable() => !FormSection.Required || IsUploaded || IsInImageUploadProgress;

    public override FormSectionBackup Backup() => base.Backup() with { UploadedImageUrl = UploadedUrl, SelectedImageUrl = _selectedImageUrl.Value };

    public override async Task<SubmissionSection?> ExtractContentAsSubmissionSectionAsync(CancellationToken cancellationToken)
    {
        var wasUploading = IsInImageUploadProgress;
        await App.Frame.Until(() => !IsInImageUploadProgress, cancellationToken);
        if (wasUploading && !IsUploaded)
            return null;
        // A picture that could not be uploaded does not take away the one that was submitted before.
        var url = IsUploaded ? UploadedUrl : SubmittedSection?.SubmittedImageUrl;
        return new(FormSection.Id, FormSection.Type, ImageUrl: string.IsNullOrEmpty(url) ? null : url);
    }

    protected override void RestoreAnswer(FormSectionBackup backup)
    {
        UploadedUrl = backup.UploadedImageUrl;
        _selectedImageUrl.Value = backup.SelectedImageUrl;
    }
}

public enum ImageUploadState
{
    Idle,
    Uploading,
    Failed,
}
