/*
 * Reads three world settings from the preferences when constructed, and writes each later change
 * back under the same key.
 */
namespace Tesmira.Features;

/// <summary>The user's settings for worlds. Every change is stored at once.</summary>
public sealed class WorldSettings
{
    public WorldSettings(Preference preference)
    {
        IsPlayBgm = StoredProperty(PreferenceKey.WorldSettingPlayBgmToggle, true, preference.GetBool, preference.SetBool);
        IsShowName = StoredProperty(PreferenceKey.WorldSettingShowNameToggle, false, preference.GetBool, preference.SetBool);
        MediaVolume = StoredProperty(PreferenceKey.WorldSettingMediaVolume, 1f, preference.GetFloat, preference.SetFloat);
    }

    public ReactiveProperty<bool> IsPlayBgm { get; }
    public ReactiveProperty<bool> IsShowName { get; }

    /// <summary>From 0 to 1.</summary>
    public ReactiveProperty<float> MediaVolume { get; }

    private static ReactiveProperty<T> StoredProperty<T>(string key, T fallback, Func<string, T, T> read, Action<string, T> write)
    {
        var property = new ReactiveProperty<T>(read(key, fallback));
        // A ReactiveProperty emits its current value on subscription. Skip(1) drops that one,
        // since otherwise a mere fallback, such as 1 for the volume, would be stored as if the
        // user had chosen it.
        property.Skip(1).Subscribe(value => write(key, value));
        return property;
    }
}
