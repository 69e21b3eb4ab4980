/*
 * Connects the host's events to the gacha panel: a chosen group opens it, and a changed coin
 * campaign status is passed on to it. Initialize sets up both subscriptions. They last until the
 * cancellation token is cancelled.
 */
namespace Tesmira.Features;

/// <summary>Inside a live the host lists the gachas; the panel slides up for the one that the user picks.</summary>
public sealed class LiveGachaPresenter(
    GachaService gachaService,
    INativeInterfaceOutput host,
    NativeEventInputBroadcaster broadcaster,
    AppDataHolder appDataHolder
)
{
    public void Initialize(GachaView view, CancellationToken cancellationToken)
    {
        broadcaster.NativeEventInputGacha.Select(ChosenGroup).WhereNotNull().Subscribe(groupId => Open(view, groupId)).RegisterTo(cancellationToken);
        appDataHolder
            .NativeState.Select(static state => state.CoinCampaignStatus)
            .DistinctUntilChanged()
            .Subscribe(view.UpdateCoinCampaignStatus)
            .RegisterTo(cancellationToken);
    }

    public void Open(GachaView view, string groupId)
    {
        // The service must know the group before the panel opens, because Bind starts the service
        // and listens for its gachas.
        gachaService.SetupIdsAndGroupId(null, groupId);
        view.OpenAndSetupForLiveGacha(groupId);
        view.UpdateCampaignBalloonView();
    }

    public void OpenAndSetupGachaMenu()
    {
        host.SendEvent(NativeEventUserEventLog.MakeSelectContentShowGachaListButton());
        host.SendEvent(NativeEventOutput.MakeGachaListViewOpenEvent((int)Api.GachaGetSectionListRequest.Types.GachaSectionListScene.Streaming));
    }

    /// <summary>
    /// Gives the group id of a selection, or null for an event to ignore. The key "type" must be
    /// present, but its value may be empty or not a string: type "" with groupId "g1" gives "g1",
    /// while a missing type or an empty groupId gives null.
    /// </summary>
    private static string? ChosenGroup(NativeEventInput input) =>
        input.EventAction == NativeEventInput.Action.Select
        && input.Param.TryGetValue("type", out var type)
        && type as string is null or "" or "avatarGacha"
        && input.Param.GetValueOrDefault("groupId") is string { Length: > 0 } groupId
            ? groupId
            : null;
}
