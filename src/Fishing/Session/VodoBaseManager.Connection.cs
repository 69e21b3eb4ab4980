/*
 * Connects the own player to the game server and recovers the link when it breaks.
 * ConnectOrRecover tries through ConnectToDGS, which on success subscribes to the next error of
 * that link; such an error, or a failed first try, starts the loop in HandleDGSError, which calls
 * ConnectToDGS again. They share _retryCount and the token of the running trip, and
 * StartFishingGame fetches _userAuthToken before the first try. When the loop gives up, or the
 * server reports a change of season, SendToMarinaAsync shows a dialog whose callbacks lead out of
 * the trip.
 */
using System.Text.Json.Nodes;

namespace Tesmira.Fishing;

// A player's link to the game server: connecting, reconnecting, its errors and its signals.
public sealed partial class VodoBaseManager
{
    private const int RetryLimit = 10;
    private const float RetryIntervalInSecond = 2;
    private const float NetworkErrorMarginTimeInSecond = 10;
    private const int SeasonChanged = 20001;
    private const string ConnectionTitle = "error_message_title_dgs_connection";
    private const string LostBodyOfHost = "error_message_body_dgs_connection_cannot_be_returned_host";
    private const string LostBodyOfGuest = "error_message_body_dgs_connection_cannot_be_returned_guest";

    private UserTokenCreateResponse? _userAuthToken;
    /// <summary>
    /// Negative infinity makes the time since the last error infinite until HandleSarnetError has
    /// run, so the start of the game does not pass for an outage.
    /// </summary>
    private double _lastNetworkErrorTime = double.NegativeInfinity;
    /// <summary>
    /// Counts the failed tries of HandleDGSError and decides whether it stays silent, tells the
    /// user or gives up. A successful connection, a network outage or a new trip sets it back to 0.
    /// </summary>
    private int _retryCount;

    [Inject]
    private readonly VodoDedicatedGameService _gameServer;

    [Inject]
    private readonly VodoDGSConnectStatus _connectStatus;

    [Inject]
    private readonly SarnetMotionSyncService _sarnetSyncService;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    private MatchStatus OwnStatus => _playerManager.GetSelfVodoPlayer()?.MatchStatus ?? MatchStatus.Unset;

    private async Task<bool> ConnectToDGS()
    {
        var trip = _fishingCts.Token;
        var own = _playerManager.GetSelfVodoPlayer()!;
        _gameServer.SetDGSConnectParam(own.DGSHostname ?? "", own.DGSPort);
        var isConnected = await _gameServer.ConnectToGameServer(_userAuthToken?.AuthToken ?? "", _userAuthToken?.UserId ?? "");
        trip.ThrowIfCancellationRequested();
        if (!isConnected)
            return false;
        _retryCount = 0;
        // Take(1) lets one broken link start one recovery loop; the next successful ConnectToDGS
        // subscribes anew.
        _gameServer.OnError.Take(1).Subscribe(_ => HandleDGSError().Forget()).RegisterTo(trip);
        return true;
    }

    /// <summary>
    /// False comes back at once, while the recovery goes on in the background.
    /// </summary>
    private async Task<bool> ConnectOrRecover()
    {
        var isConnected = await ConnectToDGS();
        if (!isConnected)
            HandleDGSError().Forget();
        return isConnected;
    }

    /// <summary>Tries again at once and in silence, then tells the user and goes on trying, and at last gives up.</summary>
    private async Task HandleDGSError()
    {
        var trip = _fishingCts.Token;
        var isFirst = true;
        while (PlayerManager.IsFishingStatus(OwnStatus))
        {
            // While the whole network is down, the game server is not to blame.
            var wasOffline = App.Time.Now - _lastNetworkErrorTime < NetworkErrorMarginTimeInSecond;
            // While the web socket is down the count stays at 0, so the loop goes on without a
            // dialog. With the socket back, a count of 10 is still forgiven if the last network
            // error is less than 10 seconds old.
            if (!_sarnetSyncService.WebSocketConnected.CurrentValue || (_retryCount >= RetryLimit && wasOffline))
                _retryCount = 0;
            // From a count of 0 with the network up, ten tries fail before this holds: the first
            // at once, the other nine after 2 seconds each, so at least 18 seconds of waiting.
            if (_retryCount >= RetryLimit)
            {
                await SendToMarinaAsync(LostBodyOfHost, LostBodyOfGuest);
                return;
            }
            Report(ErrorType.Client, 7999, "DGSエラー");
            // The silent attempt has failed: from here on the user knows.
            if (_retryCount == 1)
            {
                if (OwnStatus != MatchStatus.Exist)
                {
                    // A battle goes on without who has lost it, and no button leads out of it.
                    await SendToMarinaAsync(LostBodyOfHost, LostBodyOfGuest);
                    return;
                }
                await Tell(ConnectionTitle, "error_message_body_dgs_connection_returnable");
                _connectStatus.Send(VodoDGSConnectStatus.Status.DisConnected);
            }
            if (!isFirst)
                await App.Frame.Delay(RetryIntervalInSecond, trip);
            // Read before the try, because ConnectToDGS sets _retryCount to 0 when it succeeds.
            var wasTold = _retryCount > 0;
            if (await ConnectToDGS())
            {
                if (wasTold)
                    _connectStatus.Send(VodoDGSConnectStatus.Status.ReConnected);
                return;
            }
            _retryCount++;
            isFirst = false;
        }
    }

    private void HandleSarnetError() => _lastNetworkErrorTime = App.Time.Now;

    /// <summary>
    /// Logs in any case, then leaves the way out to the dialog: a guest's button runs
    /// EndGameCallBack, while for the owner both the button and closing the dialog call EndFishing.
    /// </summary>
    private async Task SendToMarinaAsync(string bodyLocalizeKeyHost, string bodyLocalizeKeyGuest)
    {
        Report(ErrorType.Server, 7998, "DGSエラー(マリーナに帰還してください)");
        if (_playerManager.IsAudience || OwnStatus is MatchStatus.None or MatchStatus.Unset)
            return;
        // For the owner the title key doubles as the dialog's identifier, so a second loss does
        // not open the same dialog again.
        if (!_playerManager.IsOwner)
            await Tell(ConnectionTitle, bodyLocalizeKeyGuest, () => EndGameCallBack?.Invoke());
        else if (CommonDialog.Instance?.DialogIdentifier != ConnectionTitle)
            await Tell(ConnectionTitle, bodyLocalizeKeyHost, _playerManager.EndFishing, ConnectionTitle, onClose: _playerManager.EndFishing);
    }

    private async Task OnDGSEventErrorReceived(JsonNode? message)
    {
        if (
            message is not JsonObject
            || (CommonDialog.Instance!.IsShowingDialog.CurrentValue && _hideViewReasonManager.IsActive(HideViewReason.OpenMaintenanceDialog))
        )
            return;
        var body = message.ToJsonString();
        var error = ServerErrorHandler.VodoErrorToPumloError(body);
        // The code is compared as text, so 20001 matches whether it arrives as a number or as a
        // string.
        if (message["error"] is JsonObject fault && fault["code"]?.ToString() == $"{SeasonChanged}")
        {
            await SendToMarinaAsync("common_message_season_level_up", "common_message_season_level_up");
            return;
        }
        try
        {
            // An InMaintenanceException from here skips the general dialog, while ThrowError after
            // the block still runs.
            _maintenancePreProcessor?.Process(body);
            Tell("error_message_title_dgs", "error_message_body_dgs").Forget();
        }
        catch (InMaintenanceException)
        {
            // The maintenance has its own notice.
        }
        _errorHandler.ThrowError(error);
    }

    private void OnSignalReceived(Signal signal)
    {
        switch (signal.Name)
        {
            // Both signals empty the event queue and start it again before the soft reset; only
            // "reconnect" also opens a new link.
            case "reset" or "reconnect":
                ResetGameQueue();
                _fishingPresenter.SoftResetFishing();
                if (signal.Name == "reconnect")
                    ConnectOrRecover().Forget();
                break;
            case "quit":
                Tell(ConnectionTitle, LostBodyOfHost, _playerManager.EndFishing).Forget();
                break;
            case "ping":
                // The game server expects the answer under this misspelt key.
                _gameServer.SendKeyValueParam("singnal", new Signal { Name = "pong" });
                break;
        }
    }

    private void Report(ErrorType type, uint code, string message) =>
        _errorHandler.ThrowError(
            new PumloError
            {
                Type = type,
                Code = code,
                Message = message,
                ShowType = ShowType.LogOnly,
                ActionType = ActionType.None,
            }
        );

    private Task Tell(
        string titleKey,
        string bodyKey,
        Action? onOk = null,
        string identifier = "",
        Action? onClose = null,
        DialogSize size = DialogSize.Middle
    ) =>
        CommonDialog.Instance!.ShowDialog(
            new DialogData(
                GameLocalizer.GetString(titleKey),
                GameLocalizer.GetString(bodyKey),
                dialogSize: size,
                callbacks: [onOk],
                closeCallback: onClose
            ),
            _fishingCts.Token,
            identifier
        );
}
