namespace Tesmira.Core;

/// <summary>Shows a graphic while the toggle on the same object is off.</summary>
public sealed class ToggleOnAlternative : Component
{
    [Authored]
    private readonly Graphic _offGraphic;

    protected override void OnStart() => Owner.Require<Toggle>().Changed.Subscribe(isOn => _offGraphic.Enabled = !isOn).AddTo(this);
}
