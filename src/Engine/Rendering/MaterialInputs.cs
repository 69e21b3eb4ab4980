namespace Engine;

/// <summary>
/// A material's values in the order of its shader's inputs, so that drawing looks nothing up by name. Recomputed only
/// after the material or the globals changed.
/// </summary>
internal sealed class MaterialInputs(Material material)
{
    private static readonly ShaderValues None = new();

    private readonly Shader _shader = material.Shader;
    private int _version = -1;
    private int _globalsVersion = -1;

    public Vector4[] Numbers { get; } = new Vector4[material.Shader.Inputs.Length];

    /// <summary>Null where a plain colour is used instead.</summary>
    public Texture?[] Textures { get; } = new Texture?[material.Shader.Inputs.Length];

    /// <summary>The keywords that are switched on, as bits in the shader's order.</summary>
    public uint Keywords { get; private set; }

    /// <summary>Which of the textures are render targets, and which are missing.</summary>
    public TextureSources Sources { get; private set; }

    /// <summary><see cref="Sources"/> for a renderer whose overrides replace some of the material's textures.</summary>
    public TextureSources SourcesWith(ShaderValues overrides)
    {
        var renderTargets = 0ul;
        var missing = 0ul;
        for (var i = 0; i < Textures.Length; i++)
        {
            if (_shader.Inputs[i].Kind != ShaderPropertyKind.Texture)
                continue;
            var texture = overrides.TryGet(NameOf(i), out Texture? replacement) ? replacement : Textures[i];
            if (texture == null)
                missing |= 1ul << i;
            else if (texture is RenderTarget)
                renderTargets |= 1ul << i;
        }
        return new TextureSources(renderTargets, missing);
    }

    public NameHash NameOf(int input) => _shader.InputNames[input];

    public Vector4 DefaultOf(int input) => _shader.Inputs[input].Default;

    public void Refresh(ShaderValues globals)
    {
        if (_version == material.Version && _globalsVersion == globals.Version)
            return;
        _version = material.Version;
        _globalsVersion = globals.Version;
        Keywords = material.KeywordsOf(_shader) | globals.KeywordsOf(_shader);
        for (var i = 0; i < Numbers.Length; i++)
        {
            var name = _shader.InputNames[i];
            if (_shader.Inputs[i].Kind == ShaderPropertyKind.Texture)
                Textures[i] =
                    material.TryGet(name, out Texture? own) ? own
                    : globals.TryGet(name, out Texture? shared) ? shared
                    : null;
            else
                Numbers[i] =
                    material.TryGet(name, out Vector4 own) ? own
                    : globals.TryGet(name, out Vector4 shared) ? shared
                    : _shader.Inputs[i].Default;
        }
        Sources = SourcesWith(None);
    }
}
