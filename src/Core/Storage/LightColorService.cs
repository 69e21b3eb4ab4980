namespace Tesmira.Core;

/// <summary>The colours of the light in which everything stands.</summary>
public sealed class LightColorService
{
    private static readonly Color DefaultAmbientLightColor = new(0.395692408f, 0.427316993f, 0.490565985f);
    private readonly ReactiveProperty<Color> _globalLightColor = new(Color.Clear);
    private readonly ReactiveProperty<Color> _ambientLightColor = new(DefaultAmbientLightColor);

    public ReadOnlyReactiveProperty<Color> GlobalLightColor => _globalLightColor;
    public ReadOnlyReactiveProperty<Color> AmbientLightColor => _ambientLightColor;

    /// <summary>Tells subscribers even when the colour is the same.</summary>
    public void UpdateGlobalLightColor(Color color) => _globalLightColor.OnNext(color);

    public void UpdateAmbientLightColor(Color color) => _ambientLightColor.Value = color;

    public void ResetAmbientLightColor() => _ambientLightColor.Value = DefaultAmbientLightColor;

    public void ResetLightColor()
    {
        _globalLightColor.Value = Color.White;
        ResetAmbientLightColor();
    }
}

/// <summary>The scene's light: it shines along its object, in these colours. A new scene begins with the usual ones.</summary>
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
