/*
 * Subscribes once, at creation, to the slider's changes and writes the same scaled, formatted
 * value to all the texts, beginning with the current one; without a slider it leaves them as they
 * are.
 */
using System.Globalization;

namespace Tesmira.Worlds;

/// <summary>Shows a slider's value as text.</summary>
public sealed class SliderTextHelper : Component
{
    /// <summary>Without it, the slider on the same object.</summary>
    [Authored]
    private readonly Slider? _slider;

    [Authored]
    private readonly List<TextGraphic> _texts = [];

    [Authored]
    private readonly float _scale = 100;

    /// <summary>
    /// Used with the invariant culture, so the decimal sign is a point in any language. By default,
    /// 0.256 is scaled to 25.6 and shown as "25.6".
    /// </summary>
    [Authored]
    private readonly string _format = "0.0";

    [Authored]
    private readonly string _prefix = "";

    [Authored]
    private readonly string _suffix = "";

    protected override void OnCreate()
    {
        if ((_slider != null ? _slider : Owner.Get<Slider>()) is { } slider)
            slider
                .Changed.Prepend(slider.Value)
                .Subscribe(value =>
                    _texts.ForEach(text => text.Text = _prefix + (_scale * value).ToString(_format, CultureInfo.InvariantCulture) + _suffix)
                )
                .AddTo(this);
    }
}
