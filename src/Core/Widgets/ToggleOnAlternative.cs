namespace Tesmira.Core;

/// <summary>On a toggle: shows a graphic while it is off.</summary>
public sealed class ToggleOnAlternative : Component
{
    [Authored]
    private readonly Graphic _offGraphic;

    protected override void OnStart() => Owner.Require<Toggle>().Changed.Subscribe(isOn => _offGraphic.Enabled = !isOn).AddTo(this);
}
