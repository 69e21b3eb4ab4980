namespace Tesmira.Features;

/// <summary>Holds the <see cref="IAvatarManager"/> of the feature that brings its own avatars; there is at most one at a time.</summary>
public sealed class AvatarManagerService(LocalMotionSyncServiceProvider localMotion)
{
    private readonly ReactiveProperty<IAvatarManager?> _currentAvatarManager = new();
    private readonly Subject<AvatarModerator> _onAvatarAdded = new();
    private IDisposable? _addedSubscription;

    public ReadOnlyReactiveProperty<IAvatarManager?> CurrentAvatarManager => _currentAvatarManager;

    /// <summary>Whether that feature's avatars replace those of the common stage.</summary>
    public ReadOnlyReactiveProperty<bool> DisableDefaultAvatarSystem => localMotion.IsActive;

    public Observable<AvatarModerator> OnAvatarAdded => _onAvatarAdded;

    /// <summary>The user's own source, for whoever shows the user's avatar.</summary>
    public IAvatarSource? LocalAvatarSource { get; set; }

    public void Setup(IAvatarSource localAvatarSource)
    {
        Reset();
        LocalAvatarSource = localAvatarSource;
    }

    /// <summary>Disposes the previous manager. Disposing the result ends the registration, but not the manager.</summary>
    public IDisposable Register(IAvatarManager avatarManager)
    {
        Reset();
        _addedSubscription = avatarManager.OnAvatarAdded.Subscribe(_onAvatarAdded.OnNext);
        _currentAvatarManager.Value = avatarManager;
        localMotion.IsActive.Value = avatarManager.DisableDefaultAvatarSystem;
        return Disposable.Create(() =>
        {
            if (_currentAvatarManager.Value == avatarManager)
                Forget();
        });
    }

    /// <summary>Disposes the manager, if there is one.</summary>
    public void Reset()
    {
        var previous = _currentAvatarManager.Value;
        Forget();
        previous?.Dispose();
    }

    public IEnumerable<AvatarModerator> GetAvatars() => _currentAvatarManager.Value?.GetAvatars() ?? [];

    /// <summary>A user's avatar, or null.</summary>
    public AvatarModerator? FindAvatar(string pumloId) => _currentAvatarManager.Value?.FindAvatar(pumloId);

    private void Forget()
    {
        _addedSubscription?.Dispose();
        _addedSubscription = null;
        localMotion.IsActive.Value = false;
        _currentAvatarManager.Value = null;
    }
}
