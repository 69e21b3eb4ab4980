/*
 * Turns a furniture id into a live piece under a given parent, and paints a borrowed template with
 * its own image where the catalogue has one. The loader fetches the template, creates an instance,
 * checks that a room can hold it and stamps it with the requested id, not the template's. A
 * failure is logged and yields null, whereas cancellation goes on to the caller. The image is
 * fetched without waiting, so a piece can be returned before its picture arrives.
 */
namespace Tesmira.Worlds;

/// <summary>Creates a piece from its template in the bundles.</summary>
public sealed class RoomResourceLoader(Container container, RoomFurnitureMasterService masterService) : IDisposable
{
    private readonly AssetBundleMemoryUnLoader _unLoader = new();

    /// <summary>Null for one that is missing or broken: the room does without it.</summary>
    public async Task<RoomFurnitureBase?> LoadRoomFurnitureAsync(long furnitureId, SceneObject parent, CancellationToken cancel)
    {
        SceneObject? instance = null;
        try
        {
            var custom = masterService.GetCustomTexture(furnitureId);
            var template = await MyResources.LoadRoomFurnitureAsync(
                RoomUtility.GetFurnitureResourcesName(custom?.BaseFurnitureId ?? furnitureId),
                _unLoader,
                cancel
            );
            // Cancellation may arrive while the template loads; stopping here keeps an unwanted
            // piece out of the scene.
            cancel.ThrowIfCancellationRequested();
            instance = template != null ? container.Instantiate(template, parent) : throw new InvalidDataException("It has no template.");
            if (instance.Get<RoomFurnitureBase>() is not { PlacementType: >= PlacementType.FurnitureFloor and <= PlacementType.Garden } furniture)
                throw new InvalidDataException("Its template is no furniture that a room can hold.");
            furniture.FurnitureId = furnitureId;
            instance.Name = RoomUtility.GetFurnitureResourcesName(furnitureId);
            if (custom is not null)
                instance.Get<RoomCustomTexture>()?.SetupAsync(custom).Forget();
            return furniture;
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            App.Log.Warning($"The furniture {furnitureId} is left out: {error.Message}");
            // A piece that fails the type check already hangs under the parent, so it has to be
            // taken away again.
            if (instance != null)
                instance.Destroy();
            return null;
        }
    }

    public void Dispose() => _unLoader.Dispose();
}

/// <summary>Paints a catalogue entry's own image onto the template that it borrows.</summary>
public sealed class RoomCustomTexture : Component
{
    [Authored]
    private readonly List<Renderer> _targetTextures = [];

    [Inject]
    private readonly NetworkImageFileCacheService _imageCache;

    public async Task SetupAsync(RoomFurnitureCustomTextureModel customTexture)
    {
        var values = new ShaderValues();
        values.Set("_MainTex", null);
        // The renderers are given one shared object, so the single Set after the download serves
        // them all.
        _targetTextures.ForEach(target => target.Overrides = values);
        var texture = await _imageCache.WaitForTextureAsync(customTexture.CustomTextureImageUrl, Lifetime);
        texture.Name = $"CustomTexture:{Name}";
        values.Set("_MainTex", texture);
        Lifetime.Register(() => texture.Destroy());
    }
}
