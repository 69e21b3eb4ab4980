using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>Turns a character that was built from parts into a VRM 0.x file. It works on a copy: the character is only read.</summary>
/// <param name="root">The object of a <see cref="CharacterView"/>, in any pose, shown or hidden.</param>
public sealed class AvatarVrmExporter(SceneObject root, string name)
{
    private const string NamePrefix = "avatar-";
    private const float MinimalFaceQuality = 0.4f;

    private readonly string? _filePath;

    /// <summary>An exporter that also writes "NAME.vrm" into a folder.</summary>
    public AvatarVrmExporter(string exportDirFullPath, SceneObject root, string name)
        : this(root, name) =>
        _filePath = Path.IsPathFullyQualified(exportDirFullPath)
            ? Path.Combine(exportDirFullPath, name + ".vrm")
            : throw new ArgumentException("The folder must be given by its full path.", nameof(exportDirFullPath));

    public enum SpringBoneStyle
    {
        None,

        /// <summary>Hair swings from its second bone on, and the fringe not at all.</summary>
        HairLimited,
        Full,
    }

    /// <summary>The time that stands in the file's title and version.</summary>
    public DateTime Stamp { get; init; } = DateTime.Now;

    /// <summary>The program's version, which stands in the file's version.</summary>
    public string Version { get; init; } = LibraryVersion.Read();

    /// <summary>Returns the file. The work is spread over frames; the character must live until its textures are baked.</summary>
    public async Task<byte[]> ExportCore(ExportOption exportOption, CancellationToken cancellationToken)
    {
        using var avatar = new AvatarCopy(
            root.Require<CharacterView>(),
            name.StartsWith(NamePrefix) ? name : NamePrefix + name,
            exportOption.KeepAcc
        );
        FesAvatarUtil.SetHairSpecularOff(avatar.Root);
        FesAvatarUtil.AdjustHeelSole(avatar.Root);
        var adjustment = await LoadVrmAdjustParamAsync(avatar, cancellationToken);
        ThrowIfCharacterIsGone();
        var springs = new AvatarVrmSpringBones(avatar, exportOption.SpringBoneStyle);
        adjustment?.Adjust(springs.Chains);
        await VrmBoneNormalizer.NormalizeAsync(avatar, cancellationToken);

        var reduction = exportOption.Reduction ? exportOption.ReductionOption : null;
        if (reduction?.MeshReductionQuality < 1)
            await new MeshReducer(avatar.Root, reduction.MeshReductionQuality, MinimalFaceQuality).ExecuteAsync(cancellationToken);
        await AvatarTextureExporter.ExportAllTexturesAsync(avatar, cancellationToken);
        ThrowIfCharacterIsGone();

        if (reduction != null)
        {
            await new VrmMaterialReducer(avatar, reduction.AtlasTextureResolution).ReduceMaterialAsync(
                exportOption.FillHairBaseColor,
                cancellationToken
            );
            VrmBoneReducer.ReduceBone(avatar, springs);
        }
        if (reduction != null || exportOption.GameObjectReduction)
            VrmGameObjectReducer.ReduceGameObject(avatar, springs, exportOption);
        if (reduction?.MeshReductionQuality < 1)
            SkinnedMeshMerger.MergeMeshFromRoot(avatar);

        await App.Frame.WaitForBudget(cancellationToken);
        var bytes = await new VrmWriter(avatar, springs, exportOption).WriteAsync(Stamp, Version, cancellationToken);
        if (_filePath != null)
        {
            Directory.CreateDirectory(Path.GetDirectoryName(_filePath)!);
            await File.WriteAllBytesAsync(_filePath, bytes, cancellationToken);
        }
        return bytes;
    }

    /// <summary>The textures are baked from decals and skin ramps that are destroyed with the character.</summary>
    private void ThrowIfCharacterIsGone()
    {
        if (root == null)
            throw new InvalidOperationException("The avatar was taken down while it was being exported.");
    }

    private static async Task<VrmAdjustParameter?> LoadVrmAdjustParamAsync(AvatarCopy avatar, CancellationToken cancellationToken)
    {
        if (avatar.Root.SelfAndBelow().FirstOrDefault(part => part.Name.EndsWith("_Trunk_Mesh"))?.Name is not { } trunk)
            return null;
        using var unLoader = new AssetBundleMemoryUnLoader();
        return await MyResources.LoadVrmAdjustParameterByNameAsync(OriginalUtil.EstimateAll([trunk]), trunk, unLoader, cancellationToken);
    }
}
