namespace Tesmira.Features;

/// <summary>What the live's owner sees of gifts besides those on stage: who has sent one, and the gifts that can be worn.</summary>
public sealed class LiveGiftDisplay(
    GiftHighlightPresenter giftHighlightPresenter,
    EquipGiftPresenter equipGiftPresenter,
    LiveService liveService,
    IConfiguration configuration
)
{
    /// <summary>Whether faces fill the upper part of the stage. In worlds they don't.</summary>
    private bool IsUpperPartTaken =>
        liveService.PlayingLiveGameId == 0 ? liveService.CollabUsers.Count > 1 : liveService.PlayingLiveGameUiType == LiveGameUiType.UiType1;

    public void Initialize(
        GiftHighlightUiToolKitLayerView highlightLane,
        EquipGiftView equipGift,
        Button debugButton,
        SceneObject debugPanel,
        CancellationToken windowLifetime
    )
    {
        giftHighlightPresenter.Initialize(highlightLane, giftHighlightPresenter.FromChat, windowLifetime);
        equipGiftPresenter.Initialize(equipGift, windowLifetime);
        Observable
            .Merge(liveService.CollabUsersChanged.AsUnitObservable(), liveService.PlayingLiveGame.AsUnitObservable())
            .Subscribe(_ => highlightLane.KeepBelowFaces(IsUpperPartTaken))
            .RegisterTo(windowLifetime);
        debugButton.Owner.Active = configuration.DebugMode;
        debugButton.Clicked.Subscribe(_ => debugPanel.Active = !debugPanel.Active).RegisterTo(windowLifetime);
    }
}
