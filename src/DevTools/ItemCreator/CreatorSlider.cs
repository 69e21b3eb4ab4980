using System.Globalization;

namespace Tesmira.DevTools;

/// <summary>A whole number with a slider and a field. A width also has the link to its height.</summary>
internal sealed class CreatorSlider
{
    /// <summary>A value is reported when it hasn't changed for this long.</summary>
    public static readonly TimeSpan DebounceTime = TimeSpan.FromSeconds(0.1);

    private readonly Slider _slider;
    private readonly InputField _field;
    private readonly CreatorLock? _link;

    public CreatorSlider(SceneObject row, string type, int value)
    {
        _slider = row.AddPiece("Slider", type).Require<Slider>();
        var (min, max) =
            type.Contains("Rotate") ? (-180, 180)
            : type.Contains("Tiling") ? (1, 10)
            : (-100, 100);
        _slider.Min = min;
        _slider.Max = max;
        _slider.WholeNumbers = true;
        _slider.Value = value;
        _field = row.AddField(type + "Value");
        _field.SetWidth(52);
        _field.Text = TextOf(value);
        _slider.Changed.Subscribe(now => _field.SetWithoutNotice(TextOf(now))).AddTo(row);
        _field
            .Changed.Subscribe(text => _slider.Value = int.TryParse(text, CultureInfo.InvariantCulture, out var number) ? number : _slider.Value)
            .AddTo(row);
        if (!type.Contains("Width"))
            return;
        _link = new CreatorLock(row, "Link", type + "Link", isOn: true);
        _link.Clicked.Subscribe(_ => _link.IsOn = !_link.IsOn).AddTo(row);
    }

    public bool IsLinked => _link is { IsOn: true };
    public Observable<int> Debounced => _slider.Changed.Skip(1).Debounce(DebounceTime).Select(static value => (int)value);

    /// <summary>Shows a value without reporting a change: linked sliders would send it back, and overwrite what was typed meanwhile.</summary>
    public void Show(int value)
    {
        _slider.SetWithoutNotice(value);
        _field.SetWithoutNotice(TextOf(value));
    }

    private static string TextOf(float value) => ((int)value).ToString(CultureInfo.InvariantCulture);
}

/// <summary>A small button with an icon for each of its two states.</summary>
internal sealed class CreatorLock
{
    private readonly SceneObject _button;

    /// <param name="piece">A template with the icons "On" and "Off".</param>
    public CreatorLock(SceneObject row, string piece, string name, bool isOn)
    {
        _button = row.AddPiece(piece, name);
        IsOn = isOn;
    }

    public Observable<Unit> Clicked => _button.Require<Button>().Clicked;

    public bool IsOn
    {
        get => _button.Find("On")!.Active;
        set
        {
            _button.Find("On")!.Active = value;
            _button.Find("Off")!.Active = !value;
        }
    }
}
