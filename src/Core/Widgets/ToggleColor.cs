namespace Tesmira.Core;

/// <summary>Colours the graphic on the same object by the state of the toggle above it.</summary>
[Needs(typeof(Graphic))]
public sealed class ToggleColor : Component
{
    [Authored]
    private readonly Color _on = Color.White;

    [Authored]
    private readonly Color _off = Color.White;

    protected override void OnStart()
    {
        var toggle = Owner.GetAbove<Toggle>();
        var graphic = Owner.Require<Graphic>();
        if (toggle != null)
            App.Frame.Watch(() => toggle.IsOn).Subscribe(isOn => graphic.Color = isOn ? _on : _off).AddTo(this);
    }
}
