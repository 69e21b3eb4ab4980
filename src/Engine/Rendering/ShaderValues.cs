namespace Engine;

/// <summary>
/// Values for shader properties by name. On a renderer they win over its materials, in
/// <see cref="Graphics.Globals"/> they serve every shader that has no value of its own.
/// </summary>
public class ShaderValues : EngineObject
{
    public void Set(NameHash property, float value) => throw null!;

    public void Set(NameHash property, Vector4 value) => throw null!;

    public void Set(NameHash property, Color value) => throw null!;

    public void Set(NameHash property, Texture? value) => throw null!;

    public float GetFloat(NameHash property) => throw null!;

    public Vector4 GetVector(NameHash property) => throw null!;

    public Color GetColor(NameHash property) => throw null!;

    public Texture? GetTexture(NameHash property) => throw null!;

    /// <summary>Switches a variant of the shader.</summary>
    public void SetKeyword(string keyword, bool on) => throw null!;

    public bool HasKeyword(string keyword) => throw null!;

    public void Clear() => throw null!;
}
