using System.Globalization;
using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>
/// What an avatar is made of, by body, slot and name. Assets that only some parts have are null if missing, without a warning.
/// </summary>
public static class AvatarResources
{
    private const string Prefabs = MyResources.Root + "Prefabs/Avatar/";
    private const string Parameters = MyResources.Root + "Parameters/Avatar/";
    private const string Colors = MyResources.Root + "Colors/Avatar/";
    private const string Dynamics = MyResources.Root + "Dynamics/Avatar/";
    private const string Textures = MyResources.Root + "Textures/Avatar/";

    /// <summary>Names of textures end with the number of their colour in four digits.</summary>
    private const int NumberLength = 4;

    extension(MyResources)
    {
        /// <summary>The skeleton stays in memory.</summary>
        public static Task<ObjectTemplate?> LoadBaseSkeletonAsync(Original original, CancellationToken cancellationToken) =>
            MyResources.LoadAssetBundleAsync<ObjectTemplate>(
                $"{Prefabs}{original}/Skeleton/{original}_Base_Skeleton.prefab",
                MyResources.FixedUnLoader,
                cancellationToken
            );

        public static Task<ObjectTemplate?> LoadAvatarPartAsync(
            Original original,
            string slot,
            string partName,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) =>
            MyResources.LoadAssetBundleAsync<ObjectTemplate>(
                $"{Prefabs}{original}/{Slot.FolderOf(slot)}/{partName}.prefab",
                unLoader,
                cancellationToken
            );

        /// <summary>The part's parameters of a kind, such as "Decal" or "FaceMouth".</summary>
        public static Task<T?> LoadAvatarParameterAsync<T>(
            Original original,
            string kind,
            string partName,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        )
            where T : DataAsset => LoadIfListedAsync<T>($"{Parameters}{original}/{kind}/{partName}.asset", unLoader, cancellationToken);

        /// <summary>How the part swings.</summary>
        public static Task<TextAsset?> LoadAvatarDynamicsAsync(
            Original original,
            string slot,
            string partName,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) => LoadIfListedAsync<TextAsset>($"{Dynamics}{original}/{Slot.FolderOf(slot)}/{partName}_Dynamics.csv", unLoader, cancellationToken);

        public static Task<TextAsset?> LoadAvatarColorsAsync(
            Original original,
            string slot,
            string partName,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        )
        {
            var folder = slot is Slot.LeftNails or Slot.RightNails ? Slot.Nails : Slot.FolderOf(slot);
            var suffix = slot == Slot.Wig ? "_Accessory" : "";
            return LoadIfListedAsync<TextAsset>($"{Colors}{original}/{folder}/{partName}{suffix}_Colors.csv", unLoader, cancellationToken);
        }

        public static Task<TextAsset?> LoadAvatarHairToneColorsAsync(
            Original original,
            string slot,
            string partName,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) => LoadIfListedAsync<TextAsset>($"{Colors}{original}/{Slot.FolderOf(slot)}/{partName}_HairToneColors.csv", unLoader, cancellationToken);

        public static Task<Texture?> LoadSkinTextureAsync(string colorId, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken) =>
            MyResources.LoadTextureAsync(Original.F001, Slot.SkinColor, "F001_SkinColor0002", colorId, unLoader, cancellationToken);

        /// <summary>The texture that replaces this one in another colour, or null when it is the same in all.</summary>
        public static async Task<Texture?> LoadTextureAsync(
            Original original,
            string slot,
            string presetTextureName,
            string colorId,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) =>
            FindTexture(original, slot, presetTextureName, colorId) is { } path
                ? await MyResources.LoadAssetBundleAsync<Texture>(path, unLoader, cancellationToken)
                : null;

        /// <summary>A material that all avatars use.</summary>
        public static Task<Material?> LoadMaterialAsync(string name, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken) =>
            MyResources.LoadAssetBundleAsync<Material>($"{MyResources.Root}Materials/{name}.mat", unLoader, cancellationToken);

        /// <summary>The colours of all items.</summary>
        public static Task<ClosetItemParamMaster?> LoadClosetItemMasterAsync(CancellationToken cancellationToken) =>
            MyResources.LoadAssetBundleAsync<ClosetItemParamMaster>(
                MyResources.Root + "Parameters/ClosetItem/ClosetItemParamMaster.asset",
                MyResources.FixedUnLoader,
                cancellationToken
            );

        /// <summary>The items that can be adjusted, or null when there are none.</summary>
        public static Task<AdjustTransformMaster?> LoadAdjustTransformMasterAsync(CancellationToken cancellationToken) =>
            LoadIfListedAsync<AdjustTransformMaster>(
                MyResources.Root + "Parameters/AdjustTransform/AdjustTransformMaster.asset",
                MyResources.FixedUnLoader,
                cancellationToken
            );
    }

    /// <summary>The path of the file that describes a decal or contact lenses.</summary>
    internal static string ParameterOf(Original original, string slot, string partName)
    {
        var kind = slot switch
        {
            Slot.ColorContact or Slot.MonoContact => Slot.ColorContact,
            Slot.BeardDecal => "Beard",
            _ => "Decal",
        };
        return $"{Parameters}{original}/{kind}/{partName}.asset";
    }

    /// <summary>The path of the texture that replaces this one in another colour, or null when it is the same in all.</summary>
    internal static string? FindTexture(Original original, string slot, string presetTextureName, string colorId)
    {
        if (VariantName(presetTextureName, colorId) is not { } variant)
            return null;
        var body = OriginalUtil.Estimate(variant) == Original.F001 ? Original.F001 : original;
        var folder = slot switch
        {
            Slot.RightHand or Slot.LeftHand or Slot.RightArm or Slot.LeftArm => Slot.Arms,
            Slot.LeftNails or Slot.RightNails => Slot.Nails,
            Slot.Ears => Slot.Rearhead,
            Slot.FaceMouth => "FaceMouth/Decal",
            _ => Slot.FolderOf(slot),
        };
        string[] folders = slot == Slot.Trunk ? [folder, Slot.Tshirt, Slot.Shared] : [folder, Slot.Shared];
        return FindImage(folders.Select(directory => $"{Textures}{body}/{directory}/{variant}"));
    }

    /// <summary>What a texture is called in another colour, or null when the id names none.</summary>
    internal static string? VariantName(string presetTextureName, string colorId) =>
        Path.GetFileNameWithoutExtension(presetTextureName) is { Length: >= NumberLength } preset
        && int.TryParse(colorId, NumberStyles.None, CultureInfo.InvariantCulture, out var index)
        && index <= PartsSet.MaxColors
            ? $"{preset[..^NumberLength]}{index:0000}"
            : null;

    /// <summary>The first of these paths, given without their endings, at which the bundles have an image.</summary>
    internal static string? FindImage(IEnumerable<string> paths) =>
        paths.SelectMany(path => new[] { path + ".tga", path + ".png" }).FirstOrDefault(MyResources.CheckAssetBundle);

    private static async Task<T?> LoadIfListedAsync<T>(string path, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken)
        where T : EngineObject => (await MyResources.TryLoadAssetBundleAsync<T>(path, unLoader, cancellationToken)).Asset;
}
