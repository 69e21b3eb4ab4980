namespace Tesmira.Core;

/// <summary>The colours of the scene's directional and ambient light.</summary>
public sealed class LightColorService
{
    private static readonly Color DefaultAmbientLightColor = new(0.395692408f, 0.427316993f, 0.490565985f);
    private readonly ReactiveProperty<Color> _globalLightColor = new(Color.Clear);
    private readonly ReactiveProperty<Color> _ambientLightColor = new(DefaultAmbientLightColor);

    public ReadOnlyReactiveProperty<Color> GlobalLightColor => _globalLightColor;
    public ReadOnlyReactiveProperty<Color> AmbientLightColor => _ambientLightColor;

    /// <summary>Emits the colour even if it is unchanged.</summary>
    public void UpdateGlobalLightColor(Color color) => _globalLightColor.OnNext(color);

    public void UpdateAmbientLightColor(Color color) => _ambientLightColor.Value = color;

    public void ResetAmbientLightColor() => _ambientLightColor.Value = DefaultAmbientLightColor;

    public void ResetLightColor()
    {
        _globalLightColor.Value = Color.White;
        ResetAmbientLightColor();
    }
}

/// <summary>The scene's directional light, which shines along this object's forward axis. A new scene starts with the default colours.</summary>
public sealed class LightColorObserver : Component
{
    [Inject]
    private readonly LightColorService _lightColorService;

    protected override void OnStart()
    {
        App.Graphics.LightDirection = -Owner.Forward;
        _lightColorService.GlobalLightColor.Subscribe(color => App.Graphics.LightColor = color).AddTo(this);
        _lightColorService.AmbientLightColor.Subscribe(color => App.Graphics.AmbientColor = color).AddTo(this);
        _lightColorService.ResetLightColor();
    }
}
