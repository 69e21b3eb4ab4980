namespace Tesmira.Core;

/// <summary>The colours of the directional and ambient light: the scene's, or white light for a show that covers the scene.</summary>
public sealed class LightColorService
{
    private static readonly Color DefaultAmbientLightColor = new(0.395692408f, 0.427316993f, 0.490565985f);
    private readonly ReactiveProperty<Color> _globalLightColor = new(Color.Clear);
    private readonly ReactiveProperty<Color> _ambientLightColor = new(DefaultAmbientLightColor);
    private readonly BooleanCounter _shows = new();
    private Color _sceneLight = Color.Clear;
    private Color _sceneAmbient = DefaultAmbientLightColor;

    public ReadOnlyReactiveProperty<Color> GlobalLightColor => _globalLightColor;
    public ReadOnlyReactiveProperty<Color> AmbientLightColor => _ambientLightColor;

    /// <summary>Emits the colour even if it is unchanged.</summary>
    public void UpdateGlobalLightColor(Color color)
    {
        _sceneLight = color;
        Apply();
    }

    public void UpdateAmbientLightColor(Color color)
    {
        _sceneAmbient = color;
        Apply();
    }

    public void ResetAmbientLightColor() => UpdateAmbientLightColor(DefaultAmbientLightColor);

    public void ResetLightColor()
    {
        UpdateGlobalLightColor(Color.White);
        ResetAmbientLightColor();
    }

    /// <summary>White light until the result is disposed. Then the scene has its own again, also if that has changed meanwhile.</summary>
    public IDisposable HoldWhiteLight()
    {
        var show = _shows.Increment();
        Apply();
        return Disposable.Create(() =>
        {
            show.Dispose();
            Apply();
        });
    }

    private void Apply()
    {
        var isShow = _shows.Value.CurrentValue;
        _globalLightColor.OnNext(isShow ? Color.White : _sceneLight);
        _ambientLightColor.Value = isShow ? DefaultAmbientLightColor : _sceneAmbient;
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
