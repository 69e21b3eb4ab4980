namespace Tesmira.Features;

/// <summary>The area for gifts that wait for a wearer. In a world it moves up, because the controls for walking are there.</summary>
public sealed class GiftUiContainerView : Component
{
    [Authored]
    private readonly Vector2 _normalPosition;

    [Authored]
    private readonly Vector2 _worldPosition;

    public void SwitchToNormalLayout() => Owner.Rect.Position = _normalPosition;

    public void SwitchToWorldLayout() => Owner.Rect.Position = _worldPosition;
}
