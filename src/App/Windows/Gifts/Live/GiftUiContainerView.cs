namespace Tesmira.Features;

/// <summary>Where gifts wait for a wearer. In a world or a room it moves down, below the buttons there.</summary>
public sealed class GiftUiContainerView : Component
{
    [Authored]
    private readonly Vector2 _normalPosition;

    [Authored]
    private readonly Vector2 _worldPosition;

    public void SwitchToNormalLayout() => Owner.Rect.Position = _normalPosition;

    public void SwitchToWorldLayout() => Owner.Rect.Position = _worldPosition;
}
