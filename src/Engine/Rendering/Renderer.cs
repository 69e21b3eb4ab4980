namespace Engine;

/// <summary>Base of everything that a camera draws.</summary>
public abstract class Renderer : Component
{
    private static readonly NameHash MainTexture = "_MainTex";

    private IReadOnlyList<Material> _sharedMaterials = [];
    private IReadOnlyList<Material>? _ownMaterials;
    private ShaderValues? _overridesWithTexture;
    private (ShaderValues? Overrides, int Version) _merged;

    private protected Renderer() { }

    /// <summary>
    /// The materials as given, shared with everybody who uses them. Never write into them. Setting it replaces the
    /// copies of <see cref="Materials"/> too.
    /// </summary>
    public IReadOnlyList<Material> SharedMaterials
    {
        get => _sharedMaterials;
        set
        {
            _sharedMaterials = value;
            _ownMaterials = null;
        }
    }

    /// <summary>This renderer's own copies, made on first access. Whoever asks for them destroys them.</summary>
    public IReadOnlyList<Material> Materials
    {
        get => _ownMaterials ??= [.. _sharedMaterials.Select(material => material == null ? null! : new Material(material))];
        set => _ownMaterials = value;
    }

    /// <summary>The materials that it draws with now. Authored, so that a copy of this renderer starts with them.</summary>
    [Authored("sharedMaterials")]
    internal IReadOnlyList<Material> Shown
    {
        get => _ownMaterials ?? _sharedMaterials;
        set => SharedMaterials = value;
    }

    /// <summary>Values that override those of the materials, for this renderer alone.</summary>
    public ShaderValues? Overrides { get; set; }

    /// <summary>0 to 1. Below 1, what is behind it shines through, also where its materials are solid.</summary>
    public float Opacity { get; set; } = 1;

    /// <summary>The drawing order among things of the same queue: higher ones later.</summary>
    [Authored]
    public int Order { get; set; }

    /// <summary>
    /// Tells apart what belongs to one figure and can sink into it, as an arm into a sweater: there a line shows. Null for all else, which costs less.
    /// </summary>
    public int? Limb { get; set; }

    /// <summary>The box in world space.</summary>
    public Bounds Bounds => Measure();

    /// <summary>Adds to the list what this camera should draw of it. Called just after <see cref="Bounds"/> was read.</summary>
    /// <param name="center">The middle of these bounds.</param>
    internal abstract void Collect(DrawList list, Camera camera, Vector3 center);

    /// <summary>Whether any of it follows this bone or one below it.</summary>
    internal virtual bool MovesWith(SceneObject bone) => Owner.IsBelow(bone);

    /// <summary>The first material that it draws with and that has the property.</summary>
    internal Material? MaterialWith(NameHash property)
    {
        for (var i = 0; i < Shown.Count; i++)
            if (Shown[i] != null && Shown[i].Has(property))
                return Shown[i];
        return Shown.Count == 0 && DefaultMaterial is { } standard && standard.Has(property) ? standard : null;
    }

    internal Vector4 ValueOf(NameHash property) =>
        Overrides != null && Overrides.TryGet(property, out Vector4 value) ? value : MaterialWith(property)?.GetVector(property) ?? default;

    private protected abstract Bounds Measure();

    /// <summary>Used when it was given no material. Null for meshes, which are not drawn then.</summary>
    private protected virtual Material? DefaultMaterial => null;

    /// <summary>The overrides, with this texture unless they hold one.</summary>
    private protected ShaderValues WithTexture(Texture? texture)
    {
        if (Overrides != null && Overrides.TryGet(MainTexture, out Texture? _))
            return Overrides;
        var version = Overrides == null ? 0 : Overrides.Version;
        if (_overridesWithTexture == null || _merged != (Overrides, version))
        {
            _merged = (Overrides, version);
            _overridesWithTexture = new ShaderValues();
            if (Overrides != null)
                _overridesWithTexture.MergeFrom(Overrides);
        }
        _overridesWithTexture.Set(MainTexture, texture);
        return _overridesWithTexture;
    }

    /// <summary>Adds each part of the mesh with its material. Parts without one are not drawn.</summary>
    private protected void AddParts(DrawList list, in DrawItem item)
    {
        var materials = Shown;
        if (materials.Count == 0 && DefaultMaterial is { } standard)
            list.Add(item with { Material = standard, Opacity = Opacity });
        for (var part = 0; part < item.Mesh.Parts.Count && part < materials.Count; part++)
            if (materials[part] != null)
                list.Add(item with { Part = part, Material = materials[part], Limb = Limb, Opacity = Opacity });
    }
}
