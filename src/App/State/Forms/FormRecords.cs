/*
 * Translates between the protobuf messages for forms and the types that the rest of the program
 * uses. FormSubmission and FormDetails are read from replies, FormDetails together with its
 * sections and earlier answers. SubmissionSection goes the other way and becomes part of the
 * submit request. An answer ties to its section by the section's id alone, except in
 * FormSectionBackup, which also keeps the type so that a restore can check both. Message ids are
 * cast to int on the way in.
 */
using GetResponse = Tesmira.Tesmira.Api.FormSubmissionGetResponse;

namespace Tesmira.Features;

/// <summary>An entry of the list of forms.</summary>
public sealed record FormSubmission(int Id, string Title, bool IsRestrictIpItem, bool IsExpired, bool IsSubmitted, DateTimeOffset EndAt)
{
    /// <summary>
    /// An entry without an end date gets 1970-01-01 UTC instead of null, so EndAt can be formatted
    /// without a null check but may hold a date that the server never sent.
    /// </summary>
    public static FormSubmission From(Api.FormSubmissionListResponse.Types.Form form) =>
        new(
            (int)form.Id,
            form.Title,
            form.RestrictIpItem,
            form.IsExpired,
            form.IsSubmitted,
            form.EndAt?.ToDateTimeOffset() ?? DateTimeOffset.UnixEpoch
        );
}

/// <summary>A form with its sections, and with what the user has answered before.</summary>
public sealed class FormDetails(GetResponse response)
{
    /// <summary>
    /// Equal ids do not make two FormDetails equal: the class compares by reference, so fetching
    /// the same form again and setting it as FormSubmissionService.CurrentFormDetails clears the
    /// backup.
    /// </summary>
    public int Id { get; } = (int)response.Id;
    public string Title { get; } = response.Title;
    public DateTimeOffset EndAt { get; } = response.EndAt?.ToDateTimeOffset() ?? DateTimeOffset.UnixEpoch;
    public string Caption { get; } = response.Caption;

    /// <summary>The form refuses avatars that wear items whose rights are somebody else's.</summary>
    public bool RestrictIpItem { get; } = response.RestrictIpItem;
    /// <summary>
    /// The spread copies the converted sections once, at construction; later reads neither convert
    /// again nor see changes to the response.
    /// </summary>
    public IReadOnlyList<FormSection> SectionList { get; } = [.. response.SectionList.Select(FormSection.From)];
    public bool IsSubmitted { get; } = response.IsSubmitted;
    public string SubmittedAvatarImageUrl { get; } = response.SubmittedAvatarImageUrl;
    public IReadOnlyList<SubmittedSection> SubmittedSectionList { get; } = [.. response.SubmittedSectionList.Select(SubmittedSection.From)];
}

public sealed record FormSection(
    int Id,
    bool Required,
    Api.FormSectionType Type,
    string Title,
    string Caption,
    string ImageUrl,
    IReadOnlyList<FormSection.Choice> SectionChoices,
    string Placeholder
)
{
    public static FormSection From(GetResponse.Types.Section section) =>
        new(
            (int)section.Id,
            section.Required,
            section.Type,
            section.Title,
            section.Caption,
            section.ImageUrl,
            [.. section.SectionChoices.Select(Choice.From)],
            section.Placeholder
        );

    public sealed record Choice(int Id, string Label)
    {
        /// <summary>
        /// Stands for no choice. FormSelectiveFormatSectionStatus counts only ids above it as
        /// selected, so a real choice needs a positive id.
        /// </summary>
        public const int UnselectedId = 0;

        public static Choice From(GetResponse.Types.Section.Types.Choice choice) => new((int)choice.Id, choice.Label);
    }
}

/// <summary>An answer as the server has stored it.</summary>
public sealed record SubmittedSection(int Id, string Text, int SelectedId, string SubmittedImageUrl)
{
    public static SubmittedSection From(GetResponse.Types.SubmittedSection section) =>
        new((int)section.Id, section.Text, (int)section.SelectedId, section.SubmittedImageUrl);
}

/// <summary>An answer as it is sent.</summary>
public sealed record SubmissionSection(
    int SectionId,
    Api.FormSectionType Type,
    UserAvatar? Avatar = null,
    string? ImageUrl = null,
    string? Text = null,
    int SelectedId = 0
)
{
    /// <summary>
    /// Fields that do not belong to the section's type keep their defaults: a text answer, for
    /// example, goes out with SelectedId 0 and without an avatar or image address.
    /// </summary>
    public static Api.FormSubmissionSubmitRequest.Types.SubmissionSection To(SubmissionSection section)
    {
        var message = new Api.FormSubmissionSubmitRequest.Types.SubmissionSection
        {
            SectionId = section.SectionId,
            Type = section.Type,
            SelectedId = section.SelectedId,
            Avatar = section.Avatar?.ToProtobuf(),
        };
        // Generated protobuf setters for strings throw on null, so a missing address or text must
        // leave its field untouched. An empty string is still assigned.
        if (section.ImageUrl != null)
            message.ImageUrl = section.ImageUrl;
        if (section.Text != null)
            message.Text = section.Text;
        return message;
    }
}

/// <summary>An answer that has not been sent yet, kept while the user is in the closet.</summary>
public sealed record FormSectionBackup(
    int SectionId,
    Api.FormSectionType Type,
    string? Text = null,
    int SelectedId = 0,
    string? UploadedImageUrl = null,
    string? SelectedImageUrl = null
);

public sealed class FormSubmissionAddress(Api.FormSubmissionGetAddressResponse response)
{
    public string PostCode { get; } = response.PostCode;
    public string Prefecture { get; } = response.Prefecture;
    public string Town { get; } = response.Town;
    public string Street { get; } = response.Street;

    /// <summary>
    /// Joined without separators and without the post code: "A", "B" and "C" give "ABC".
    /// </summary>
    public string MergedAddress => Prefecture + Town + Street;
    /// <summary>
    /// Town and street may be empty; only the post code and the prefecture are required.
    /// </summary>
    public bool IsValid => PostCode != "" && Prefecture != "";
}
