namespace Tesmira.Core;

/// <summary>Small settings by key, kept between runs.</summary>
public interface IPreference
{
    bool HasKey(string key);
    bool GetBool(string key, bool fallback = false);
    void SetBool(string key, bool value);
    int GetInt(string key, int fallback = 0);
    void SetInt(string key, int value);
    float GetFloat(string key, float fallback = 0);
    void SetFloat(string key, float value);
    string GetString(string key, string fallback = "");
    void SetString(string key, string value);
    void DeleteKey(string key);

    /// <summary>Writes everything to the disk now.</summary>
    void SyncSave();

    void DeleteAll();
}

/// <summary>The app's own settings; a switch is kept as a number, on when above 0.</summary>
public sealed class Preference : IPreference
{
    private static Preferences Store => App.Preferences;

    public bool HasKey(string key) => Store.Has(key);

    public bool GetBool(string key, bool fallback = false) => Store.Get(key, fallback ? 1 : 0) > 0;

    public void SetBool(string key, bool value) => Store.Set(key, value ? 1 : 0);

    public int GetInt(string key, int fallback = 0) => Store.Get(key, fallback);

    public void SetInt(string key, int value) => Store.Set(key, value);

    public float GetFloat(string key, float fallback = 0) => Store.Get(key, fallback);

    public void SetFloat(string key, float value) => Store.Set(key, value);

    public string GetString(string key, string fallback = "") => Store.Get(key, fallback);

    public void SetString(string key, string value) => Store.Set(key, value);

    public void DeleteKey(string key) => Store.Remove(key);

    public void SyncSave() => Store.Save();

    public void DeleteAll() => Store.Clear();
}
