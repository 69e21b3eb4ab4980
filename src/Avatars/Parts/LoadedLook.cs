namespace Tesmira.Avatars;

/// <summary>Everything that a look needs, in memory and not yet put together.</summary>
internal sealed record LoadedLook
{
    /// <summary>In the order in which the look names them.</summary>
    public required IReadOnlyList<LoadedPart> Parts { get; init; }
    public required ApplySkinColor Skin { get; init; }

    /// <summary>The mouth's shape; a look without a mouth has none.</summary>
    public FaceMouthParameter? Mouth { get; init; }
    public required IReadOnlyList<ColorContactParameter> ColorContacts { get; init; }
    public BreastParameter? Breast { get; init; }
    public HeelSoleParameter? HeelSole { get; init; }
    public required SpringTable Springs { get; init; }
    public FaceDecals? Decals { get; init; }

    /// <summary>Textures that were fetched for this character alone, which has to destroy them.</summary>
    public required IReadOnlyCollection<Texture> OwnTextures { get; init; }
}

/// <summary>A part with its template and the tables that come with it.</summary>
internal sealed record LoadedPart(Part Part, ObjectTemplate Template)
{
    public CostumeColors? Colors { get; init; }

    /// <summary>For materials whose texture scrolls.</summary>
    public CostumeColors? UvScrollColors { get; init; }
    public HairToneColors? HairToneColors { get; init; }
    public AdjustTransformParameter? AdjustTransform { get; init; }

    /// <summary>What its maker has set, if a user has made it.</summary>
    public CreatorVariants? CreatorVariants { get; init; }

    /// <summary>The textures that replace those of the template in the chosen colour, by the texture that they replace.</summary>
    public IReadOnlyDictionary<Texture, Texture> Pictures { get; init; } = new Dictionary<Texture, Texture>();
}
