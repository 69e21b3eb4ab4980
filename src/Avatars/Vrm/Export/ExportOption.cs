namespace Tesmira.Avatars;

/// <summary>What goes into a VRM file, and how far the avatar is reduced for it.</summary>
public sealed class ExportOption
{
    public static ExportOption Default => new();

    /// <summary>For the partner platform: all triangles and materials, but no surplus objects and calmer hair.</summary>
    public static ExportOption SpecifyForCluster =>
        new() { GameObjectReduction = true, SpringBoneStyle = AvatarVrmExporter.SpringBoneStyle.HairLimited };

    public static ExportOption ReductionLightweight =>
        new()
        {
            Reduction = true,
            FillHairBaseColor = true,
            SpringBoneStyle = AvatarVrmExporter.SpringBoneStyle.HairLimited,
        };

    /// <summary>Joy, anger and the other emotions. Vowels, blinks and gaze are always there.</summary>
    public bool FacialExpressionsEnabled { get; set; } = true;

    /// <summary>Adds an expression for each blend shape that face trackers know.</summary>
    public bool PerfectSyncEnabled { get; set; }

    /// <summary>Atlases, fewer bones and fewer objects, and all that <see cref="ReductionOption"/> asks for.</summary>
    public bool Reduction { get; set; }

    /// <summary>Fewer objects only.</summary>
    public bool GameObjectReduction { get; set; }

    /// <summary>Keeps what the hands hold, and the points that carry accessories.</summary>
    public bool KeepAcc { get; set; }

    /// <summary>Fills the unused part of the face's atlas with the colour of the hair.</summary>
    public bool FillHairBaseColor { get; set; }
    public ReductionOption ReductionOption { get; set; } = ReductionOption.Default;
    public AvatarVrmExporter.SpringBoneStyle SpringBoneStyle { get; set; } = AvatarVrmExporter.SpringBoneStyle.Full;
}

/// <summary>The numbers of a reduction.</summary>
public sealed record ReductionOption
{
    public static ReductionOption Default { get; } = new();

    /// <summary>The side of every atlas, in texels.</summary>
    public int AtlasTextureResolution { get; init; } = 2048;
    public bool UseUnlitShader { get; init; }

    /// <summary>The share of triangles to keep. Below 1, skinned meshes are merged too.</summary>
    public float MeshReductionQuality { get; init; } = 1;
}
