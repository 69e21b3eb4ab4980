namespace Tesmira.Features;

/// <summary>What the owner of a live sees of gifts beside the stage: who has sent one, and those to wear.</summary>
public sealed class LiveGiftDisplay(
    GiftHighlightPresenter giftHighlightPresenter,
    EquipGiftPresenter equipGiftPresenter,
    LiveService liveService,
    IConfiguration configuration
)
{
    public void Initialize(
        GiftHighlightUiToolKitLayerView highlightLane,
        EquipGiftView equipGift,
        Button debugButton,
        SceneObject debugPanel,
        CancellationToken windowLifetime
    )
    {
        giftHighlightPresenter.Initialize(highlightLane, windowLifetime);
        equipGiftPresenter.Initialize(equipGift, windowLifetime);
        // In games and worlds everybody stands elsewhere.
        liveService
            .CollabUsersChanged.AsUnitObservable()
            .Merge(liveService.PlayingLiveGame.AsUnitObservable())
            .Subscribe(_ => highlightLane.MakeWayForBackLine(liveService.CollabUsers.Count > 1 && liveService.PlayingLiveGameId == 0))
            .RegisterTo(windowLifetime);
        debugButton.Owner.Active = configuration.DebugMode;
        debugButton.Clicked.Subscribe(_ => debugPanel.Active = !debugPanel.Active).RegisterTo(windowLifetime);
    }
}
