/*
 * Connects the host's gacha list with the furniture gacha panel. OpenList only asks the host to
 * show its list; the user's pick comes back later as a native event, which Initialize turns into
 * an id and hands to OpenAsync. So a pick has no effect until Initialize has subscribed, and its
 * token ends the subscriptions.
 */
using System.Globalization;

namespace Tesmira.Features;

/// <summary>In a room the host lists the gachas; the panel slides up for the furniture gacha that the user picks.</summary>
public sealed class LiveFurnitureGachaPresenter(
    FurnitureGachaService service,
    INativeInterfaceOutput host,
    NativeEventInputBroadcaster broadcaster,
    ErrorHandler errorHandler,
    LoadingCover loadingCover
)
{
    public void Initialize(FurnitureGachaView view, CancellationToken cancellationToken)
    {
        // With Switch, a new pick cancels an opening that still runs, so a slow load can't fill
        // the panel after a newer one.
        broadcaster
            .NativeEventInputGacha.Select(ChosenId)
            .Where(static id => id > 0)
            .SubscribeAwait(async (id, cancel) => await OpenAsync(view, id, cancel), AwaitOperation.Switch)
            .RegisterTo(cancellationToken);
        view.OnClickGachaListButton.Subscribe(_ => OpenList()).RegisterTo(cancellationToken);
        service.OnServerError.Subscribe(error => errorHandler.ThrowError(error)).RegisterTo(cancellationToken);
    }

    public async Task OpenAsync(FurnitureGachaView view, long id, CancellationToken cancel)
    {
        // After a failure the user has already seen an error message.
        if (await loadingCover.ShowWhileAsync(token => service.InitByDirectIdAsync(id, token), cancel) is not { } gacha)
            return;
        view.SetupGacha(gacha);
        view.SetupShowroomChangeView(0, 0);
        view.OpenAndSetupForLiveFurnitureGacha();
    }

    public void OpenAndSetupGachaMenu()
    {
        host.SendEvent(NativeEventUserEventLog.MakeSelectContentShowGachaListButton());
        OpenList();
    }

    /// <summary>
    /// Gives 0 for anything but a pick of a furniture gacha, and Initialize drops it. The id may
    /// come as a number or as text: 42 and "42" both give 42, while a missing one fails to parse.
    /// </summary>
    private static long ChosenId(NativeEventInput input) =>
        input.EventAction == NativeEventInput.Action.Select
        && input.Param.GetValueOrDefault("type") is "furnitureGacha"
        && long.TryParse(Convert.ToString(input.Param.GetValueOrDefault("furnitureGachaId"), CultureInfo.InvariantCulture), out var id)
            ? id
            : 0;

    private void OpenList() =>
        host.SendEvent(
            NativeEventOutput.MakeGachaListViewOpenEvent((int)Api.GachaGetSectionListRequest.Types.GachaSectionListScene.StreamingRoomAvatar)
        );
}
