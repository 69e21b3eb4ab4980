/*
 * Wraps the real HTTP client and disturbs the calls that the settings target. RequestAsync reads
 * the settings, then applies a delay, a random failure and a canned reply in that order, and hands
 * on to the real client what is left. Calls that are not targeted go straight through, as do the
 * evaluation methods and the error factory.
 */
using System.Net;
using System.Net.Http;
using System.Text;
using System.Text.Json;
using Google.Protobuf;

namespace Tesmira.DevTools;

/// <summary>Tests how callers deal with slow servers, failures and chosen replies: it delays a call, may fail it, or may answer it itself.</summary>
public sealed class DebugHttpClient(Core.HttpClient impl, DebugHttpClientConfigFile settings) : IHttpClient
{
    public async Task<APIResponse<T>> RequestAsync<T>(
        HttpRequest request,
        Func<HttpResponse, T> read,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    )
    {
        // Loaded for each call, and the same settings object is then used throughout, so an edit
        // during the delay does not affect a call under way.
        var config = settings.LoadOrCreate();
        if (!config.IsTargetUrl(request.Url))
            return await impl.RequestAsync(request, read, progress, cancellationToken);
        // Delays below half a millisecond are skipped. The wait comes before the other steps, so
        // injected failures and canned replies are slow too.
        if (config.DelaySeconds >= 0.0005f)
            await App.Frame.Delay(config.DelaySeconds, cancellationToken);
        // The ratio becomes a whole percentage: 0.25 gives 25, so draws below 25 fail. Fractions
        // of a percent are cut off, so 0.005 gives 0 and no failure.
        if (App.Random.Range(0, 100) < (int)(config.ErrorRatio * 100.0))
            return new APIResponse<T>(MakePumloError(config.ActionType, $"InjectedError\n{request.Url}"));
        // PUT calls get no canned reply, though they can still be delayed or failed. Null entries
        // in the list are skipped.
        if (
            request.Method != HttpMethod.Put
            && Array.Find(config.InterceptorList, canned => canned is not null && request.Url.Contains(canned.Url)) is { } reply
        )
            return Answer(reply, read);
        return await impl.RequestAsync(request, read, progress, cancellationToken);
    }

    public APIResponse<T> EvaluateResponseJson<T>(string json, Func<T, bool> validator) => impl.EvaluateResponseJson(json, validator);

    public APIResponse<T> EvaluateResponseProtobuf<T>(byte[]? bytes)
        where T : class, IMessage, new() => impl.EvaluateResponseProtobuf<T>(bytes);

    public void SetErrorFactory(Func<string, PumloError> errorFactory) => impl.SetErrorFactory(errorFactory);

    private static PumloError MakePumloError(ActionType actionType, string debugLog)
    {
        // Null means that the action type has no server code here, which leads to the client-side
        // network error below.
        uint? code = actionType switch
        {
            ActionType.Maintenance => ServerErrorCode.CreateServerErrorCode(
                ServerErrorCode.ErrorType.Service,
                ServerErrorCode.ErrorCode.InMaintenance
            ),
            ActionType.ForceUpdate => ServerErrorCode.CreateServerErrorCode(
                ServerErrorCode.ErrorType.Upgrade,
                ServerErrorCode.ErrorCode.UnAllowVersion
            ),
            ActionType.ForceAssetUpdate => ServerErrorCode.CreateServerErrorCode(
                ServerErrorCode.ErrorType.Upgrade,
                ServerErrorCode.ErrorCode.UnAllowAssetVersion
            ),
            ActionType.RequireApproveAgreement => ServerErrorCode.RequireApproveAgreement,
            _ => null,
        };
        if (code is null)
            return ErrorHandler.MakePumloError(
                ClientErrorCode.NetworkError,
                Localizer.GetString(Label.ServerErrorNetworkError),
                debugLog,
                ShowType.CodeAndMessage
            );
        // The message is the enum name in upper snake case: ForceUpdate becomes FORCE_UPDATE.
        return new PumloError
        {
            Type = ErrorType.Server,
            Code = code.Value,
            Message = JsonNamingPolicy.SnakeCaseUpper.ConvertName($"{actionType}"),
            DebugLog = debugLog,
            ShowType = ShowType.Message,
            ActionType = actionType,
        };
    }

    private APIResponse<T> Answer<T>(DebugHttpClientJson reply, Func<HttpResponse, T> read)
    {
        // A text is not a download, so this fails unless it is Base64 in JSON.
        if (typeof(T) == typeof(byte[]))
            return impl.EvaluateResponseJson<T>(reply.Json, static _ => true);
        // The validator rejects everything, so the text is evaluated as a failure; only the error
        // is kept, since the result type differs from T.
        if (reply.IsError)
            return new APIResponse<T>(impl.EvaluateResponseJson<object>(reply.Json, static _ => false).Error);
        // Other replies pass through the caller's own read function as a JSON response with status
        // 200, so the caller's parsing is exercised too.
        return Core.HttpClient.Read(new HttpResponse(HttpStatusCode.OK, "application/json", Encoding.UTF8.GetBytes(reply.Json)), read);
    }
}
