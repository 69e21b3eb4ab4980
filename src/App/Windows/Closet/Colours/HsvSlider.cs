namespace Tesmira.Features;

/// <summary>
/// Mixes the three colours of hair, eyes or eyebrows, one at a time. The hue slider spans 60° around the colour; the circles jump to other hues.
/// A long press on the first colour copies all three, one on the second pastes them.
/// </summary>
public sealed class HsvSlider : Component
{
    private const float HueSpan = 60;
    private const float HueBarSaturation = 0.8f;
    private const float HueBarValue = 0.9f;

    /// <summary>Black, white and grey look the same in every hue.</summary>
    private const float MinVisibleTone = 0.15f;

    private readonly List<ColorSelectionCircleView> _hueCircles = [];

    /// <summary>The hue at the start of the hue slider, for each colour, so that it stays the same when the user switches between colours.</summary>
    private readonly float?[] _hueMinimums = new float?[3];

    [Authored]
    private readonly List<ColorSelectionCircleView> _toggles = [];

    [Authored]
    private readonly SceneObject _hueSelectionView;

    [Authored]
    private readonly GradientSlider _hSlider;

    [Authored]
    private readonly GradientSlider _sSlider;

    [Authored]
    private readonly GradientSlider _vSlider;

    [Authored]
    private readonly Button _closeButton;

    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly ClosetStatus _closetStatus;

    [Inject]
    private readonly IDeviceUtil _deviceUtil;

    private PartsSetCategory _category;
    private SelectColor _color;
    private int _active;

    public Observable<Unit> OnCloseButtonClick => _closeButton.ClickedOrBackKey();

    private float HueMinimum => _hueMinimums[_active] ?? 0;
    private float Hue => HueMinimum + _hSlider.Value * HueSpan;

    /// <summary>Of the circles: that of the colour, so that each shows what a click on it gives. If no hue is seen in that, a bright one.</summary>
    private (float Saturation, float Value) CircleTone =>
        Math.Min(_sSlider.Value, _vSlider.Value) >= MinVisibleTone ? (_sSlider.Value, _vSlider.Value) : (HueBarSaturation, HueBarValue);

    private string[] HexColors => [_color.HexColor1, _color.HexColor2, _color.HexColor3];

    public void Init(PartsSetCategory category, ObjectTemplate circleTemplate)
    {
        _category = category;
        // A palette begins with near black and ends with near white, which have no hue to jump to.
        foreach (var color in ColorUtil.FetchColors(category).Skip(1).SkipLast(1))
        {
            var circle = circleTemplate.Create(_hueSelectionView).Require<ColorSelectionCircleView>();
            _hueCircles.Add(circle);
            circle.Owner.Name = $"color{_hueCircles.Count}";
            circle.Setup(color);
            circle.OnClick.Subscribe(_ => JumpToHue(circle)).AddTo(this);
        }
        foreach (var (index, toggle) in _toggles.Index())
            toggle.OnClick.Subscribe(_ => Edit(index)).AddTo(this);
        // The third colour is the highlight on hair and eyes; eyebrows have none.
        _toggles[2].Owner.Active = category != PartsSetCategory.Eyebrows;
        _toggles[0].Owner.OnLongTapAsObservable().Subscribe(_ => Copy()).AddTo(this);
        _toggles[1].Owner.OnLongTapAsObservable().Subscribe(_ => Paste()).AddTo(this);
        Observable.Merge(_hSlider.Changed, _sSlider.Changed, _vSlider.Changed).Subscribe(_ => Mix()).AddTo(this);
    }

    /// <summary>Shows a colour that was chosen elsewhere. The slider's own changes arrive here too, and are ignored.</summary>
    public void UpdateSelectedTexture(SelectedTexture texture)
    {
        if (texture.Texture == _color)
            return;
        _color = texture.Texture;
        Array.Clear(_hueMinimums);
        Edit(0);
    }

    private void Edit(int index)
    {
        _active = index;
        var (h, s, v) = HsvUtil.ConvertRgbToHsv(Color.TryParse(HexColors[index], out var color) ? color : Color.Black);
        var minimum = _hueMinimums[index] ?? (float)h - HueSpan / 2;
        _hueMinimums[index] = minimum;
        var middle = minimum + HueSpan / 2;
        _hSlider.Value = 0.5f + (float)Math.IEEERemainder(h - middle, 360) / HueSpan;
        _sSlider.Value = (float)s;
        _vSlider.Value = (float)v;
        _hueCircles.ForEach(static circle => circle.Selected = false);
        Paint();
    }

    /// <summary>Centres the hue slider on the circle's hue. The slider's handle stays where it is.</summary>
    private void JumpToHue(ColorSelectionCircleView chosen)
    {
        Color.TryParse(chosen.Texture.BarColor, out var color);
        _hueMinimums[_active] = (float)HsvUtil.ConvertRgbToHsv(color).H - HueSpan / 2;
        (_sSlider.Value, _vSlider.Value) = CircleTone;
        _hueCircles.ForEach(circle => circle.Selected = circle == chosen);
        Mix();
    }

    private void Mix() => Apply(_color.CopyWithOneColorChange(ColorUtil.GetRgbString(Hue, _sSlider.Value, _vSlider.Value), _active));

    private void Apply(SelectColor color)
    {
        _color = color;
        Paint();
        _closetService.SelectTexture(color, _category, -1, isForceOverwrite: true);
        if (_category == PartsSetCategory.Hair)
            _closetService.SelectTexture(color, PartsSetCategory.Eyebrows, -1, isForceOverwrite: true);
        _closetStatus.IsPartsSetDirty.Value = true;
    }

    private void Paint()
    {
        _hSlider.Paint(part => HsvUtil.ConvertHsvToRgb(HueMinimum + part * HueSpan, HueBarSaturation, HueBarValue, 1));
        _sSlider.Paint(part => HsvUtil.ConvertHsvToRgb(Hue, part, _vSlider.Value, 1));
        _vSlider.Paint(part => HsvUtil.ConvertHsvToRgb(Hue, _sSlider.Value, part, 1));
        var (saturation, value) = CircleTone;
        _hueCircles.ForEach(circle => circle.UpdateColor((_hSlider.Value - 0.5f) * HueSpan, saturation, value));
        foreach (var (index, hex) in HexColors.Index())
        {
            _toggles[index].Setup(SelectColor.OriginalSelection(hex, ""));
            _toggles[index].Selected = index == _active;
        }
    }

    private void Copy()
    {
        App.Input.Clipboard = _color.GetCombinedHexColors();
        _deviceUtil.ShowToast(Localizer.GetString(Label.CommonCopied), ToastStyle.blue);
    }

    private void Paste()
    {
        if (!SelectColor.IsValidCombinedHexColors(App.Input.Clipboard))
            return;
        var pasted = _color.CopyWithCombinedHexColors(App.Input.Clipboard);
        if (pasted != _color)
        {
            Apply(pasted);
            Array.Clear(_hueMinimums);
            Edit(_active);
        }
        _deviceUtil.ShowToast(Localizer.GetString(Label.CommonPasted), ToastStyle.blue);
    }
}
