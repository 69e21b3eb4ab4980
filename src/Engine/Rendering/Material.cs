namespace Engine;

/// <summary>A shader with its values: how a surface looks. Copy it with <see cref="Copying.Copy{T}"/>.</summary>
public sealed class Material : ShaderValues
{
    private Shader _shader;
    private int? _queue;
    private MaterialInputs? _inputs;

    public Material(Shader shader) => _shader = shader;

    internal Material(Material source)
    {
        _shader = source._shader;
        _queue = source._queue;
        Name = source.Name;
        MergeFrom(source);
    }

    /// <summary>Changing it keeps all values; those that the new shader declares take effect.</summary>
    public Shader Shader
    {
        get => _shader;
        set
        {
            _shader = value;
            _inputs = null;
        }
    }

    /// <summary>Whether the shader declares the property.</summary>
    public bool Has(NameHash property) => IndexOf(property) >= 0;

    /// <summary>Drawing order: below 2500 solid and front to back, above it blended and back to front.</summary>
    public int Queue
    {
        get => _queue ?? _shader.File.Queue;
        set => _queue = value;
    }

    /// <summary>A sort key, assigned at the first drawing: items of the same material are drawn in a row, since that costs least.</summary>
    internal int Group { get; set; }

    /// <summary>The value of each input of the shader, taken from here, the globals or the declared default.</summary>
    internal MaterialInputs InputsFrom(ShaderValues globals)
    {
        _inputs ??= new MaterialInputs(this);
        _inputs.Refresh(globals);
        return _inputs;
    }

    internal override EngineObject CopyAsset() => new Material(this);

    private protected override Vector4 DefaultOf(NameHash property) =>
        IndexOf(property) is >= 0 and var index ? _shader.Inputs[index].Default : default;

    private int IndexOf(NameHash property)
    {
        var index = Array.IndexOf(_shader.InputNames, property);
        return index < _shader.Properties.Count ? index : -1;
    }
}
