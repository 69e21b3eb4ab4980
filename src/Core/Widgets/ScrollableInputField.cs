namespace Tesmira.Core;

/// <summary>Starts typing when the area around a field is tapped, where the field itself may be scrolled away or small.</summary>
public sealed class ScrollableInputField : Component
{
    [Authored]
    private readonly InputField _targetInputField;

    [Authored]
    private readonly Button _touchArea;

    protected override void OnCreate() => _touchArea.Clicked.Subscribe(_ => App.Ui.Focus = _targetInputField.Owner).AddTo(this);
}
