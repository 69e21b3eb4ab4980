namespace Tesmira.Features;

/// <summary>Offers the way back while a tap has hidden the interface: many hide it by accident, with a click that misses a button.</summary>
public sealed class HiddenInterface : Component
{
    [Authored]
    private readonly Button _showInterfaceButton;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly InterfaceVisibility _interfaceVisibility;

    protected override void OnStart()
    {
        _showInterfaceButton.Clicked.Subscribe(_ => _avatarGesture.ShouldUiHidden.Value = false).AddTo(this);
        _avatarGesture
            .HiddenByTap.Select(_ => _interfaceVisibility.IsHidden)
            .Merge(_avatarGesture.ShouldUiHidden.Where(static isHidden => !isHidden))
            .Subscribe(isHidden => _showInterfaceButton.Owner.Active = isHidden)
            .AddTo(this);
    }
}
