namespace Tesmira.Features;

/// <summary>Tells everybody which avatars on stage are being loaded, and when one was.</summary>
public sealed class AvatarService
{
    /// <summary>Assets that are no longer used are unloaded after every so many loads.</summary>
    private const int LoadsBetweenUnloads = 10;

    // One for each place on the common stage, by AvatarType.
    private readonly ReactiveProperty<bool>[] _loading = [new(), new(), new(), new(), new()];
    private readonly Subject<Unit>[] _reloaded = [new(), new(), new(), new(), new()];
    private readonly ReactiveProperty<bool> _remote0BackgroundConstructed = new();
    private int _countTotalLoad;
    public Observable<Unit> LocalAvatarReloaded => ReloadedOf(AvatarType.Local);

    /// <summary>Whether the user's own avatar has been shown since the content was last replaced.</summary>
    public ReactiveProperty<bool> LocalAvatarOnceConstructed { get; } = new();

    public ReadOnlyReactiveProperty<bool> Remote0BackgroundConstructed => _remote0BackgroundConstructed;

    /// <summary>Each time the avatar of that place has taken on a look.</summary>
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
