using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>Makes characters from the parts of a look.</summary>
public sealed class CharacterViewFactory(DebugPerformanceConfig debugPerformanceConfig)
{
    [Inject]
    private readonly CreatorItems _creatorItems;

    [Inject]
    private readonly UploadedDynamics? _uploadedDynamics;

    /// <summary>
    /// The character, on the scene's ground and visible, or null when one of its parts cannot be loaded. It is never shown half dressed. The caller
    /// disposes it.
    /// </summary>
    /// <param name="skinColor">Replaces the look's skin if its <see cref="SkinColor.IsOverrideSkinColor"/> is set.</param>
    /// <param name="mayLackItems">Uses plain clothes in place of items that cannot be loaded, instead of returning null.</param>
    public async Task<CharacterViewLoadContext?> CreateCharacterViewAsync(
        IReadOnlyList<Part> parts,
        SkinColor? skinColor,
        CancellationToken cancellationToken,
        bool mayLackItems = false
    )
    {
        var unLoader = new AssetBundleMemoryUnLoader();
        CharacterView? view = null;
        using var loading = CancellationTokenSource.CreateLinkedTokenSource(cancellationToken);
        var original = OriginalUtil.EstimateAll(parts.Select(part => part.Name));
        var missing = new List<Part>();
        var loader = new LookLoader(original, unLoader, _creatorItems, _uploadedDynamics, mayLackItems ? missing : null, loading);
        try
        {
            var partsWithSkin = SkinColor.Override(skinColor, parts);
            var skeleton =
                await MyResources.LoadBaseSkeletonAsync(original, loading.Token)
                ?? throw new InvalidPartException($"The skeleton of {original} is missing.");
            var look = await loader.LoadAsync(partsWithSkin);
            view = Create(skeleton);
            await view.DressAsync(original, look, partsWithSkin, loading.Token);
            view.Owner.Require<SpringManager>().Setup(debugPerformanceConfig);
            view.Owner.Active = true;
            return new CharacterViewLoadContext(view, partsWithSkin, unLoader, skinColor) { Missing = missing };
        }
        catch (Exception error)
        {
            loading.Cancel();
            if (view != null)
                view.Owner.Destroy();
            loader.DestroyOwnTextures();
            unLoader.Dispose();
            if (error is not InvalidPartException)
                throw;
            App.Log.Warning($"The avatar cannot be shown, because a part is missing or broken. {error.Message}");
            return null;
        }
    }

    /// <summary>Whether the part can be loaded now, with all textures that its maker has added.</summary>
    public async Task<bool> CanLoadAsync(Part part, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken)
    {
        var original = OriginalUtil.EstimateAll([part.Name]);
        EngineObject? file = Slot.IsWithoutMesh(part.Slot)
            ? await MyResources.LoadAssetBundleAsync<DataAsset>(
                AvatarResources.ParameterOf(original, part.Slot, part.Name),
                unLoader,
                cancellationToken
            )
            : await MyResources.LoadAvatarPartAsync(original, part.Slot, part.Name, unLoader, cancellationToken);
        return file is not null && (!part.IsCreator || await _creatorItems.CanLoadTexturesAsync(part, cancellationToken));
    }

    private static CharacterView Create(ObjectTemplate skeleton)
    {
        var hidden = new SceneObject("Dressing room") { Active = false };
        var view = skeleton.Create(hidden).Require<CharacterView>();
        view.Owner.Active = false;
        view.Owner.SetParent(null, Keep.Local);
        hidden.Destroy();
        return view;
    }
}
