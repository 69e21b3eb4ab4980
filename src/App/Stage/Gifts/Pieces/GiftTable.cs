namespace Tesmira.Features;

/// <summary>The surface on which falling gifts pile up. A cloud as wide as they need keeps them from lying on thin air.</summary>
public sealed class GiftTable : Component
{
    /// <summary>The cloud's width at full size.</summary>
    private const float CloudWidth = 0.96f;

    /// <summary>How far it reaches beyond the middle of the outermost gifts.</summary>
    private const float Margin = 0.16f;

    /// <summary>The part of the way that it would cover in a second at its first speed.</summary>
    private const float Pace = 8;

    private const float MinScale = 0.01f;

    private readonly AssetBundleMemoryUnLoader _unLoader = new();

    [Authored]
    private readonly GiftManager _giftManager;

    private SceneObject? _cloud;
    private bool _isInUse;

    protected override void OnUpdate()
    {
        var gifts = _giftManager.FindGiftsOnTable();
        if (gifts is not null && !_isInUse && _cloud == null)
            LoadCloudAsync().Forget();
        _isInUse = gifts is not null;
        if (_cloud != null)
            Fit(_cloud, gifts);
    }

    protected override void OnDestroy() => _unLoader.Dispose();

    private void Fit(SceneObject cloud, (Vector3 Min, Vector3 Max)? gifts)
    {
        var step = 1 - MathF.Exp(-Pace * App.Time.Delta);
        var scale = 0f;
        if (gifts is var (min, max))
        {
            scale = Math.Min((max.X - min.X + 2 * Margin) / CloudWidth, 1);
            var middle = Vector3.Transform((min + max) / 2, Owner.WorldToLocal);
            // At full size it reaches from the avatar to the front of the table.
            var position = new Vector3(middle.X, 0, middle.Z * (1 - scale));
            cloud.LocalPosition = cloud.LocalScale.X > MinScale ? Vector3.Lerp(cloud.LocalPosition, position, step) : position;
        }
        cloud.LocalScale = Vector3.Lerp(cloud.LocalScale, new Vector3(scale), step);
        if (gifts is null && cloud.LocalScale.X < MinScale)
            cloud.Destroy();
    }

    private async Task LoadCloudAsync()
    {
        var template = await MyResources.LoadAssetBundleAsync<ObjectTemplate>(
            $"{MyResources.Root}Prefabs/GiftTable/Cloud.prefab",
            _unLoader,
            Lifetime
        );
        if (template != null && _cloud == null)
            _cloud = template.Create(Owner);
    }
}
