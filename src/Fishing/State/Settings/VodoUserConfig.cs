/*
 * Holds the volumes, low-load mode and vibration mode in memory and copies them to and from
 * App.Preferences. The constructor loads them, so a new instance starts with the stored values or
 * the defaults. Setting a property changes only memory: SaveConfig must be called to keep it, and
 * LoadUserConfig overwrites whatever was not saved.
 */
namespace Tesmira.Fishing;

public enum LowLoadMode
{
    LowLoadOn,
    LowLoadOff,
}

public enum VibrationMode
{
    VibrationOn,
    VibrationOff,
}

/// <summary>The player's settings, kept on the device. Volumes go from 0 to 10.</summary>
public sealed class VodoUserConfig
{
    private const int DefaultSoundVolume = 5;
    private const string BGMVolumeKey = "vodo_bgm_volume";
    private const string SeVolumeKey = "vodo_se_volume";
    private const string LowLoadModeKey = "vodo_low_load_mode";
    private const string VibrationModeKey = "vodo_vibration_mode";

    public VodoUserConfig() => LoadUserConfig();

    public int BGMVolume { get; set; }
    public int SeVolume { get; set; }
    public LowLoadMode LowLoadMode { get; set; }
    public VibrationMode VibrationMode { get; set; }
    public bool AllowsBlur => LowLoadMode != LowLoadMode.LowLoadOn;
    /// <summary>
    /// A volume of 5 gives 0.5; dividing by 10f rather than 10 keeps the fraction.
    /// </summary>
    public float BGMVolumeSettings => BGMVolume / 10f;
    public float SEVolumeSettings => SeVolume / 10f;

    public void LoadUserConfig()
    {
        BGMVolume = App.Preferences.Get(BGMVolumeKey, DefaultSoundVolume);
        SeVolume = App.Preferences.Get(SeVolumeKey, DefaultSoundVolume);
        // Modes are stored as enum numbers, so reordering the members would change the meaning of
        // settings already saved.
        LowLoadMode = (LowLoadMode)App.Preferences.Get(LowLoadModeKey, (int)LowLoadMode.LowLoadOff);
        VibrationMode = (VibrationMode)App.Preferences.Get(VibrationModeKey, (int)VibrationMode.VibrationOn);
    }

    public void SaveConfig()
    {
        App.Preferences.Set(BGMVolumeKey, BGMVolume);
        App.Preferences.Set(SeVolumeKey, SeVolume);
        App.Preferences.Set(LowLoadModeKey, (int)LowLoadMode);
        App.Preferences.Set(VibrationModeKey, (int)VibrationMode);
        App.Preferences.Save();
    }
}
