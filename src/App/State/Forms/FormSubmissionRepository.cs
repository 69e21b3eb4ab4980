/*
 * Wraps the gateway's form endpoints and turns each protobuf reply into the records of the forms
 * feature. Sending a picture takes three calls in order: FetchUploadUrlAsync gets an address for
 * the form and section, UploadImageAsync posts the bytes there and gives back the stored image's
 * address, and SubmitAsync sends that address within the answers. Failures stay in the returned
 * APIResponse, so each caller has to check it and decide whether to report or retry.
 */
namespace Tesmira.Features;

/// <summary>The server calls for forms. It shows no errors and never retries.</summary>
public sealed class FormSubmissionRepository(AppGatewayServer gateway)
{
    /// <summary>
    /// The eight bytes that open every PNG file.
    /// </summary>
    private static ReadOnlySpan<byte> PngSignature => [0x89, 0x50, 0x4E, 0x47, 0x0D, 0x0A, 0x1A, 0x0A];

    public async Task<APIResponse<IReadOnlyList<FormSubmission>>> FetchFormSubmissionListAsync(CancellationToken cancellationToken) =>
        (await gateway.RequestGetProtobufAsync<Api.FormSubmissionListResponse>(UriOf("list"), cancellationToken)).Select<
            IReadOnlyList<FormSubmission>
        >(list => [.. list.FormSubmissionList.Select(FormSubmission.From)]);

    public async Task<APIResponse<FormDetails>> FetchFormDetailsAsync(int formId, CancellationToken cancellationToken) =>
        (
            await gateway.RequestProtobufAsync<Api.FormSubmissionGetRequest, Api.FormSubmissionGetResponse>(
                new() { FormId = formId },
                UriOf("get"),
                cancellationToken
            )
        ).Select(form => new FormDetails(form));

    /// <summary>
    /// The address can be an empty string even in a successful reply; both upload services check
    /// for that before they use it.
    /// </summary>
    public async Task<APIResponse<string>> FetchUploadUrlAsync(int formId, int sectionId, CancellationToken cancellationToken) =>
        (
            await gateway.RequestProtobufAsync<Api.FormSubmissionGetUploadUrlRequest, Api.FormSubmissionGetUploadUrlResponse>(
                new() { FormId = formId, SectionId = sectionId },
                UriOf("get/upload_url"),
                cancellationToken
            )
        ).Select(reply => reply.Url);

    /// <summary>Returns the URL of the stored image.</summary>
    public async Task<APIResponse<string?>> UploadImageAsync(
        string uploadUrl,
        byte[] image,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    )
    {
        // The type is judged by content, because the bytes come without a name. Anything but a
        // PNG, a JPEG for example, is sent as a generic binary, and so is an array of eight bytes
        // or fewer.
        var (name, type) =
            image.Length > PngSignature.Length && image.AsSpan().StartsWith(PngSignature)
                ? ("file.png", "image/png")
                : ("file.dat", "application/octet-stream");
        // Built anew on each call, so a caller can retry with the same byte array although the
        // form and its content are disposed at the end. The await below keeps the form alive until
        // the request is over.
        using var form = new MultipartFormDataContent
        {
            {
                new ByteArrayContent(image) { Headers = { ContentType = new(type) } },
                "file",
                name
            },
        };
        // A reply without a payload or image address yields null, so a caller must check the
        // result as well as the status.
        return (await gateway.RequestServerWithFormAsync<UploadResponse>(form, uploadUrl, progress, cancellationToken)).Select(reply =>
            reply.Payload?.ImageUrl
        );
    }

    /// <summary>
    /// The inner braces add to the message's existing list, which runs the conversion of every
    /// section before the request is made.
    /// </summary>
    public Task<APIResponse> SubmitAsync(int formId, IEnumerable<SubmissionSection> sections, CancellationToken cancellationToken) =>
        gateway.RequestProtobufAsync(
            new Api.FormSubmissionSubmitRequest { FormId = formId, SubmissionSectionList = { sections.Select(SubmissionSection.To) } },
            UriOf("submit"),
            cancellationToken
        );

    public async Task<APIResponse<FormSubmissionAddress>> FetchAddressAsync(string postCode, CancellationToken cancellationToken) =>
        (
            await gateway.RequestProtobufAsync<Api.FormSubmissionGetAddressRequest, Api.FormSubmissionGetAddressResponse>(
                new() { PostCode = postCode },
                UriOf("get/address"),
                cancellationToken
            )
        ).Select(address => new FormSubmissionAddress(address));

    /// <summary>
    /// The paths are relative to the form endpoint, so they carry no leading slash.
    /// </summary>
    private Uri UriOf(string path) => gateway.MakeAppGatewayRequestUri("api/v2/form_submission/" + path);

    private sealed record UploadResponse([property: System.Text.Json.Serialization.JsonPropertyName("payload")] UploadPayload? Payload);

    private sealed record UploadPayload([property: System.Text.Json.Serialization.JsonPropertyName("imageUrl")] string? ImageUrl);
}
