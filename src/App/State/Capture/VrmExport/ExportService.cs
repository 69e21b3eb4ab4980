/*
 * Turns a scene object into VRM bytes, and separately carries a finished archive through the
 * partner's upload procedure. An upload asks for a policy, sends the archive to the address named
 * there, then polls a status address for the verdict; the first failure ends it. The public method
 * runs these steps as one task against a time limit, logs the outcome and reduces it to an error
 * type or null.
 */
using System.Text.Json;

namespace Tesmira.Features;

/// <summary>Makes VRM files of characters, and uploads them to the partner platform.</summary>
public sealed class ExportService(ClusterAvatarRepository clusterAvatarRepository, INativeInterfaceOutput nativeInterfaceOutput)
{
    private const string ZipType = "application/zip";
    private const float PollSeconds = 3;

    /// <summary>After this, a platform that does not answer or never ends its validation is given up.</summary>
    private const float UploadTimeoutSeconds = 300;

    public enum UploadStatus
    {
        Uploadng,
        Validating,
        Complete,
    }

    /// <summary>
    /// Token and DuplicateIdHash can only come from the policy request. A failed upload, a rejected
    /// avatar and a timeout are all Any.
    /// </summary>
    public enum UploadErrorType
    {
        Token,
        DuplicateIdHash,
        Any,
    }

    /// <summary>The file as the partner platform wants it.</summary>
    public Task<byte[]> ExportVRM(SceneObject root, string name, bool facialExpressionsEnabled, CancellationToken cancellationToken)
    {
        var option = ExportOption.SpecifyForCluster;
        option.FacialExpressionsEnabled = facialExpressionsEnabled;
        return ExportVRMAsync(root, name, option, cancellationToken);
    }

    /// <param name="root">The object of a <see cref="CharacterView"/>, which stays as it is.</param>
    public Task<byte[]> ExportVRMAsync(SceneObject root, string name, ExportOption exportOption, CancellationToken cancellationToken) =>
        new AvatarVrmExporter(root, name).ExportCore(exportOption, cancellationToken);

    /// <summary>Uploads the archive and waits for the platform's verdict. Returns the error, or null when the avatar has arrived.</summary>
    public async Task<UploadErrorType?> Upload(
        string pumloId,
        string accessToken,
        string zipName,
        byte[] zipData,
        Action<UploadStatus>? noticeProgressCallback,
        CancellationToken cancellationToken
    )
    {
        // Stands for the user both in the policy request and in the analytics event, so the two
        // can be matched.
        var hash = ClusterAvatarRepository.GenerateTesmiraHash(pumloId);
        // Linked, so the caller's cancellation reaches the requests, while the cancellation below
        // stops them without touching the caller's token.
        using var cancellation = CancellationTokenSource.CreateLinkedTokenSource(cancellationToken);
        var sending = SendAsync(
            accessToken,
            new("TESMIRAアバター", ZipType, zipName, zipData.Length, hash),
            zipData,
            noticeProgressCallback,
            cancellation.Token
        );
        var isInTime = await sending.Within(UploadTimeoutSeconds, cancellationToken);
        // After a timeout this is what ends the polling, which has no limit of its own. When the
        // task has already finished it changes nothing.
        cancellation.Cancel();
        // Awaiting the finished task again fetches its result, or rethrows its exception, in which
        // case no event is logged.
        var failure = isInTime ? await sending : new Failure("timeout");
        nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeExporterClusterUpload(hash, failure is null ? 0 : 1, failure?.Text ?? ""));
        if (failure is null)
            noticeProgressCallback?.Invoke(UploadStatus.Complete);
        return failure?.Type;
    }

    /// <summary>
    /// Returns null on success, or the first failure with a text for analytics and a type for the
    /// caller.
    /// </summary>
    private async Task<Failure?> SendAsync(
        string accessToken,
        ClusterAvatarRepository.AvatarPolicyPost post,
        byte[] zipData,
        Action<UploadStatus>? report,
        CancellationToken cancel
    )
    {
        report?.Invoke(UploadStatus.Uploadng);
        var (policy, error) = await clusterAvatarRepository.FetchUploadPolicy(accessToken, post, cancel);
        // The status address is checked before the upload, because without it the verdict on the
        // archive could not be fetched.
        if (policy is not { Form: { } form, UploadUrl: { } uploadUrl } || !WebAddress.TryRead(policy.StatusApiUrl ?? "", out var statusUrl))
            return new Failure(
                ErrorNameOf(error),
                error.Type switch
                {
                    ClusterServerErrorType.BadTokenExist => UploadErrorType.Token,
                    ClusterServerErrorType.DuplicateIdHash => UploadErrorType.DuplicateIdHash,
                    _ => UploadErrorType.Any,
                }
            );
        if (!(await clusterAvatarRepository.Upload(uploadUrl, form, post.FileName, zipData, policy.ContentType ?? ZipType, cancel)).Ok)
            return new Failure("upload_error");
        report?.Invoke(UploadStatus.Validating);
        return await WaitForValidationAsync(statusUrl, cancel);
    }

    /// <summary>
    /// Only a missing reply, ERROR or COMPLETED ends the loop; any other status, such as
    /// VALIDATING, leads to another round. A single failed status request counts as a failure and
    /// is not repeated.
    /// </summary>
    private async Task<Failure?> WaitForValidationAsync(Uri statusUrl, CancellationToken cancel)
    {
        while (true)
        {
            // Waiting comes first, so the first question is asked 3 seconds after the upload.
            // Within the 300 seconds that makes fewer than about 100 requests.
            await App.Frame.Delay(PollSeconds, cancel);
            var (reply, error) = await clusterAvatarRepository.FetchUploadStatus(statusUrl, cancel);
            switch (reply)
            {
                case null:
                    return new Failure(ErrorNameOf(error));
                case { Status: "ERROR" }:
                    // Without a reason the name of the default error is used, so that the text is
                    // not empty.
                    return new Failure(string.IsNullOrEmpty(reply.Reason) ? ErrorNameOf(default) : reply.Reason);
                case { Status: "COMPLETED" }:
                    return null;
            }
        }
    }

    /// <summary>The error's name as analytics know it: "bad_token_exist".</summary>
    private static string ErrorNameOf(ClusterError error) => JsonNamingPolicy.SnakeCaseLower.ConvertName(error.Type.ToString());

    /// <param name="Text">For analytics.</param>
    private sealed record Failure(string Text, UploadErrorType Type = UploadErrorType.Any);
}
