namespace Tesmira.Features;

/// <summary>A slider from 0 to 1 whose track shows the colours that it leads to.</summary>
public sealed class GradientSlider : Component
{
    private const int Steps = 360;

    [Authored]
    private readonly TextureImage _gradient;

    private ImageTexture? _texture;

    /// <summary>Only changes by the user. The slider's own observable begins with the current value, which is skipped.</summary>
    public Observable<float> Changed => Slider.Changed.Skip(1);

    public float Value
    {
        get => Slider.Value;
        set => Slider.SetWithoutNotice(value);
    }

    private Slider Slider => Owner.Require<Slider>();

    public void Paint(Func<float, Color> colorAt)
    {
        if (_texture == null)
        {
            _texture = new ImageTexture(Steps, 1);
            _gradient.Texture = _texture;
        }
        var pixels = _texture.Pixels;
        for (var step = 0; step < Steps; step++)
        {
            var color = colorAt((float)step / Steps);
            var at = step * 4;
            pixels[at] = (byte)(color.R * 255);
            pixels[at + 1] = (byte)(color.G * 255);
            pixels[at + 2] = (byte)(color.B * 255);
            pixels[at + 3] = 255;
        }
        _texture.Apply();
    }

    protected override void OnDestroy()
    {
        if (_texture != null)
            _texture.Destroy();
    }
}
