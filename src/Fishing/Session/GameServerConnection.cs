using System.Text.Json.Nodes;

namespace Tesmira.Fishing;

/// <summary>Keeps a player connected to the game server, and tells the user when that fails. Viewers receive its messages from the owner.</summary>
public sealed class GameServerConnection(
    FishingTrip trip,
    PlayerManager playerManager,
    VodoDedicatedGameService gameServer,
    VodoDGSConnectStatus connectStatus,
    SarnetMotionSyncService stream,
    HideViewReasonManager hideViewReasonManager,
    ErrorHandler errorHandler,
    CommonDialog commonDialog
)
{
    private const int RetryLimit = 10;
    private const float RetryIntervalInSecond = 2;
    private const float NetworkErrorMarginTimeInSecond = 10;
    private const int SeasonChanged = 20001;
    private const string ConnectionTitle = "error_message_title_dgs_connection";
    private const string LostBodyOfHost = "error_message_body_dgs_connection_cannot_be_returned_host";
    private const string LostBodyOfGuest = "error_message_body_dgs_connection_cannot_be_returned_guest";

    private UserTokenCreateResponse? _userAuthToken;
    private double _lastNetworkErrorTime = double.NegativeInfinity;
    private int _retryCount;
    private SynchronizedValue<string?>? _proxy;

    /// <summary>Ends the whole game.</summary>
    public Action? EndGame { get; set; }
    public MaintenancePreProcessor? Maintenance { get; set; }

    private MatchStatus OwnStatus => playerManager.GetSelfVodoPlayer()?.MatchStatus ?? MatchStatus.Unset;

    public async Task Open()
    {
        if (playerManager.IsPlayer)
        {
            var token = trip.Token;
            _userAuthToken = await playerManager.GetUserTokenAsync(token);
            _retryCount = 0;
            token.ThrowIfCancellationRequested();
        }
        _proxy ??= new("proxy", isRemained: false, allowViewerSending: false, null);
        if (playerManager.IsOwner)
            gameServer.EnableProxyServer(_proxy.SetValue);
        if (playerManager.IsAudience)
            gameServer.EnableProxyClient(_proxy.GetReactivePropertyOfHost().Skip(1));
        else if (await ConnectOrRecover())
            connectStatus.Send(VodoDGSConnectStatus.Status.Connected);
    }

    /// <summary>Called when the live's own stream has closed.</summary>
    public void OnNetworkError() => _lastNetworkErrorTime = App.Time.Now;

    public async Task<bool> ConnectOrRecover()
    {
        var isConnected = await ConnectToDGS();
        if (!isConnected)
            HandleDGSError().Forget();
        return isConnected;
    }

    public async Task OnError(JsonNode? message)
    {
        if (
            message is not JsonObject
            || (commonDialog.IsShowingDialog.CurrentValue && hideViewReasonManager.IsActive(HideViewReason.OpenMaintenanceDialog))
        )
            return;
        var body = message.ToJsonString();
        var error = ServerErrorHandler.VodoErrorToPumloError(body);
        if (message["error"] is JsonObject fault && fault["code"]?.ToString() == $"{SeasonChanged}")
        {
            await SendToMarinaAsync("common_message_season_level_up", "common_message_season_level_up");
            return;
        }
        try
        {
            Maintenance?.Process(body);
            var notice = new DialogData(GameLocalizer.GetString("error_message_title_dgs"), CommonDialog.StorageProblemOr("error_message_body_dgs"));
            commonDialog.ShowDialog(notice, trip.Token).Forget();
        }
        catch (InMaintenanceException)
        {
            // The maintenance has its own notice.
        }
        errorHandler.ThrowError(error);
    }

    /// <summary>Tells the user that the game server has ended the match for everybody. However they close the notice, they leave the match.</summary>
    public Task ShowConnectionLost(Action leave) => ShowNotice(ConnectionTitle, LostBodyOfHost, leave, onClose: leave);

    public Task ShowNotice(
        string titleKey,
        string bodyKey,
        Action? onOk = null,
        string identifier = "",
        Action? onClose = null,
        DialogSize size = DialogSize.Middle,
        CancellationToken? cancel = null
    ) =>
        commonDialog.ShowDialog(
            new DialogData(
                GameLocalizer.GetString(titleKey),
                GameLocalizer.GetString(bodyKey),
                dialogSize: size,
                callbacks: [onOk],
                closeCallback: onClose
            ),
            cancel ?? trip.Token,
            identifier
        );

    private async Task<bool> ConnectToDGS()
    {
        var token = trip.Token;
        var ownPlayer = playerManager.GetSelfVodoPlayer()!;
        gameServer.SetDGSConnectParam(ownPlayer.DGSHostname ?? "", ownPlayer.DGSPort);
        var connecting = gameServer.ConnectToGameServer(_userAuthToken?.AuthToken ?? "", _userAuthToken?.UserId ?? "");
        // Subscribed before the result: if this program hangs meanwhile, a link can break at the moment it is made.
        var breaks = gameServer.OnError.Where(static whileConnecting => !whileConnecting).Take(1).Subscribe(_ => HandleDGSError().Forget());
        breaks.RegisterTo(token);
        var isConnected = await connecting;
        token.ThrowIfCancellationRequested();
        if (isConnected)
            _retryCount = 0;
        else
            breaks.Dispose();
        return isConnected;
    }

    /// <summary>Retries at once without a notice, then notifies the user and keeps retrying, and finally gives up.</summary>
    private async Task HandleDGSError()
    {
        var token = trip.Token;
        // Closes the notice as soon as the connection is back.
        using var notice = CancellationTokenSource.CreateLinkedTokenSource(token);
        var isFirst = true;
        while (PlayerManager.IsFishingStatus(OwnStatus))
        {
            // While the whole network is down, failed attempts don't count: the game server isn't to blame.
            var wasOffline = App.Time.Now - _lastNetworkErrorTime < NetworkErrorMarginTimeInSecond;
            if (!stream.WebSocketConnected.CurrentValue || (_retryCount >= RetryLimit && wasOffline))
                _retryCount = 0;
            if (_retryCount >= RetryLimit)
            {
                notice.Cancel();
                await SendToMarinaAsync(LostBodyOfHost, LostBodyOfGuest);
                return;
            }
            Report(ErrorType.Client, 7999, "DGSエラー");
            // The silent attempt has failed, so the user is notified.
            if (_retryCount == 1)
            {
                if (OwnStatus != MatchStatus.Exist)
                {
                    // A battle goes on without a player who has lost the connection, and no button leads out of it.
                    await SendToMarinaAsync(LostBodyOfHost, LostBodyOfGuest);
                    return;
                }
                ShowNotice(ConnectionTitle, "error_message_body_dgs_connection_returnable", cancel: notice.Token).Forget();
                connectStatus.Send(VodoDGSConnectStatus.Status.DisConnected);
            }
            if (!isFirst)
                await App.Frame.Delay(RetryIntervalInSecond, token);
            var wasNotified = _retryCount > 0;
            if (await ConnectToDGS())
            {
                notice.Cancel();
                if (wasNotified)
                    connectStatus.Send(VodoDGSConnectStatus.Status.ReConnected);
                return;
            }
            _retryCount++;
            isFirst = false;
        }
    }

    private async Task SendToMarinaAsync(string bodyLocalizeKeyHost, string bodyLocalizeKeyGuest)
    {
        Report(ErrorType.Server, 7998, "DGSエラー(マリーナに帰還してください)");
        if (playerManager.IsAudience || OwnStatus is MatchStatus.None or MatchStatus.Unset)
            return;
        if (!playerManager.IsOwner)
            await ShowNotice(ConnectionTitle, bodyLocalizeKeyGuest, () => EndGame?.Invoke());
        else if (commonDialog.DialogIdentifier != ConnectionTitle)
            await ShowNotice(ConnectionTitle, bodyLocalizeKeyHost, playerManager.EndFishing, ConnectionTitle, onClose: playerManager.EndFishing);
    }

    private void Report(ErrorType type, uint code, string message) =>
        errorHandler.ThrowError(
            new PumloError
            {
                Type = type,
                Code = code,
                Message = message,
                ShowType = ShowType.LogOnly,
                ActionType = ActionType.None,
            }
        );
}
