namespace Tesmira.Features;

/// <summary>The base of a game's own loader.</summary>
public abstract class ResourcesLoaderBase : Component
{
    [Inject]
    protected MultiGameResourceManager MultiGameResourceManager { get; private set; }

    /// <summary>Returns an inactive copy, which the caller activates, or null when the template is missing.</summary>
    public virtual async Task<SceneObject?> InstantiatePrefab(
        string serviceName,
        string prefabPath,
        SceneObject? parentObject,
        CancellationToken cancel
    )
    {
        var copy = await MultiGameResourceManager.LoadAndInstantiatePrefabAsync(serviceName, $"Prefabs/{prefabPath}.prefab", cancel, parentObject);
        if (copy != null)
            copy.Active = false;
        return copy;
    }

    public virtual Task<T?> LoadAssets<T>(string serviceName, string path, CancellationToken cancel)
        where T : EngineObject => MultiGameResourceManager.LoadAssetAsync<T>(serviceName, path, cancel);
}
