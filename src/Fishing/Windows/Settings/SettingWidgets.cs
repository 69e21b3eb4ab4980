/*
 * Provides two settings widgets that report changes as observables. The toggle keeps one mode
 * button active; a tap slides it to the next one's place, and only when the slide ends does
 * SetCurrentMode switch the buttons and publish the new mode. The slider repeats its value as
 * text, both when it changes and when code sets it.
 */
namespace Tesmira.Fishing;

/// <summary>A button that cycles through its modes: the current mode's button slides to the position of the next one's.</summary>
public sealed class SettingButtonToggle : Component
{
    [Authored]
    private readonly GameButton _modeChangeButton;

    [Authored]
    private readonly List<SceneObject> _modeButtons = [];

    [Authored]
    private readonly float _modeChangeDuration = 0.3f;

    [Authored]
    private readonly float _buttonDelayTime;

    private readonly Subject<int> _modeReached = new();
    private int _currentMode;
    private Tween? _slide;

    public Observable<int> OnChangeModeValue => _modeReached;

    public void SetCurrentMode(int index)
    {
        _slide?.Complete();
        for (var i = 0; i < _modeButtons.Count; i++)
            _modeButtons[i].Active = i == index;
        // Setting the mode that is already current refreshes the buttons but publishes nothing; at
        // the start that is mode 0.
        if (_currentMode == index)
            return;
        _currentMode = index;
        _modeReached.OnNext(index);
    }

    /// <summary>
    /// The throttle covers the slide as well, because a tap during it would record a halfway
    /// position as home.
    /// </summary>
    protected override void OnCreate() =>
        _modeChangeButton.Taps(throttle: _buttonDelayTime + _modeChangeDuration).Subscribe(_ => Advance()).AddTo(this);

    private void Advance()
    {
        var current = _modeButtons[_currentMode];
        var next = (_currentMode + 1) % _modeButtons.Count;
        var home = current.LocalPosition;
        _slide = current
            .MoveTo(_modeButtons[next].LocalPosition, _modeChangeDuration)
            .Then(() =>
            {
                current.LocalPosition = home;
                // Cleared first, or SetCurrentMode would call Complete on the slide that is just
                // finishing.
                _slide = null;
                SetCurrentMode(next);
            });
    }
}

/// <summary>A slider that shows its value.</summary>
public sealed class SettingSlider : Component
{
    [Authored]
    private readonly Slider _slider;

    [Authored]
    private readonly TextGraphic _value;

    public Observable<float> OnChangeValue => _slider.Changed;

    public void SetCurrentValueFromInt(int value)
    {
        _slider.Value = value;
        Show(value);
    }

    protected override void OnCreate() => _slider.Changed.Subscribe(Show).AddTo(this);

    private void Show(float value) => _value.Text = FormattableString.Invariant($"{value}");
}
