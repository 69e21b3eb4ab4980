/*
 * Turns failures into PumloError values, from a code of this program or from a server's JSON. The
 * body of a failed response goes through ReadServerError, which AppGatewayServer gives to the HTTP
 * client as its error factory, then MakePumloError, and last FixServerError, which adapts the
 * error to its code. The methods only build values; ThrowError and LogError pass them on.
 */
namespace Tesmira.Core;

public sealed partial class ErrorHandler
{
    /// <summary>
    /// ActionType stays None, so such an error forces nothing. By default only the code is to be
    /// shown, such as C8001 for NetworkError; a caller whose message should be seen must pass
    /// another ShowType.
    /// </summary>
    public static PumloError MakePumloError(uint code, string message = "", string debugLog = "", ShowType showType = ShowType.Code) =>
        new()
        {
            Type = ErrorType.Client,
            Code = code,
            Message = message,
            DebugLog = debugLog,
            ShowType = showType,
        };

    /// <summary>
    /// The error that the gateway's or the game server's JSON describes. An empty message is replaced by a general one.
    /// </summary>
    public static PumloError MakePumloError(ServerErrorResponse response)
    {
        // Without a payload the error is still a valid server error, with code 0 and the general
        // message.
        var error = response.Payload ?? new ServerErrorPayload();
        // This must run last, because it overrides the message and ShowType set here. Code
        // 0x80120036, for example, loses its group bits, matches 0x80000036 and becomes a
        // Maintenance action.
        return FixServerError(
            new PumloError
            {
                Type = ErrorType.Server,
                Code = error.ErrorCode,
                Message = string.IsNullOrEmpty(error.Message) ? Localizer.GetString(Label.ServerErrorErrorRetryMessage) : error.Message,
                DebugLog = error.DetailedError,
                ShowType = ShowType.CodeAndMessage,
            }
        );
    }

    /// <summary>Reads the body of a failed response from the gateway or the game server.</summary>
    public static PumloError ReadServerError(string body) =>
        MakePumloError(ServerJson.Read<ServerErrorResponse>(body) ?? throw new FormatException("No error is described."));

    /// <summary>The response body with which a server would report this error.</summary>
    public static ServerErrorResponse PumloErrorToServerErrorForDebug(PumloError error) =>
        new()
        {
            Payload = new()
            {
                ErrorCode = error.Code,
                Message = error.Message,
                DetailedError = error.DebugLog,
                DMessage = error.DebugLog,
            },
            Operations = [],
        };

    /// <summary>Some codes get a message from our own texts, or force the program to do something.</summary>
    private static PumloError FixServerError(PumloError error) =>
        error.Code switch
        {
            ServerErrorCode.AlreadyRegisteredAccount => WithMessage(error, Label.ServerErrorAlreadyRegisteredAccount),
            ServerErrorCode.RestrictedDevice => WithMessage(error, Label.ServerErrorLiveStartTemporaryErrorDevice),
            ServerErrorCode.InvalidStartTime => WithMessage(error, Label.ServerErrorErrorRetryMessage),
            ServerErrorCode.AlreadyBlockUser => WithMessage(error, Label.ServerErrorAlreadyBlockUser),
            ServerErrorCode.NoSessionData => error with { ShowType = ShowType.Message, ActionType = ActionType.CloseByNoSession },
            ServerErrorCode.CommentRefused => error with { ShowType = ShowType.Message },
            ServerErrorCode.BlockedMedia => WithAction(error, ActionType.ForceStop),
            ServerErrorCode.RequireApproveAgreement => WithAction(error, ActionType.RequireApproveAgreement),
            var code when ServerErrorCode.IsForceAssetUpdateError(code) => WithAction(error, ActionType.ForceAssetUpdate),
            var code when ServerErrorCode.IsForceUpdateError(code) => WithAction(error, ActionType.ForceUpdate),
            var code when ServerErrorCode.IsMaintenanceError(code) => WithAction(error, ActionType.Maintenance),
            _ => error,
        };

    /// <summary>
    /// Code and DebugLog are kept, so developers can still see what the server reported.
    /// </summary>
    private static PumloError WithMessage(PumloError error, string label) =>
        error with
        {
            ShowType = ShowType.Message,
            Message = Localizer.GetString(label),
        };

    /// <summary>
    /// LogOnly hides only the text. Whoever handles the error must still act on ActionType.
    /// </summary>
    private static PumloError WithAction(PumloError error, ActionType action) => error with { ShowType = ShowType.LogOnly, ActionType = action };
}
