namespace Tesmira.Features;

/// <summary>Lets the light of the stage run through party colours, once around in a second.</summary>
public sealed class PartyParroter : Component
{
    private static readonly Gradient Colors = new([
        .. "#FF6B6B #FF6BB5 #FF81FF #FF81FF #D081FF #81ACFF #81FFFF #81FF81 #FFD081 #FF8181 #FF6B6B"
            .Split(' ')
            .Select((text, step) => (step / 10f, Color.TryParse(text, out var color) ? color : Color.White)),
    ]);

    private Color _usual;
    private float _seconds;

    public static void ResetMainDirectionalLight(Color color) => App.Graphics.LightColor = color;

    protected override void OnEnable() => _usual = App.Graphics.LightColor;

    protected override void OnUpdate()
    {
        _seconds = (_seconds + App.Time.Delta) % 1;
        App.Graphics.LightColor = Colors.At(_seconds);
    }

    protected override void OnDisable() => App.Graphics.LightColor = _usual;
}
