using System.Globalization;

namespace Engine;

/// <summary>Small values by key, kept between runs in one file.</summary>
public sealed class Preferences : IDisposable
{
    private const float SaveDelaySeconds = 1;

    private readonly PreferencesFile? _file;
    private Dictionary<string, string>? _values;
    private Task _saving = Task.CompletedTask;
    private Task _storing = Task.CompletedTask;

    /// <summary>Keys whose changes aren't in the file yet. For all others the file counts: a second program of the user may write it too.</summary>
    private readonly HashSet<string> _changed = [];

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
        if (Values.GetValueOrDefault(key) != value)
            NoteChange(key);
        Values[key] = value;
    }

    public void Remove(string key)
    {
        if (Values.Remove(key))
            NoteChange(key);
    }

    public void Clear()
    {
        foreach (var key in Values.Keys)
            NoteChange(key);
        Values.Clear();
    }

    /// <summary>All keys that begin with the prefix, for things of which there may be several.</summary>
    public IReadOnlyList<string> FindKeys(string prefix) => [.. Values.Keys.Where(key => key.StartsWith(prefix, StringComparison.Ordinal))];

    /// <summary>Writes the file now; otherwise it is written a moment after the first change, at pause and at the end.</summary>
    public void Save()
    {
        _storing.Wait();
        if (_changed.Count == 0 || _file?.Store(_changed, Values) is not { } stored)
            return;
        _values = stored;
        _changed.Clear();
    }

    private void NoteChange(string key)
    {
        _changed.Add(key);
        if (_file == null || !_saving.IsCompleted)
            return;
        _saving = SaveSoonAsync(_file);
        _saving.Forget();
    }

    /// <summary>Saves after a delay, so not for each letter that is typed, and repeats until every change is in the file.</summary>
    private async Task SaveSoonAsync(PreferencesFile file)
    {
        while (true)
        {
            await App.Frame.Delay(SaveDelaySeconds, clock: Clock.Unscaled);
            string[] changed = [.. _changed];
            if (changed.Length == 0)
                return;
            // A disk may take longer than a frame, and values change meanwhile.
            var values = new Dictionary<string, string>(Values);
            var storing = Task.Run(() => file.Store(changed, values) != null);
            _storing = storing;
            if (await storing)
                _changed.RemoveWhere(key => Values.GetValueOrDefault(key) == values.GetValueOrDefault(key));
        }
    }

    private Dictionary<string, string> Values => _values ??= _file?.Read() ?? [];

    void IDisposable.Dispose() => Save();
}
