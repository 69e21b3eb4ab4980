namespace Tesmira.Features;

/// <summary>
/// The surface on which falling gifts pile up. A cloud as wide as they need keeps them from lying on thin air, also in worlds, where they are held
/// before the owner's chest.
/// </summary>
public sealed class GiftTable : Component
{
    /// <summary>The cloud's width at full size.</summary>
    private const float CloudWidth = 0.96f;

    /// <summary>A wide cloud is no thicker than this part of its full size, for the chat begins below it.</summary>
    private const float MaxThickness = 0.7f;

    /// <summary>How far it reaches beyond the middle of the outermost gifts.</summary>
    private const float Margin = 0.16f;

    /// <summary>From its origin to the middle of its depth.</summary>
    private const float CloudDepth = 0.35f;

    /// <summary>From the middle of a gift to its lower end.</summary>
    private const float GiftRadius = 0.05f;

    /// <summary>How high above the table a gift is when its cloud begins to form: half a second before it lands.</summary>
    private const float Reach = 0.5f;
    private const float SecondsToFit = 0.4f;
    private static readonly TimeSpan LookInterval = TimeSpan.FromSeconds(0.1);

    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    private readonly AsyncLock _loading = new();

    [Authored]
    private readonly GiftManager _giftManager;

    private (Vector3 Min, Vector3 Max, bool StayPut)? _gifts;
    private SceneObject? _cloud;

    /// <summary>Where the cloud ends below, in render pixels. Null while none is in the picture.</summary>
    public float? LowerEdge
    {
        get
        {
            if (_cloud == null || !_cloud.ActiveInScene || FacesOnScreen.CameraOf(_cloud) is not { } camera)
                return null;
            var box = Bounds.Of(_cloud);
            return camera.IsInPicture(camera.ToScreen(box.Center)) ? camera.ToScreen(box.Center with { Y = box.Min.Y }).Y : null;
        }
    }

    protected override void OnStart() =>
        Observable
            .Interval(LookInterval)
            .Select(_ => _giftManager.FindGiftsOnTable(Owner.Position.Y + Reach))
            .DistinctUntilChanged()
            .Subscribe(gifts =>
            {
                _gifts = gifts;
                if (_cloud != null)
                    Fit(_cloud);
                else if (gifts is not null)
                    _loading.TryRunAsync(LoadCloudAsync, Lifetime).Forget();
            })
            .AddTo(this);

    protected override void OnDestroy() => _unLoader.Dispose();

    private void Fit(SceneObject cloud, bool isNew = false)
    {
        cloud.KillTweens();
        if (_gifts is not var (min, max, stayPut))
        {
            cloud.ScaleTo(Vector3.Zero, SecondsToFit).Then(() => cloud.Destroy());
            return;
        }
        var scale = Math.Min((max.X - min.X + 2 * Margin) / CloudWidth, 1);
        if (stayPut)
            cloud.SetParent(Owner.Parent, Keep.World);
        else
            _giftManager.BesideOwner.Take(cloud, Keep.World);
        var middle = Vector3.Transform((min + max) / 2, cloud.Parent!.WorldToLocal);
        // At full size it reaches from the avatar to the front of the table.
        var position = new Vector3(middle.X, Owner.LocalPosition.Y, middle.Z * (1 - scale));
        if (_giftManager.IsRigidbodyStopYPositionAvailable)
        {
            var below = ((min + max) / 2) with { Y = Math.Min(min.Y, _giftManager.HostChest.Y) - GiftRadius };
            position = Vector3.Transform(below, cloud.Parent.WorldToLocal) - CloudDepth * scale * Vector3.UnitZ;
        }
        cloud.LocalRotation = Quaternion.Identity;
        cloud.MoveTo(position, isNew ? 0 : SecondsToFit);
        cloud.ScaleTo(new Vector3(scale, Math.Min(scale, MaxThickness), scale), SecondsToFit);
    }

    private async Task LoadCloudAsync(CancellationToken cancel)
    {
        var template = await MyResources.LoadAssetBundleAsync<ObjectTemplate>($"{MyResources.Root}Prefabs/GiftTable/Cloud.prefab", _unLoader, cancel);
        if (template == null || _gifts is null)
            return;
        _cloud = template.Create(Owner);
        Fit(_cloud, isNew: true);
    }
}
