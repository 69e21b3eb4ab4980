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

    /// <summary>The icon of each choice, for categories that have more than on and off.</summary>
    [Authored]
    private readonly List<Sprite> _choices = [];

    [Authored]
    public LiveSettingsCategory Category { get; private set; }

    public Observable<Unit> OnClick => Owner.Require<Button>().Clicked;

    public void Show(string label, bool isOn, int iconIndex)
    {
        _icon.Sprite = _choices.ElementAtOrDefault(iconIndex) ?? _icon.Sprite;
        _label.Text = label;
        _lit.Active = isOn;
        _icon.Color = isOn ? Color.White : _label.Color;
    }
}
