namespace Tesmira.Features;

/// <summary>The root of the owner's overlay. Hidden, it keeps working, so that the chat is up to date when it comes back.</summary>
public sealed class LiveUiToolKitLayerView : Component
{
    private bool _isEnabled;
    private bool _isTemporaryHidden;

    public void SetEnabled(bool isEnabled) => Show(isEnabled, _isTemporaryHidden);

    public void SetTemporaryHidden(bool isHidden) => Show(_isEnabled, isHidden);

    private void Show(bool isEnabled, bool isTemporaryHidden)
    {
        _isEnabled = isEnabled;
        _isTemporaryHidden = isTemporaryHidden;
        var group = Owner.Require<CanvasGroup>();
        group.TakesTouches = isEnabled && !isTemporaryHidden;
        group.Alpha = group.TakesTouches ? 1 : 0;
    }
}
