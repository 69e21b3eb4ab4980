namespace Tesmira.Features;

/// <summary>What the owner of a live sees of gifts beside the stage: who has sent one, and those to wear.</summary>
public sealed class LiveGiftDisplay(
    GiftHighlightPresenter giftHighlightPresenter,
    EquipGiftPresenter equipGiftPresenter,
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
        debugButton.Owner.Active = configuration.DebugMode;
        debugButton.Clicked.Subscribe(_ => debugPanel.Active = !debugPanel.Active).RegisterTo(windowLifetime);
    }
}
