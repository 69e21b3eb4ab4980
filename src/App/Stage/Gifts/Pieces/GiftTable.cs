namespace Tesmira.Features;

/// <summary>The surface on which falling gifts pile up. While any lie on it, it shows a cloud, so that they do not lie on thin air.</summary>
public sealed class GiftTable : Component
{
    private const float CloudScaleSeconds = 0.4f;

    private readonly AssetBundleMemoryUnLoader _unLoader = new();

    [Authored]
    private readonly GiftManager _giftManager;

    private SceneObject? _cloud;
    private bool _isShown;

    protected override void OnUpdate()
    {
        if (_isShown == _giftManager.IsTableInUse)
            return;
        _isShown = !_isShown;
        if (_isShown)
            ShowCloudAsync().Forget();
        else if (_cloud != null)
        {
            var cloud = _cloud;
            cloud.KillTweens();
            cloud.ScaleTo(Vector3.Zero, CloudScaleSeconds).With(Ease.InBack).Then(() => cloud.Destroy());
            _cloud = null;
        }
    }

    protected override void OnDestroy() => _unLoader.Dispose();

    private async Task ShowCloudAsync()
    {
        var template = await MyResources.LoadAssetBundleAsync<ObjectTemplate>(
            $"{MyResources.Root}Prefabs/GiftTable/Cloud.prefab",
            _unLoader,
            Lifetime
        );
        if (template == null || !_isShown || _cloud != null)
            return;
        _cloud = template.Create(Owner);
        _cloud.ScaleTo(Vector3.One, CloudScaleSeconds).With(Ease.OutBack);
    }
}
