namespace Engine;

/// <summary>Small values by key, kept between runs in one file.</summary>
public sealed class Preferences
{
    internal Preferences(AppHost host) { }

    public bool Has(string key) => throw null!;

    public int Get(string key, int fallback) => throw null!;

    public float Get(string key, float fallback) => throw null!;

    public string Get(string key, string fallback) => throw null!;

    public void Set(string key, int value) => throw null!;

    public void Set(string key, float value) => throw null!;

    public void Set(string key, string value) => throw null!;

    public void Remove(string key) => throw null!;

    public void Clear() => throw null!;

    /// <summary>Writes the file now; otherwise it is written at pause and at the end.</summary>
    public void Save() => throw null!;
}
