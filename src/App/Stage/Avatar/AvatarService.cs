namespace Tesmira.Features;

/// <summary>Tells everybody when an avatar on stage has loaded, and unloads unused assets now and then.</summary>
public sealed class AvatarService
{
    /// <summary>Assets that are no longer used are unloaded each time this many avatars have loaded.</summary>
    private const int LoadsBetweenUnloads = 10;

    // One for each avatar on the common stage, by AvatarType.
    private readonly ReactiveProperty<bool>[] _loading = [new(), new(), new(), new(), new()];
    private readonly Subject<Unit>[] _reloaded = [new(), new(), new(), new(), new()];
    private readonly ReactiveProperty<bool> _remote0BackgroundConstructed = new();
    private int _countTotalLoad;
    public Observable<Unit> LocalAvatarReloaded => ReloadedOf(AvatarType.Local);

    /// <summary>Whether the user's own avatar has been shown since the content was last replaced.</summary>
    public ReactiveProperty<bool> LocalAvatarOnceConstructed { get; } = new();

    public ReadOnlyReactiveProperty<bool> Remote0BackgroundConstructed => _remote0BackgroundConstructed;

    /// <summary>Emits each time the avatar of this type has put on a look.</summary>
    public Observable<Unit> ReloadedOf(AvatarType type) => _reloaded[(int)type];

    public void SetLoadingStatus(AvatarType type, bool isLoading)
    {
        if (!isLoading)
        {
            _countTotalLoad++;
            if (_countTotalLoad % LoadsBetweenUnloads == 0)
                UnifiedAssetBundleMemoryUnLoader.Shared.UnloadUnusedAssets();
        }
        if (type != AvatarType.Other)
            _loading[(int)type].Value = isLoading;
    }

    public void RelayAvatarReloaded(AvatarType type)
    {
        if (type != AvatarType.Other)
            _reloaded[(int)type].OnNext(Unit.Default);
    }

    public void UpdateRemote0BackgroundConstructionStatus(bool value) => _remote0BackgroundConstructed.Value = value;
}
