namespace Tesmira.Features;

/// <summary>Where gifts wait for a wearer. Who walks has controls there, and it moves up.</summary>
public sealed class GiftUiContainerView : Component
{
    [Authored]
    private readonly Vector2 _normalPosition;

    [Authored]
    private readonly Vector2 _worldPosition;

    public void SwitchToNormalLayout() => Owner.Rect.Position = _normalPosition;

    public void SwitchToWorldLayout() => Owner.Rect.Position = _worldPosition;
}
