namespace Tesmira.Features;

/// <summary>The answer of a section that sends the user's avatar: the look and a photo of it, which is uploaded when the form is submitted.</summary>
public sealed class FormAvatarUploadSectionStatus(FormAvatarUploadSectionService service) : FormSectionStatusBase
{
    public UserAvatar? CurrentAvatar { get; set; }
    public ImageTexture? AvatarTexture { get; set; }
    public bool HasRestrictedIpParts { get; set; }

    public override bool IsDirty() => false;

    public override bool IsSubmittable() => CurrentAvatar != null && AvatarTexture != null && !HasRestrictedIpParts;

    public override async Task<SubmissionSection?> ExtractContentAsSubmissionSectionAsync(CancellationToken cancellationToken) =>
        await service.UploadAvatarImageAsync(FormSection.Id, AvatarTexture!, cancellationToken) is { } url
            ? new(FormSection.Id, FormSection.Type, CurrentAvatar, url)
            : null;
}
