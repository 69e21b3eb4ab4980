namespace Tesmira.Features;

/// <summary>One colour to choose.</summary>
public sealed class ColorSelectionCircleView : Component
{
    [Authored]
    private readonly Image _circle;

    [Authored]
    private readonly SceneObject _ring;

    [Authored]
    private readonly SceneObject _check;

    private double _baseHue;

    public SelectColor Texture { get; private set; }
    public Color Shown => _circle.Color;
    public bool Selected
    {
        get => _ring.Active;
        set => _ring.Active = value;
    }
    public Observable<SelectColor> OnClick => Owner.Require<Button>().Clicked.Select(_ => Texture);

    /// <param name="isChecked">Marks a colour that the user already owns.</param>
    public void Setup(SelectColor texture, bool isChecked = false)
    {
        Texture = texture;
        _check.Active = isChecked;
        if (Color.TryParse(texture.BarColor, out var color))
        {
            _circle.Color = color;
            _baseHue = HsvUtil.ConvertRgbToHsv(color).H;
        }
    }

    /// <summary>Shows the colour that hair or eyes really get, in place of the palette's.</summary>
    public void Paint(string color)
    {
        if (Color.TryParse(color, out var result))
            _circle.Color = result;
    }

    public void UpdateColor(double hOffset, double s, double v) => _circle.Color = HsvUtil.ConvertHsvToRgb(_baseHue + hOffset, s, v, 1);
}
