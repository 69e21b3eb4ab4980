/*
 * Binds each parameter type of an avatar part to the folder that holds it and hands both to
 * LoadAvatarParameterAsync in AvatarResources, which builds the path from body, folder and name. A
 * path that is not listed gives null without a warning, so callers have to test the result.
 * LookLoader passes several of these loads as delegates to its CopyAsync, which works only while
 * their parameters stay in the order of ParameterLoad: body, name, unloader, token.
 */
using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>The parameter files that a part may have. They are shared: copy one before changing it. A missing one is null.</summary>
public static class AvatarParameterResources
{
    /// <summary>
    /// Static extension members: callers write MyResources.LoadDecalAsync as if MyResources
    /// declared it, and can pass it on as a method group.
    /// </summary>
    extension(MyResources)
    {
        // AvatarResources.ParameterOf builds the same path in its default case, so a change to the
        // folder name has to be made in both places.
        public static Task<FaceDecalParameter?> LoadDecalAsync(
            Original original,
            string partName,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) => MyResources.LoadAvatarParameterAsync<FaceDecalParameter>(original, "Decal", partName, unLoader, cancellationToken);

        // Same type as other decals, but from a folder of its own, which ParameterOf repeats for
        // Slot.BeardDecal.
        public static Task<FaceDecalParameter?> LoadBeardDecalAsync(
            Original original,
            string partName,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) => MyResources.LoadAvatarParameterAsync<FaceDecalParameter>(original, "Beard", partName, unLoader, cancellationToken);

        // LookLoader passes the LipStickParamName of the mouth's shape here, not the name of the
        // mouth part, so the shape has to be loaded first.
        public static Task<FaceDecalParameter?> LoadLipstickDecalAsync(
            Original original,
            string partName,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) => MyResources.LoadAvatarParameterAsync<FaceDecalParameter>(original, "Lipstick", partName, unLoader, cancellationToken);

        // The result names the mesh of the mouth, so LookLoader treats null as an error here.
        public static Task<FaceMouthParameter?> LoadFaceMouthParameterAsync(
            Original original,
            string partName,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) => MyResources.LoadAvatarParameterAsync<FaceMouthParameter>(original, "FaceMouth", partName, unLoader, cancellationToken);

        // Serves both the ColorContact and the MonoContact slots.
        public static Task<ColorContactParameter?> LoadColorContactAsync(
            Original original,
            string partName,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) => MyResources.LoadAvatarParameterAsync<ColorContactParameter>(original, "ColorContact", partName, unLoader, cancellationToken);

        // Null is no error: LookLoader then goes on with a new BreastParameter.
        public static Task<BreastParameter?> LoadBreastAsync(
            Original original,
            string partName,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) => MyResources.LoadAvatarParameterAsync<BreastParameter>(original, "Breast", partName, unLoader, cancellationToken);

        // LookLoader asks with the names of shoes and trunk and keeps the first result that is not
        // null.
        public static Task<HeelSoleParameter?> LoadHeelSoleAsync(
            Original original,
            string partName,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) => MyResources.LoadAvatarParameterAsync<HeelSoleParameter>(original, "HeelSole", partName, unLoader, cancellationToken);

        // The prefixes in the result remove other parts of the same look.
        public static Task<PartExclusionParameter?> LoadPartExclusionParameterByNameAsync(
            Original original,
            string partName,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) => MyResources.LoadAvatarParameterAsync<PartExclusionParameter>(original, "PartExclusion", partName, unLoader, cancellationToken);

        // Looked up by the name of a mesh, and the folder is called "Vrm", not after the type.
        public static Task<VrmAdjustParameter?> LoadVrmAdjustParameterByNameAsync(
            Original original,
            string meshName,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) => MyResources.LoadAvatarParameterAsync<VrmAdjustParameter>(original, "Vrm", meshName, unLoader, cancellationToken);

        /// <summary>The file lies in the folder of the body that the part's name points to, whichever body wears the part.</summary>
        public static Task<AdjustTransformParameter?> LoadAdjustTransformParameterByNameAsync(
            string partName,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) =>
            MyResources.LoadAvatarParameterAsync<AdjustTransformParameter>(
                OriginalUtil.EstimateAll([partName]),
                "AdjustTransform",
                partName,
                unLoader,
                cancellationToken
            );
    }
}
