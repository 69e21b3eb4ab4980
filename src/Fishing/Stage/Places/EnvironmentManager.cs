namespace Tesmira.Fishing;

/// <summary>The wind of its scene, for the shaders of whatever sways. Without one a steady breeze blows.</summary>
public sealed class EnvironmentManager : Component
{
    private const float BreezePower = 3;

    [Authored]
    private readonly float _baseWindPower = BreezePower;

    [Authored]
    private readonly float _baseWindSpeed = 1;

    [Authored]
    private readonly float _burstsPower = 0.5f;

    [Authored]
    private readonly float _burstsSpeed = 5;

    /// <summary>Metres from one gust to the next.</summary>
    [Authored]
    private readonly float _burstsScale = 10;

    [Authored]
    private readonly float _microPower = 0.1f;

    [Authored]
    private readonly float _microSpeed = 1;

    [Authored]
    private readonly float _microFrequency = 3;

    /// <summary>Metres beyond which nobody would see it sway.</summary>
    [Authored]
    private readonly float _renderDistance = 30;

    /// <summary>Colours everything that sways, as a help for tuning the wind.</summary>
    [Authored]
    private readonly bool _showWind;

    protected override void OnEnable()
    {
        var globals = App.Graphics.Globals;
        globals.Set("WindPower", _baseWindPower);
        globals.Set("WindSpeed", _baseWindSpeed);
        globals.Set("WindBurstsPower", _burstsPower);
        globals.Set("WindBurstsSpeed", _burstsSpeed);
        globals.Set("WindBurstsScale", _burstsScale);
        globals.Set("MicroPower", _microPower);
        globals.Set("MicroSpeed", _microSpeed);
        globals.Set("MicroFrequency", _microFrequency);
        globals.Set("GrassRenderDist", _renderDistance);
        globals.SetKeyword("_WINDDEBUGVIEW_ON", _showWind);
    }

    /// <summary>Returns to the steady breeze when the scene is removed.</summary>
    protected override void OnDisable()
    {
        var globals = App.Graphics.Globals;
        globals.Set("WindPower", BreezePower);
        globals.Set("WindSpeed", 1);
        globals.Set("WindBurstsPower", 0);
        globals.Set("MicroPower", 0);
        globals.Set("GrassRenderDist", float.MaxValue);
        globals.SetKeyword("_WINDDEBUGVIEW_ON", false);
    }
}
