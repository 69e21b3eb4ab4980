namespace Tesmira.Features;

/// <summary>The root of the owner's overlay. Hidden, it keeps working, so that the chat is up to date when it comes back.</summary>
public sealed class LiveUiToolKitLayerView : Component
{
    [Authored]
    private readonly CanvasGroup _controls;

    public void SetEnabled(bool isEnabled) => Show(_controls, isEnabled);

    public void SetTemporaryHidden(bool isHidden) => Show(Owner.Require<CanvasGroup>(), !isHidden);

    private static void Show(CanvasGroup group, bool isShown)
    {
        group.TakesTouches = isShown;
        group.Alpha = isShown ? 1 : 0;
    }
}
