/*
 * Turns ids and short names into asset paths and loads them through MultiGameResourceManager under
 * the current ServiceName. The sprite getters all build on the private Sprite method, which adds
 * the folder and extension, while both families of prefab methods end in Instantiate, which loads
 * a template and places an inactive copy under a parent. The two parent objects must be set before
 * the ToScreen and ToInternal methods can create anything. Avatar icons are the exception: they
 * come from the network image cache. Dispose destroys both parents.
 */
namespace Tesmira.Fishing;

/// <summary>Loads the game's templates and sprites. What is missing loads as null; instances are created inactive.</summary>
public sealed class VodoResourceManager(MultiGameResourceManager resources, NetworkImageCacheService networkImages) : IDisposable
{
    public const string DefaultServiceName = "Vodo";

    /// <summary>
    /// Read at each load, so a change applies to loads that start afterwards.
    /// </summary>
    public string ServiceName { get; set; } = DefaultServiceName;

    /// <summary>Called when the parent for a new instance is gone.</summary>
    public Action? OnError { get; set; }

    /// <summary>Holds the harbour or the spot, with their views.</summary>
    public SceneObject? ScreenParentObject
    {
        get;
        // The new parent is renamed as it is stored; null is stored without a rename. A replaced
        // parent isn't destroyed here.
        set => field = Named(value, "[vodo]ScreenParent");
    }

    /// <summary>Holds what outlasts a change of screen.</summary>
    public SceneObject? InternalParentObject
    {
        get;
        set => field = Named(value, "[vodo]InternalParent");
    }

    /// <summary>
    /// Without a parent nothing is loaded: OnError is called and the result is null. A missing
    /// template also gives null, but without OnError.
    /// </summary>
    public async Task<SceneObject?> InstantiatePrefab(string prefabPath, SceneObject? parentObject, CancellationToken ct)
    {
        var instance = parentObject == null ? null : await Instantiate($"Prefabs/{prefabPath}.prefab", parentObject, ct);
        if (parentObject == null)
            OnError?.Invoke();
        return instance;
    }

    public Task<SceneObject?> InstantiatePrefabToScreen(string prefabPath, CancellationToken ct) =>
        InstantiatePrefab(prefabPath, ScreenParentObject, ct);

    public Task<SceneObject?> InstantiatePrefabToInternal(string prefabPath, CancellationToken ct) =>
        InstantiatePrefab(prefabPath, InternalParentObject, ct);

    /// <summary>
    /// Unlike InstantiatePrefab, this doesn't call OnError when the parent is null; the caller only
    /// gets null.
    /// </summary>
    public Task<SceneObject?> InstantiateAdditionalPrefab(string prefabPath, SceneObject? parentObject, CancellationToken ct) =>
        Instantiate($"Additional/Prefabs/{prefabPath}.prefab", parentObject, ct);

    public Task<SceneObject?> InstantiateAdditionalPrefabToScreen(string prefabPath, CancellationToken ct) =>
        InstantiateAdditionalPrefab(prefabPath, ScreenParentObject, ct);

    public Task<SceneObject?> InstantiateAdditionalPrefabToInternal(string prefabPath, CancellationToken ct) =>
        InstantiateAdditionalPrefab(prefabPath, InternalParentObject, ct);

    public void ClearScreenChildren()
    {
        if (ScreenParentObject != null)
            ScreenParentObject.DestroyChildren();
    }

    /// <summary>
    /// Paths are relative to the service: LoadAdditionalAssets puts "Additional/" in front, and the
    /// sprite getters also "Sprites/".
    /// </summary>
    public Task<T?> LoadAssets<T>(string path, CancellationToken ct)
        where T : EngineObject => resources.LoadAssetAsync<T>(ServiceName, path, ct);

    /// <summary>For assets that nobody can fish without: retries until they have loaded. Null only for those that the game doesn't have.</summary>
    public Task<T?> LoadWithRetries<T>(string path, CancellationToken ct)
        where T : EngineObject => resources.LoadWithEndlessRetryAsync<T>(ServiceName, path, ct);

    public Task<T?> LoadAdditionalAssets<T>(string path, CancellationToken ct)
        where T : EngineObject => LoadAssets<T>("Additional/" + path, ct);

    /// <summary>
    /// Numbers are padded with zeros to match the file names: area 7 loads
    /// Additional/Sprites/Area/007.png.
    /// </summary>
    public Task<Sprite?> GetAreaSprite(int areaId, CancellationToken ct) => Sprite($"Area/{areaId:000}", ct);

    public Task<Sprite?> GetLocationSprite(int areaId, int areaLocationId, CancellationToken ct) =>
        Sprite($"Location/{areaId:000}/location_open_image_{areaLocationId:000}", ct);

    /// <summary>
    /// The area appears twice, as folder and in the name: area 3 with index 12 gives
    /// LocationSelect/003/location_select_image_003_012.
    /// </summary>
    public Task<Sprite?> GetLocationSelectSprite(int areaId, int locationIndex, CancellationToken ct) =>
        Sprite($"LocationSelect/{areaId:000}/location_select_image_{areaId:000}_{locationIndex:000}", ct);

    public Task<Sprite?> GetBoatSelectSprite(int boatId, CancellationToken ct) => Sprite($"Boat/boat_{boatId:D3}", ct);

    public Task<Sprite?> GetFishSprite(int fishId, CancellationToken ct) => Sprite($"FishImage/{fishId:D5}", ct);

    /// <summary>
    /// Lower case is invariant, so the path doesn't change with the device's language. An empty
    /// attribute gives null without a load.
    /// </summary>
    public Task<Sprite?> GetAttributeSprite(string? attribute, CancellationToken ct) =>
        string.IsNullOrEmpty(attribute) ? Task.FromResult<Sprite?>(null) : Sprite($"Attribute/icon_element_{attribute.ToLowerInvariant()}", ct);

    public Task<Sprite?> GetItemSprite(long itemId, CancellationToken ct) => Sprite($"Item/item_{itemId:D10}", ct);

    public Task<Sprite?> GetRewardItemSprite(int rewardId, CancellationToken ct) => Sprite($"RewardItem/{rewardId:D10}", ct);

    public Task<Sprite?> GetRewardPromotionSprite(int rewardId, CancellationToken ct) => Sprite($"RewardPromotion/{rewardId:D10}", ct);

    /// <summary>
    /// Each category has its own folder and number width: medal 5 is icon_medal_05, while item 5 is
    /// item_0000000005. The pass and the status point have one picture each and ignore the id. An
    /// unknown or null category gives null without a load.
    /// </summary>
    public Task<Sprite?> GetRewardSpriteTask(string? rewardItemCategory, long itemId, CancellationToken ct) =>
        rewardItemCategory switch
        {
            "MEDAL" => Sprite($"SeasonPassReward/icon_medal_{itemId:D2}", ct),
            "SEASON_PASS" => Sprite("SeasonPassReward/Season_pass_Icon", ct),
            "SHIP_SKIN" => GetBoatSelectSprite((int)itemId, ct),
            "STATUS_POINT" => Sprite("SeasonPassReward/status_point", ct),
            "ITEM" => GetItemSprite(itemId, ct),
            "AVATAR_ITEM" => GetRewardItemSprite((int)itemId, ct),
            _ => Task.FromResult<Sprite?>(null),
        };

    /// <summary>Null also when the face takes too long: no battle waits for it.</summary>
    public Task<Sprite?> LoadAvatarIcon(string id, int size, CancellationToken ct)
    {
        // The time limit spans the whole of Load, both the fetch and the making of the sprite.
        return Load().NullOnTimeout(ct);

        async Task<Sprite?> Load() => DownloadImageManager.SpriteOf(await networkImages.GetProfileImageCacheAsync(id, size, ct));
    }

    public void Dispose()
    {
        foreach (var parent in (SceneObject?[])[ScreenParentObject, InternalParentObject])
            if (parent != null)
                parent.Destroy();
        // The setters accept null, since Named skips the rename. Later calls to
        // InstantiatePrefabToScreen or InstantiatePrefabToInternal then return null.
        ScreenParentObject = null;
        InternalParentObject = null;
        OnError = null;
    }

    private static SceneObject? Named(SceneObject? parent, string name)
    {
        if (parent != null)
            parent.Name = name;
        return parent;
    }

    private Task<Sprite?> Sprite(string path, CancellationToken ct) => LoadAdditionalAssets<Sprite>($"Sprites/{path}.png", ct);

    private async Task<SceneObject?> Instantiate(string path, SceneObject? parent, CancellationToken ct)
    {
        var template = await LoadAssets<ObjectTemplate>(path, ct);
        // Cancellation during the load must not leave an instance behind, so it is checked before
        // one is made.
        ct.ThrowIfCancellationRequested();
        // The parent is checked after the load, so without one the template is loaded but no
        // instance is made.
        if (template == null || parent == null)
            return null;
        var instance = resources.InstantiatePrefab(template)!;
        // Under a parent with a rect the instance keeps its local placement, so it is laid out
        // relative to that parent; elsewhere it keeps its place in the world.
        instance.SetParent(parent, parent.HasRect ? Keep.Local : Keep.World);
        // The caller must activate the instance once it is set up.
        instance.Active = false;
        return instance;
    }
}
