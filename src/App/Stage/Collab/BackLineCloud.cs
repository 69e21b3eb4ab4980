namespace Tesmira.Features;

/// <summary>The cloud on which somebody in the back line stands, to see over those in front. Games put everybody on the floor.</summary>
public sealed class BackLineCloud : Component
{
    private const float Size = 0.75f;
    private const float MinHeight = 0.1f;

    /// <summary>Of the cloud's middle, in front of its origin.</summary>
    private const float Depth = 0.33f;

    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    private SceneObject? _cloud;
    private bool _isRequested;

    /// <summary>Most people never stand there, so the cloud is loaded for the first who does.</summary>
    protected override void OnLate()
    {
        var isNeeded = Owner.Position.Y > MinHeight;
        if (_cloud != null)
            _cloud.Active = isNeeded;
        else if (isNeeded && !_isRequested)
            LoadAsync(Lifetime).Forget();
    }

    protected override void OnDestroy() => _unLoader.Dispose();

    private async Task LoadAsync(CancellationToken cancel)
    {
        _isRequested = true;
        var template = await MyResources.LoadAssetBundleAsync<ObjectTemplate>($"{MyResources.Root}Prefabs/GiftTable/Cloud.prefab", _unLoader, cancel);
        if (template == null)
            return;
        _cloud = template.Create(Owner);
        _cloud.SetLayerRecursively(Owner.Layer);
        _cloud.LocalScale = new Vector3(Size);
        _cloud.LocalPosition = new Vector3(0, 0, -Depth * Size);
    }
}
