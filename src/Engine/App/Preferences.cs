using System.Globalization;

namespace Engine;

/// <summary>Small values by key, kept between runs in one file.</summary>
public sealed class Preferences : IDisposable
{
    private readonly PreferencesFile? _file;
    private Dictionary<string, string>? _values;
    private bool _changed;

    /// <summary>Without a data folder the values last as long as the app.</summary>
    internal Preferences(AppOptions options, Log log, Lifecycle lifecycle)
    {
        if (options.DataFolder != "")
            _file = new PreferencesFile(Path.Combine(options.DataFolder, "preferences.json"), log);
        lifecycle.Paused.Where(paused => paused).Subscribe(_ => Save());
    }

    public bool Has(string key) => Values.ContainsKey(key);

    public int Get(string key, int fallback) =>
        int.TryParse(Values.GetValueOrDefault(key), CultureInfo.InvariantCulture, out var value) ? value : fallback;

    public float Get(string key, float fallback) =>
        float.TryParse(Values.GetValueOrDefault(key), CultureInfo.InvariantCulture, out var value) ? value : fallback;

    public string Get(string key, string fallback) => Values.GetValueOrDefault(key, fallback);

    public void Set(string key, int value) => Set(key, value.ToString(CultureInfo.InvariantCulture));

    public void Set(string key, float value) => Set(key, value.ToString(CultureInfo.InvariantCulture));

    public void Set(string key, string value)
    {
        _changed |= Values.GetValueOrDefault(key) != value;
        Values[key] = value;
    }

    public void Remove(string key) => _changed |= Values.Remove(key);

    public void Clear()
    {
        _changed |= Values.Count > 0;
        Values.Clear();
    }

    /// <summary>Writes the file now; otherwise it is written at pause and at the end.</summary>
    public void Save()
    {
        if (_changed && _file != null)
            _changed = !_file.TryWrite(Values);
    }

    private Dictionary<string, string> Values => _values ??= _file?.Read() ?? [];

    void IDisposable.Dispose() => Save();
}
