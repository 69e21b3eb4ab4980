namespace Tesmira.Core;

/// <summary>Shows one object while the toggle beside it is on, and another while it is off.</summary>
public sealed class ToggleOnOffObject : Component
{
    [Authored]
    private readonly SceneObject? _onObject;

    [Authored]
    private readonly SceneObject? _offObject;

    protected override void OnStart()
    {
        var toggle = Owner.Require<Toggle>();
        App.Frame.Watch(() => toggle.IsOn).Subscribe(Show).AddTo(this);
    }

    private void Show(bool isOn)
    {
        if (_onObject != null)
            _onObject.Active = isOn;
        if (_offObject != null)
            _offObject.Active = !isOn;
    }
}
