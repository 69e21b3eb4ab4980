namespace Tesmira.Features;

/// <summary>Opens one menu of the preparation, and is lit while that is switched on.</summary>
public sealed class LivePrepareCategoryListButton : Component
{
    [Authored]
    private readonly SceneObject _lit;

    [Authored]
    private readonly Image _icon;

    [Authored]
    private readonly TextGraphic _label;

    [Authored]
    public LiveSettingsCategory Category { get; private set; }

    public Observable<Unit> OnClick => Owner.Require<Button>().Clicked;

    public void Show(string label, bool isOn)
    {
        _label.Text = label;
        _lit.Active = isOn;
        _icon.Color = isOn ? Color.White : _label.Color;
    }
}
