using System.Security.Cryptography;
using System.Text;

namespace Tesmira.Features;

/// <summary>The three requests that bring an avatar to the partner platform: policy, upload, status.</summary>
public sealed class ClusterAvatarRepository(ClusterServer clusterServer, AmazonWebServiceServer amazonWebServiceServer)
{
    /// <summary>The partner identifies users by their hash, so this must never change.</summary>
    private const string HashPrefix = "tesmira-avatar::";

    public static string GenerateTesmiraHash(string pumloId) => Convert.ToHexString(SHA1.HashData(Encoding.UTF8.GetBytes(HashPrefix + pumloId)));

    public Task<ClusterResponse<FetchUploadPolicyResponse>> FetchUploadPolicy(
        string accessToken,
        AvatarPolicyPost postData,
        CancellationToken cancellationToken
    ) =>
        clusterServer.RequestServerPost<FetchUploadPolicyResponse>(
            postData,
            ClusterServer.MakeApiRequestUri("/v1/upload/tesmira_avatar/policies"),
            ClusterHeader.GetApiHeaders(accessToken),
            cancellationToken
        );

    public Task<APIResponse<string>> Upload(
        string url,
        IReadOnlyDictionary<string, string> form,
        string fileName,
        byte[] zipFile,
        string contentType,
        CancellationToken cancellationToken
    ) => amazonWebServiceServer.RequestServerAsync(url, form, fileName, zipFile, contentType, cancellationToken);

    public Task<ClusterResponse<FetchUploadStatusResponse>> FetchUploadStatus(Uri url, CancellationToken cancellationToken) =>
        clusterServer.RequestServerGet<FetchUploadStatusResponse>(url, ClusterHeader.GetUploadStatusHeaders(), cancellationToken);

    public sealed record AvatarPolicyPost(string AvatarName, string ContentType, string FileName, int FileSize, string TesmiraIdHash);

    /// <param name="Form">The form fields that must be sent with the upload.</param>
    public sealed record FetchUploadPolicyResponse(string? ContentType, Dictionary<string, string>? Form, string? StatusApiUrl, string? UploadUrl);

    /// <param name="Status">"VALIDATING", "COMPLETED" or "ERROR".</param>
    public sealed record FetchUploadStatusResponse(string? Status, string? Reason);
}
