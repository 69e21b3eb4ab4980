namespace Engine;

/// <summary>
/// Values for shader properties by name. On a renderer they override those of its materials; in
/// <see cref="Graphics.Globals"/> they serve every shader that has no value of its own.
/// </summary>
public class ShaderValues : EngineObject
{
    private readonly Dictionary<NameHash, Vector4> _numbers = [];
    private readonly Dictionary<NameHash, Texture> _textures = [];
    private readonly HashSet<string> _keywords = [];

    /// <summary>Changes with every value.</summary>
    internal int Version { get; private protected set; }

    /// <summary>Changes with every value, and with what the textures show.</summary>
    internal int ContentVersion
    {
        get
        {
            var versions = new HashCode();
            versions.Add(Version);
            foreach (var texture in _textures.Values)
                versions.Add(texture == null ? -1 : texture.Version);
            return versions.ToHashCode();
        }
    }

    public void Set(NameHash property, float value) => Set(property, new Vector4(value, 0, 0, 0));

    public void Set(NameHash property, Vector4 value)
    {
        if (_numbers.TryGetValue(property, out var old) && old == value)
            return;
        _numbers[property] = value;
        Version++;
    }

    public void Set(NameHash property, Color value) => Set(property, new Vector4(value.R, value.G, value.B, value.A));

    public void Set(NameHash property, Texture? value)
    {
        if (_textures.GetValueOrDefault(property) is var old && ReferenceEquals(old, value))
            return;
        if (value is null)
            _textures.Remove(property);
        else
            _textures[property] = value;
        Version++;
    }

    public float GetFloat(NameHash property) => GetVector(property).X;

    public Vector4 GetVector(NameHash property) => TryGet(property, out Vector4 value) ? value : DefaultOf(property);

    public Color GetColor(NameHash property)
    {
        var value = GetVector(property);
        return new Color(value.X, value.Y, value.Z, value.W);
    }

    public Texture? GetTexture(NameHash property) => TryGet(property, out Texture? value) ? value : null;

    /// <summary>Turns a keyword on or off, which selects the variant of the shader.</summary>
    public void SetKeyword(string keyword, bool on)
    {
        if (on ? _keywords.Add(keyword) : _keywords.Remove(keyword))
            Version++;
    }

    public bool HasKeyword(string keyword) => _keywords.Contains(keyword);

    public void Clear()
    {
        _numbers.Clear();
        _textures.Clear();
        _keywords.Clear();
        Version++;
    }

    internal override EngineObject CopyAsset()
    {
        var copy = new ShaderValues { Name = Name };
        copy.MergeFrom(this);
        return copy;
    }

    internal bool TryGet(NameHash property, out Vector4 value) => _numbers.TryGetValue(property, out value);

    /// <summary>False also when the texture has been destroyed.</summary>
    internal bool TryGet(NameHash property, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out Texture? value) =>
        _textures.TryGetValue(property, out value) && value != null;

    /// <summary>The switched-on keywords of the shader, as bits in its order.</summary>
    internal uint KeywordsOf(Shader shader)
    {
        var bits = 0u;
        if (_keywords.Count > 0)
            for (var i = 0; i < shader.File.Keywords.Count; i++)
                if (_keywords.Contains(shader.File.Keywords[i]))
                    bits |= 1u << i;
        return bits;
    }

    private protected virtual Vector4 DefaultOf(NameHash property) => default;

    internal void MergeFrom(ShaderValues other)
    {
        foreach (var (property, value) in other._numbers)
            _numbers[property] = value;
        foreach (var (property, value) in other._textures)
            _textures[property] = value;
        _keywords.UnionWith(other._keywords);
        Version++;
    }
}
