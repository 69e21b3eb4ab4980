namespace Tesmira.Features;

/// <summary>Loads a game's own assets, and unloads them when the game ends. What is missing loads as null.</summary>
public sealed class MultiGameResourceManager(Container container) : IDisposable
{
    private readonly AssetBundleMemoryUnLoader _unLoader = new();

    public Task<T?> LoadAssetAsync<T>(string serviceName, string path, CancellationToken cancellationToken)
        where T : EngineObject => MyResources.LoadMultiGameAssetAsync<T>(serviceName, path, _unLoader, cancellationToken);

    /// <summary>For essential assets: retries until the asset has loaded. Null only if the game doesn't have it.</summary>
    public Task<T?> LoadWithEndlessRetryAsync<T>(string serviceName, string path, CancellationToken cancellationToken)
        where T : EngineObject =>
        MyResources.LoadWithEndlessRetryAsync<T>(MultiGameResources.PathOf(serviceName, path), _unLoader, cancellationToken);

    public async Task<SceneObject?> LoadAndInstantiatePrefabAsync(
        string serviceName,
        string path,
        CancellationToken cancellationToken,
        SceneObject? parent = null
    )
    {
        var template = await LoadAssetAsync<ObjectTemplate>(serviceName, path, cancellationToken);
        cancellationToken.ThrowIfCancellationRequested();
        return InstantiatePrefab(template, parent);
    }

    public SceneObject? InstantiatePrefab(ObjectTemplate? template, SceneObject? parent = null) =>
        template == null ? null : container.Instantiate(template, parent);

    public Task<AnimationParameter?> LoadAnimationAsync(int id, CancellationToken cancellationToken) =>
        MyResources.LoadMultiGameAnimationAsync(id, _unLoader, cancellationToken);

    public void Dispose() => _unLoader.UnloadAll();
}
