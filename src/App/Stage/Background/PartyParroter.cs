namespace Tesmira.Features;

/// <summary>Cycles the stage's light through all party colours once a second. Whoever removes this component has to reset the light.</summary>
public sealed class PartyParroter : Component
{
    private const float SecondsPerColor = 0.1f;

    private static readonly Color[] Colors =
    [
        .. "#FF6B6B #FF6BB5 #FF81FF #FF81FF #D081FF #81ACFF #81FFFF #81FF81 #FFD081 #FF8181"
            .Split(' ')
            .Select(text => Color.TryParse(text, out var color) ? color : Color.White),
    ];

    private float _seconds;
    private int _step;

    public static void ResetMainDirectionalLight(Color color) => App.Graphics.LightColor = color;

    /// <summary>White light until the result is disposed, for images that show an avatar alone and may be kept for long.</summary>
    public static IDisposable Pause()
    {
        var light = App.Graphics.LightColor;
        App.Graphics.LightColor = Color.White;
        return Disposable.Create(() => App.Graphics.LightColor = light);
    }

    protected override void OnUpdate()
    {
        _seconds += App.Time.Delta;
        if (_seconds >= SecondsPerColor)
        {
            _seconds = 0;
            _step = (_step + 1) % Colors.Length;
        }
        App.Graphics.LightColor = Colors[_step];
    }
}
