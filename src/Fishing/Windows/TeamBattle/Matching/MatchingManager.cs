/*
 * Runs the search for an opposing team on the owner's device and mirrors its progress to the
 * others through two synchronised values, the status and the list of opponents. Initialize must
 * come first, as it creates both values and subscribes OnStatus. MatchingStart then fetches a
 * token, starts a VodoMatchingService and passes its statuses to Publish, which writes on the
 * owner's device alone. The written status comes back through OnStatus, which opens or closes the
 * screen and shows the dialogs. After Finished, StartTeamBattle takes the room and the result from
 * the service.
 */
namespace Tesmira.Fishing;

/// <summary>The owner searches for a battle; every device follows the status with the same screen and dialogs.</summary>
public sealed class MatchingManager(
    VodoAPIAdapter apiAdapter,
    PlayerManager playerManager,
    SynchronizedViewManager viewManager,
    AppDataHolder appDataHolder,
    PlayerStatusManager playerStatusManager,
    MarinaDataRepository marinaData,
    MovedOnNotice movedOnNotice,
    CommonDialog commonDialog
) : IDisposable
{
    private const string SearchTitle = "common_label_matcing";
    private const string Notice = "matching_notice";

    private readonly SerialDisposable _statusSubscription = new();
    private readonly SerialDisposable _playerWatch = new();
    private SynchronizedValue<MatchingStatusBridge?>? _status;
    private SynchronizedValue<List<MatchingUserInfo>?>? _finishedMemberList;
    private VodoMatchingService? _matchingService;
    /// <summary>
    /// Handed to the service for one search and reset once StartMatching has returned; if that call
    /// throws, the value stays for the next try.
    /// </summary>
    private DGSConnectParam _labDgsConnectParam;
    /// <summary>
    /// Below 1 no battle time is sent. Unlike the connection above, a set value holds for later
    /// searches too.
    /// </summary>
    private int _labMatchingTime = -1;
    private CancellationToken _end;

    /// <summary>
    /// Given to the service as its limit and to this device's screen as the start of its
    /// count-down; the value isn't synchronised.
    /// </summary>
    public int TimeoutInSecond { get; private set; } = 200;
    public bool IsUseDummyMatching { get; private set; }
    public ReadOnlyReactiveProperty<MatchingStatusBridge?> OnMatchingStatus => _status!.GetReactivePropertyOfHost();
    /// <summary>
    /// The null check comes first because CurrentMatchingStatus reads _status, which doesn't exist
    /// before Initialize. Once the token given there is cancelled, a status left at InMatching no
    /// longer counts as a search.
    /// </summary>
    public bool IsSearching => _status is not null && !_end.IsCancellationRequested && CurrentMatchingStatus == MatchingStatus.InMatching;
    public MatchingStatus CurrentMatchingStatus => OnMatchingStatus.CurrentValue?.Status ?? MatchingStatus.NotStart;

    /// <summary>The opposing team, its host first; empty during a search.</summary>
    public ReadOnlyReactiveProperty<List<MatchingUserInfo>?> OnFinishedMatching => _finishedMemberList!.GetReactivePropertyOfHost();
    public RoomInfo? EstablishedRoom => _matchingService?.EstablishedRoom;
    public MatchingResult? MatchingResult => _matchingService?.MatchingResult;

    private bool IsDevelopment => appDataHolder.NativeConfiguration.Environment != DeploymentTarget.Production;

    public void Initialize(CancellationToken cancellationToken)
    {
        _end = cancellationToken;
        _status = Synchronized.Retained<MatchingStatusBridge?>("MatchingManager_synchronizedMatchingStatus");
        _finishedMemberList = Synchronized.Retained<List<MatchingUserInfo>?>("MatchingManager_synchronizedFinishedMemberList");
        // Overwrites what the retained value may still hold. On the other devices Publish does
        // nothing, so they keep the owner's status.
        Publish(MatchingStatus.NotStart);
        // Skips the status from before, unless a viewer joins during a search: they are shown the search.
        OnMatchingStatus
            .Skip(playerManager.IsAudience && CurrentMatchingStatus == MatchingStatus.InMatching ? 0 : 1)
            .WhereNotNull()
            .AfterPurchase()
            .Subscribe(bridge => OnStatus(bridge.Status).Forget())
            .RegisterTo(_end);
        _end.Register(Dispose);
    }

    public async Task MatchingStart()
    {
        // Emptied before anything else: MatchingPresenter waits for Finished and a filled list,
        // and must not take the last search's opponents for new ones.
        _finishedMemberList!.SetValue([]);
        IsUseDummyMatching = App.Preferences.Get(VodoDebugCore.DgsBotMatchingAutoRunKey, 0) == 1;
        var token = await GetTokenInHarbour();
        // Comes after the wait for the token, so that if two starts overlap, the one that gets its
        // token last disposes of the other's service and subscriptions.
        Dispose();
        var service = new VodoMatchingService(apiAdapter, token);
        _matchingService = service;
        var host = playerManager.GetHostVodoPumloId();
        var players = playerManager.GetExistsPlayersPumloIds();
        // The ids are compared with those the search was started for, order included: after [A,
        // B], a change to [A] or [B, A] publishes MemberChange, while one that still gives [A, B]
        // doesn't.
        _playerWatch.Disposable = playerManager
            .PlayersChange.Where(_ => !playerManager.GetExistsPlayersPumloIds().SequenceEqual(players))
            .Take(1)
            .Subscribe(_ => Publish(MatchingStatus.MemberChange));
        try
        {
            if (
                IsDevelopment
                && App.Preferences.Get(VodoDebugCore.DgsConnectAutoRunKey, 0) == 1
                && VodoDebugCore.GetDgsConnectParamIfNeed() is var (hostName, port)
            )
                SetLabDGSConnectParam(hostName, port);
            // Subscribed before StartMatching, so that statuses raised while it is still running
            // are published too.
            _statusSubscription.Disposable = service.Status.Subscribe(Publish);
            var totalLevel = players.Sum(id => playerManager.GetUserLevelById(id).CurrentValue);
            await service.StartMatching(
                host,
                [.. players.Except([host])],
                IsDevelopment ? _labDgsConnectParam : default,
                TimeoutInSecond,
                totalLevel,
                false
            );
            _labDgsConnectParam = default;
            if (IsUseDummyMatching)
                service.SendBotUseFlag();
            if (IsDevelopment && _labMatchingTime >= 1)
                service.ChangeBattleTime(_labMatchingTime);
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            App.Log.Warning($"[match] Exception:{error}");
        }
    }

    /// <summary>
    /// Relies on the host being first in the list; null when the list is missing or empty.
    /// </summary>
    public string? GetEnemyHostId() => OnFinishedMatching.CurrentValue?.FirstOrDefault()?.UserId;

    public void MatchingCancel() => Publish(MatchingStatus.Cancel);

    /// <summary>Does nothing except on the owner's device, which alone has the result.</summary>
    public void StartTeamBattle()
    {
        if (playerManager.IsOwner && (MatchingResult, EstablishedRoom) is ({ } result, { } room))
            playerManager.StartTeamBattle(room, result.TeamsFor(playerManager.GetSelfVodoPlayerPumloId()).Own.AllUserIds);
    }

    public void SetLabDGSConnectParam(string hostName, int port) => _labDgsConnectParam = new(hostName, port);

    public void SetLabTimeoutSeconds(int timeoutSeconds) => TimeoutInSecond = timeoutSeconds;

    public void SetLabBattleTime(int battleTime) => _labMatchingTime = battleTime;

    /// <summary>Ends the current search; another may follow.</summary>
    public void Dispose()
    {
        // Setting null disposes the current subscription but leaves the SerialDisposable usable
        // for the next search. The reference to the service is kept, so EstablishedRoom and
        // MatchingResult still read from it, and its Dispose must bear repeated calls: Close runs
        // it on a timeout and MatchingStart again on a retry.
        _statusSubscription.Disposable = null;
        _playerWatch.Disposable = null;
        _matchingService?.Dispose();
    }

    private void Publish(MatchingStatus status)
    {
        // The one place where the status is written. Other devices may call this, as
        // MatchingPresenter does when its screen closes, without effect.
        if (playerManager.IsOwner)
            _status?.SetValue(new(status));
    }

    private void ErrorDialogClose() => Publish(MatchingStatus.ErrorDialogClose);

    private void Retry()
    {
        // Published first, so that the notice closes on the other devices before the new search
        // reports its own status.
        ErrorDialogClose();
        MatchingStart().Forget();
    }

    /// <summary>Cancelled if the owner chooses a spot before the token has come: then nobody searches any more.</summary>
    private async Task<UserTokenCreateResponse> GetTokenInHarbour()
    {
        using var search = CancellationTokenSource.CreateLinkedTokenSource(_end);
        // The property also emits its current value on subscription, so one that is already true
        // cancels the request at once.
        using var departure = marinaData
            .SynchronizedIsWaitingCountDown.GetReactivePropertyOfHost()
            .Where(static leaves => leaves)
            .Subscribe(_ => search.Cancel());
        // Awaited here, not just returned, because the using variables must live until the token
        // comes. They are disposed in reverse order, so the subscription is gone before the source
        // it would cancel.
        return await playerManager.GetUserTokenAsync(search.Token);
    }

    /// <summary>
    /// Runs on the owner's device too, by way of the synchronised value. The subscriber doesn't
    /// await it, so a later status can be handled while an earlier one still waits for a dialog.
    /// </summary>
    private async Task OnStatus(MatchingStatus status)
    {
        switch (status)
        {
            // An owner who has restarted the game doesn't know of the search or the notice that the others still have open.
            case MatchingStatus.NotStart when !playerManager.IsOwner:
                if (viewManager.GetView("MatchingUI") != null)
                    Close();
                if (commonDialog.DialogIdentifier == Notice)
                    await commonDialog.Hide();
                break;
            case MatchingStatus.InMatching:
                await commonDialog.Hide();
                // The search may have ended while the dialog was closing.
                if (CurrentMatchingStatus is not (MatchingStatus.InMatching or MatchingStatus.Finished))
                    break;
                // Finished gets this far too: a team that is paired quickly still needs the
                // screen, which shows the opponents and starts the battle.
                movedOnNotice.TellReader();
                viewManager.OpenModal(
                    new ModalOpenRequest(
                        "MatchingUI",
                        new MatchingBindData(TimeoutInSecond, OwnTeam()),
                        VodoSoundNames.SeButtonOpen02,
                        // Only the owner can end the search.
                        playerManager.IsOwner
                            ? ModalHeadersButtonType.Close
                            : ModalHeadersButtonType.TitleOnly
                    )
                );
                break;
            case MatchingStatus.Finished:
                // A player who leaves after the pairing must no longer turn the status into
                // MemberChange.
                _playerWatch.Disposable = null;
                // The opponents are a second synchronised value, written after the status, so a
                // device can see Finished before it has the list.
                if (playerManager.IsOwner && MatchingResult is { } result)
                    _finishedMemberList!.SetValue(result.OpponentsOf(playerManager.GetSelfVodoPlayerPumloId()));
                break;
            case MatchingStatus.Cancel:
                // The status is already Cancel when the screen closes, so
                // MatchingPresenter.Dispose doesn't cancel a second time.
                Close();
                break;
            case MatchingStatus.Failed:
                await Fail("common_label_network_error", "error_message_body_dgs_connection_cannot_be_returned_host");
                break;
            case MatchingStatus.Timeout:
                // Only the owner can search again.
                await Fail(SearchTitle, playerManager.IsOwner ? "common_message_matching_error" : "battle_message_no_rival", Retry);
                break;
            case MatchingStatus.MaintenanceIsScheduled:
                await Fail(SearchTitle, "common_message_matching_maintenance");
                break;
            case MatchingStatus.MemberChange:
                await Fail(SearchTitle, "common_message_matching_change_member");
                break;
            case MatchingStatus.ErrorDialogClose:
                // Both of the owner's choices, retry and close, lead to this status, which takes
                // the notice off the other screens.
                await commonDialog.Hide();
                break;
        }
    }

    /// <summary>
    /// A player without a status gets a null attribute and is still listed.
    /// </summary>
    private List<MatchingUserInfo> OwnTeam() =>
        playerManager
            .GetExistsPlayersPumloIds()
            .ConvertAll(id => new MatchingUserInfo(
                id,
                playerManager.GetUserLevelById(id).CurrentValue,
                playerStatusManager.GetPlayerStatus(id).CurrentValue?.Attribute
            ));

    private void Close()
    {
        Dispose();
        viewManager.CloseView<ModalsManagePresenter>();
    }

    /// <summary>The others' dialog has no buttons, and closes with the owner's next status.</summary>
    private Task Fail(string titleKey, string bodyKey, Action? retry = null)
    {
        Close();
        var title = GameLocalizer.GetString(titleKey);
        var body = GameLocalizer.GetString(bodyKey);
        var dialog =
            !playerManager.IsOwner ? new DialogData(title, body, isOutSideCloseEnabled: true, buttonPattern: DialogButtonPattern.NoButton)
            : retry is null ? new DialogData(title, body, callbacks: [ErrorDialogClose], closeCallback: ErrorDialogClose)
            : new DialogData(
                title,
                body,
                buttonPattern: DialogButtonPattern.TwoButton,
                callbacks: [retry, ErrorDialogClose],
                closeCallback: ErrorDialogClose
            )
            {
                OkLabel = "common_label_retry",
            };
        // The Notice identifier lets the NotStart case recognise this dialog and hide it.
        return commonDialog.ShowDialog(dialog, playerManager.IsOwner, _end, Notice);
    }
}
