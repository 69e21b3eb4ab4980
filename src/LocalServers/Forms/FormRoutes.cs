/*
 * Answers the form calls of the gateway, leaving rules and storage to FormAnswers, FormCatalogue
 * and FormPictures. A picture takes several calls: the program asks for an upload URL, posts the
 * file there, and gets back a picture URL, which it then sends as part of its submission. Calls
 * that name a form go through FindOpen, directly or by way of FormAnswers.Submit, so a closed form
 * can be listed but neither read nor answered. Refusals are thrown as RefusedException.
 */
using System.Text.Json.Nodes;
using Google.Protobuf.WellKnownTypes;
using Reply = Tesmira.Tesmira.Api.FormSubmissionGetResponse;

namespace Tesmira.LocalServers;

/// <summary>Forms: the list, one form with the user's own answers, addresses by post code, pictures, and the submission.</summary>
internal sealed class FormRoutes(FormCatalogue catalogue, FormAnswers answers, FormPictures pictures, Texts texts, ServerAddress address) : IFeature
{
    /// <summary>
    /// 12 &lt;&lt; 20 is 12,582,912 bytes, or 12 MiB.
    /// </summary>
    private const int MaxPictureBytes = 12 << 20;

    public void Map(Routes routes)
    {
        var forms = routes.Gateway.MapGroup("v2/form_submission");
        forms.MapGet("list", (HttpContext context) => List(Gateway.CurrentUser(context)));
        forms.MapMessage<Api.FormSubmissionGetRequest>("get", Get);
        forms.MapMessage<Api.FormSubmissionGetAddressRequest>("get/address", FindAddress);
        forms.MapMessage<Api.FormSubmissionGetUploadUrlRequest>("get/upload_url", UploadUrl);
        // UploadUrl spells this path out by hand, so the two must change together.
        forms.MapPost("upload/{formId:long}/{sectionId:long}", UploadAsync).TakesUpTo(MaxPictureBytes);
        forms.MapMessage<Api.FormSubmissionSubmitRequest>("submit", Submit);
    }

    /// <summary>
    /// Closed forms are listed too, marked as expired. The user's answers are looked up once for
    /// each form, just to see whether there are any.
    /// </summary>
    private IResult List(User user) =>
        Gateway.Answer(
            new Api.FormSubmissionListResponse
            {
                FormSubmissionList =
                {
                    catalogue.Forms.Select(form => new Api.FormSubmissionListResponse.Types.Form
                    {
                        Id = form.Id,
                        Title = texts.Choose(user, form.Title),
                        EndAt = Timestamp.FromDateTimeOffset(answers.EndOf(form)),
                        IsExpired = answers.IsExpired(form),
                        IsSubmitted = answers.Of(user, form) != null,
                        RestrictIpItem = form.Restricts,
                    }),
                },
            }
        );

    private IResult Get(User user, Api.FormSubmissionGetRequest request)
    {
        var form = answers.FindOpen(user, request.FormId);
        var submitted = answers.Of(user, form);
        var reply = new Reply
        {
            Id = form.Id,
            Title = texts.Choose(user, form.Title),
            Caption = texts.Choose(user, form.Caption),
            EndAt = Timestamp.FromDateTimeOffset(answers.EndOf(form)),
            RestrictIpItem = form.Restricts,
            IsSubmitted = submitted != null,
            SectionList = { catalogue.SectionsOf(form).Select(section => Describe(user, section)) },
        };
        // Without a submission the list is null, and the loop runs over nothing.
        foreach (var answer in submitted ?? [])
        {
            // Stored answers hold a bare key, from which the URL is built anew for the current
            // address. An empty key has to stay empty, or a section without a picture would get a
            // link that leads nowhere.
            var picture = answer.ImageUrl == "" ? "" : pictures.UrlOf(answer.ImageUrl);
            reply.SubmittedSectionList.Add(
                new Reply.Types.SubmittedSection
                {
                    Id = answer.SectionId,
                    Text = answer.Text,
                    SelectedId = answer.SelectedId,
                    SubmittedImageUrl = picture,
                }
            );
            // The reply has a single place for the avatar's picture, so if a form had two avatar
            // sections, the later answer would win.
            if (answer.Type == Api.FormSectionType.AvatarUpload)
                reply.SubmittedAvatarImageUrl = picture;
        }
        return Gateway.Answer(reply);
    }

    /// <summary>
    /// A choice's id is its position plus one, the numbering that FormAnswers checks against:
    /// "A;B;C" gives 1, 2 and 3. Stored answers keep only that number, so reordering the choices in
    /// the table changes what old answers mean.
    /// </summary>
    private Reply.Types.Section Describe(User user, FormCatalogue.Section section) =>
        new()
        {
            Id = section.Id,
            Required = section.IsRequired,
            Type = section.Kind,
            Title = texts.Choose(user, section.Title),
            Caption = texts.Choose(user, section.Caption),
            Placeholder = texts.Choose(user, section.Placeholder),
            ImageUrl = section.Image == "" ? "" : $"{address.Http}images/{section.Image}",
            SectionChoices =
            {
                section.ChoiceList.Select(
                    (label, index) => new Reply.Types.Section.Types.Choice { Id = index + 1, Label = texts.Choose(user, label) }
                ),
            },
        };

    /// <summary>
    /// The catalogue normalises the typed code, so full-width digits or a missing hyphen still find
    /// the address, and the reply carries the table's own spelling. Text that is no post code ends
    /// in the same refusal as an unknown one.
    /// </summary>
    private IResult FindAddress(User user, Api.FormSubmissionGetAddressRequest request) =>
        catalogue.FindAddress(request.PostCode) is { } found
            ? Gateway.Answer(
                new Api.FormSubmissionGetAddressResponse
                {
                    PostCode = found.Code,
                    Prefecture = texts.Choose(user, found.Prefecture),
                    Town = texts.Choose(user, found.Town),
                    Street = texts.Choose(user, found.Street),
                }
            )
            : throw new RefusedException(ErrorCode.NotFound, "There is no such post code.");

    /// <summary>
    /// The form and section are checked here so that a program learns of a refusal before it sends
    /// the file. UploadAsync checks them again, since the form may close in between.
    /// </summary>
    private IResult UploadUrl(User user, Api.FormSubmissionGetUploadUrlRequest request)
    {
        var section = FindPictureSection(answers.FindOpen(user, request.FormId), request.SectionId);
        return Gateway.Answer(
            new Api.FormSubmissionGetUploadUrlResponse { Url = $"{address.Http}gateway/api/v2/form_submission/upload/{section.Form}/{section.Id}" }
        );
    }

    private async Task<IResult> UploadAsync(HttpContext context, long formId, long sectionId)
    {
        var user = Gateway.CurrentUser(context);
        var form = answers.FindOpen(user, formId);
        var section = FindPictureSection(form, sectionId);
        using var file = new MemoryStream();
        // Without a part named "file" the stream stays empty, and the check of the first bytes
        // below refuses it.
        if ((await Calls.ReadFormAsync(context)).Files["file"] is { } part)
            await part.CopyToAsync(file, context.RequestAborted);
        // The first bytes show whether it is a PNG or a JPEG file; a file's name proves nothing.
        if (file.ToArray() is not (([0x89, (byte)'P', (byte)'N', (byte)'G', ..] or [0xFF, 0xD8, 0xFF, ..]) and var picture))
            throw new RefusedException(ErrorCode.PictureRefused, "This is no picture.", "host_picker_no_picture");
        // The key of the picture in the user's submitted answer, or "" if there is none. Add
        // spares this key when it deletes old pictures; otherwise repeated uploads without a new
        // submission could delete the picture that the stored answer refers to.
        var submitted = answers.Of(user, form)?.FirstOrDefault(answer => answer.SectionId == section.Id)?.ImageUrl ?? "";
        // Storing the picture does not change the answer. That happens only when the program
        // submits this URL.
        return Gateway.Answer(new JsonObject { ["imageUrl"] = pictures.UrlOf(pictures.Add(user, section.Id, picture, submitted)) });
    }

    private IResult Submit(User user, Api.FormSubmissionSubmitRequest request)
    {
        answers.Submit(user, request);
        return Gateway.Answer(new Api.EmptyResponse());
    }

    /// <summary>
    /// Searches only the sections of the given form, so the id of another form's section is refused
    /// like an unknown one.
    /// </summary>
    private FormCatalogue.Section FindPictureSection(FormCatalogue.Form form, long id) =>
        catalogue
            .SectionsOf(form)
            .FirstOrDefault(section => section.Id == id && section.Kind is Api.FormSectionType.ImageUpload or Api.FormSectionType.AvatarUpload)
        ?? throw new RefusedException(ErrorCode.NotFound, "That section takes no picture.");
}
