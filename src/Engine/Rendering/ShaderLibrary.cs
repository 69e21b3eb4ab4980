namespace Engine;

/// <summary>All shaders that are loaded, by name.</summary>
internal sealed class ShaderLibrary
{
    private readonly Dictionary<string, Shader> _shaders = new(StringComparer.OrdinalIgnoreCase);

    public ShaderLibrary()
    {
        foreach (var name in EmbeddedShaders.Names)
            Add(EmbeddedShaders.Read(name), name);
    }

    public Shader? Find(string name) => _shaders.TryGetValue(name, out var shader) && shader != null ? shader : null;

    /// <summary>Reads a shader's file. A shader replaces an earlier one of the same name.</summary>
    public Shader Add(string text, string path)
    {
        var shader = new Shader(ShaderFile.Read(text, path));
        _shaders[shader.Name] = shader;
        return shader;
    }

    /// <summary>Replaces the text of a shader that is loaded. One that is not loaded yet is read from its file when it is needed.</summary>
    public void Replace(string text, string path)
    {
        var file = ShaderFile.Read(text, path);
        if (Find(file.Name) is { } known)
            known.Take(file);
    }
}
