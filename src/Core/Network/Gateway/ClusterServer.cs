using System.Text.Json;

namespace Tesmira.Core;

public enum ClusterServerErrorType
{
    NetworkError,
    RequestEntityTooLarge,
    BadTokenExist,
    LargeAvatarFileDetected,
    DuplicateIdHash,
    Unknown,
}

/// <summary>Why a call to the partner platform failed. Such failures never reach the error handler: the caller decides what to show.</summary>
/// <param name="Message">A text for the user, if there is one.</param>
public readonly record struct ClusterError(ClusterServerErrorType Type, string? Message = null);

/// <summary>The partner platform's response, or else its error.</summary>
public readonly record struct ClusterResponse<T>(T? Result, ClusterError Error)
    where T : class;

/// <summary>The headers that the partner platform expects.</summary>
public static class ClusterHeader
{
    public static Dictionary<string, string> GetUploadStatusHeaders() =>
        new() { ["Content-Type"] = "application/json", ["Accept"] = "application/json" };

    public static Dictionary<string, string> GetApiHeaders(string accessToken) =>
        new(GetUploadStatusHeaders())
        {
            ["X-Cluster-Access-Token"] = accessToken,
            ["X-Cluster-App-Version"] = "0.0.0",
            ["X-Cluster-Device"] = "none",
            ["X-Cluster-Platform"] = "Android",
        };
}

/// <summary>The API of the partner platform, to which users export their avatars. Nothing of our session is sent there.</summary>
public sealed class ClusterServer
{
    private readonly HttpClient _http = new();

    public ClusterServer() => _http.SetErrorFactory(static body => ErrorHandler.MakePumloError(0, debugLog: body));

    public static string ApiHost => ConfigurationCdn.Site + "partner/";

    public static Uri MakeApiRequestUri(string basePath) => new(ApiHost + (basePath.StartsWith('/') ? basePath[1..] : basePath));

    public async Task<ClusterResponse<T>> RequestServerGet<T>(
        Uri uri,
        IReadOnlyDictionary<string, string> customHeaders,
        CancellationToken cancellationToken
    )
        where T : class => Read(await _http.GetAsync<T>(uri.AbsoluteUri, customHeaders, null, cancellationToken));

    public async Task<ClusterResponse<T>> RequestServerPost<T>(
        object postData,
        Uri uri,
        IReadOnlyDictionary<string, string> customHeaders,
        CancellationToken cancellationToken
    )
        where T : class => Read(await _http.PostAsync<T>(uri.AbsoluteUri, customHeaders, ServerJson.Write(postData), cancellationToken));

    private static ClusterResponse<T> Read<T>(APIResponse<T> response)
        where T : class => new(response.Result, response.Ok ? new ClusterError(ClusterServerErrorType.Unknown) : ErrorOf(response.Error));

    private static ClusterError ErrorOf(PumloError error) =>
        error switch
        {
            { HttpStatusCode: 413 } => new(ClusterServerErrorType.RequestEntityTooLarge, Localizer.GetString(Label.ServerErrorFileSizeLarge)),
            { HttpStatusCode: 401 } => new(ClusterServerErrorType.BadTokenExist),
            { Code: ClientErrorCode.NetworkError } => new(ClusterServerErrorType.NetworkError, Localizer.GetString(Label.ServerErrorNetworkError)),
            _ => new(TypeOf(error.DebugLog ?? "")),
        };

    private static ClusterServerErrorType TypeOf(string body)
    {
        try
        {
            return ServerJson.Read<ClusterErrorResponse>(body)?.Type switch
            {
                "large_avatar_file_detected" => ClusterServerErrorType.LargeAvatarFileDetected,
                "duplicate_id_hash" => ClusterServerErrorType.DuplicateIdHash,
                _ => ClusterServerErrorType.Unknown,
            };
        }
        catch (JsonException)
        {
            return ClusterServerErrorType.Unknown;
        }
    }

    private sealed record ClusterErrorResponse(string? Detail, string? Title, string? Type);
}
