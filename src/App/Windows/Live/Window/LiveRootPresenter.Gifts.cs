/*
 * Hands the gift highlight lane and the equip view to their presenters, and sets up a debug button
 * that shows in debug mode and toggles the debug panel with each click.
 */
namespace Tesmira.Features;

// What the owner sees of gifts beside the stage.
public sealed partial class LiveRootPresenter
{
    [Authored]
    private readonly GiftHighlightUiToolKitLayerView _giftHighlightLane;

    [Authored]
    private readonly EquipGiftView _equipGift;

    [Authored]
    private readonly Button _giftDebugButton;

    [Authored]
    private readonly SceneObject _giftDebugPanel;

    [Inject]
    private readonly GiftHighlightPresenter _giftHighlightPresenter;

    [Inject]
    private readonly EquipGiftPresenter _equipGiftPresenter;

    [Inject]
    private readonly IConfiguration _giftConfiguration;

    private void InitializeGifts()
    {
        _giftHighlightPresenter.Initialize(_giftHighlightLane, Lifetime);
        _equipGiftPresenter.Initialize(_equipGift, Lifetime);
        // Debug mode is read once, here, so changing the configuration later neither shows nor
        // hides the button.
        _giftDebugButton.Owner.Active = _giftConfiguration.DebugMode;
        _giftDebugButton.Clicked.Subscribe(_ => _giftDebugPanel.Active = !_giftDebugPanel.Active).AddTo(this);
    }
}
