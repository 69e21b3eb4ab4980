/*
 * Passes typed reads and writes on to App.Preferences, which is looked up at each call, so
 * instances hold no state and all see the same values.
 */
namespace Tesmira.Core;

/// <summary>The app's own settings; a bool is stored as a number, true when above 0.</summary>
public sealed class Preference
{
    private static Preferences Store => App.Preferences;

    public bool HasKey(string key) => Store.Has(key);

    /// <summary>
    /// The fallback takes the same route as a stored number: true becomes 1, which is above 0. A
    /// stored negative number reads as false.
    /// </summary>
    public bool GetBool(string key, bool fallback = false) => Store.Get(key, fallback ? 1 : 0) > 0;

    public void SetBool(string key, bool value) => Store.Set(key, value ? 1 : 0);

    public int GetInt(string key, int fallback = 0) => Store.Get(key, fallback);

    public void SetInt(string key, int value) => Store.Set(key, value);

    public float GetFloat(string key, float fallback = 0) => Store.Get(key, fallback);

    public void SetFloat(string key, float value) => Store.Set(key, value);

    public string GetString(string key, string fallback = "") => Store.Get(key, fallback);

    public void SetString(string key, string value) => Store.Set(key, value);

    public IReadOnlyList<string> FindKeys(string prefix) => Store.FindKeys(prefix);

    public void DeleteKey(string key) => Store.Remove(key);

    /// <summary>Writes everything to the disk now.</summary>
    public void SyncSave() => Store.Save();

    /// <summary>
    /// Clears the whole store that all instances share, not just the keys one caller has written.
    /// </summary>
    public void DeleteAll() => Store.Clear();
}
