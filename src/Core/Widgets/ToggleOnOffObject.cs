/*
 * A change made through the two setters reaches the objects at once, while the watch started in
 * OnStart catches changes made on the toggle itself.
 */
namespace Tesmira.Core;

/// <summary>On a toggle: shows one object while it is on, and another while it is off.</summary>
public sealed class ToggleOnOffObject : Component
{
    [Authored]
    private readonly SceneObject? _onObject;

    [Authored]
    private readonly SceneObject? _offObject;

    public Toggle Toggle => Owner.Require<Toggle>();

    public void SetIsOn(bool isOn)
    {
        Toggle.IsOn = isOn;
        // The toggle's own state is shown rather than the argument, so the objects agree with what
        // the toggle holds.
        Show(Toggle.IsOn);
    }

    public void SetIsOnWithoutNotify(bool isOn)
    {
        Toggle.SetWithoutNotice(isOn);
        Show(Toggle.IsOn);
    }

    protected override void OnStart()
    {
        var toggle = Toggle;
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
