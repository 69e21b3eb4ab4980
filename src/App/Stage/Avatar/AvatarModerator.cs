namespace Tesmira.Features;

/// <summary>
/// One avatar on stage. It loads looks, follows its source, and can be locked by code that works on it. Of several loads the
/// newest wins.
/// </summary>
public sealed partial class AvatarModerator : Component
{
    private readonly BooleanCounter _isLocked = new();
    private readonly BooleanCounter _isLoading = new();

    [Authored]
    private readonly AvatarLoader _loader;

    [Authored]
    private readonly AvatarController _controller;

    [Inject]
    private readonly AvatarRepository _avatarRepository;

    [Inject]
    private readonly UserAvatarService _userAvatarService;

    [Inject]
    private readonly PartsMasterService _partsMasterService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    public AvatarLoader Loader => _loader;
    public AvatarController Controller => _controller;
    public ICharacterView? CharacterView => Loader.CharacterView;

    /// <summary>The body that was shown last.</summary>
    public Original Original { get; private set; }

    public AvatarType AvatarType => Loader.AvatarType;

    /// <summary>While this is true, what the source asks for is held back until the avatar is unlocked.</summary>
    public ReadOnlyReactiveProperty<bool> IsLocked => _isLocked.Value;

    public ReadOnlyReactiveProperty<bool> IsLoading => _isLoading.Value;

    /// <summary>Emits for each character that was built, when it already follows the source.</summary>
    public Observable<Original> OnAvatarConstructed => Loader.OnAvatarConstructed;

    public Observable<Unit> OnBeforeAvatarDeconstruct => Loader.OnBeforeAvatarDeconstruct;

    public Observable<Unit> OnAvatarEnableAsObservable() => Loader.AvatarParts.Activated;

    public Observable<Unit> OnAvatarDisableAsObservable() => Loader.AvatarParts.Deactivated;

    public void SetVisibility(bool visible) => Loader.SetVisibility(visible);

    /// <summary>Shows backgrounds and floors elsewhere than on the common stage; null returns them there.</summary>
    public void SetAvatarBackground(IAvatarBackground? background) => Loader.SetAvatarBackground(background);

    /// <summary>Sets whose avatar it is.</summary>
    public void ChangeOwner(string ownerPumloId) => Controller.PumloId = ownerPumloId;

    /// <summary>Takes the lock once no load runs and it is free; disposing the result releases it.</summary>
    public async Task<IDisposable> LockAsync(CancellationToken cancellationToken)
    {
        await App.Frame.Until(() => !_isLoading.Value.CurrentValue && !_isLocked.Value.CurrentValue, cancellationToken);
        return _isLocked.Increment();
    }

    /// <summary>Resets all rotations of the avatar, so that it faces the front.</summary>
    public void ResetRotation()
    {
        Owner.LocalRotation = Quaternion.Identity;
        Loader.AvatarParts.LocalRotation = Quaternion.Identity;
        CharacterView?.Transform.LocalRotation = Quaternion.Identity;
        if (Controller.Initialized.CurrentValue)
            Controller.RootRotY = 0;
        _source?.ResetRotation();
    }

    /// <summary>Back to the middle, also in the middle of a walk to another place.</summary>
    public void ResetPositionAndRotation()
    {
        Owner.KillTweens();
        Owner.LocalPosition = Vector3.Zero;
        ResetRotation();
    }

    /// <summary>Removes character, owner and source, so that this place on stage is free for another user.</summary>
    public void Release()
    {
        SetSource(null);
        _isLocked.Reset();
        CancelLoading();
        _wornLook = null;
        _isMissing.Value = false;
        ChangeOwner("");
        Controller.OwnSpace = OwnSpace.Free;
        _isLoading.Reset();
        Loader.ReleaseAvatar();
        ResetPositionAndRotation();
    }

    protected override void OnCreate()
    {
        Loader.OnAvatarConstructed.Subscribe(StartMoving).AddTo(this);
        Loader.OnBeforeAvatarDeconstruct.Subscribe(_ => Controller.DeInit()).AddTo(this);
        IsLoading.CombineLatest(IsMissing, static (isLoading, isMissing) => isLoading || isMissing).Subscribe(ShowLoadEffect).AddTo(this);
    }

    protected override void OnDestroy()
    {
        SetSource(null);
        CancelLoading();
    }

    private void ShowLoadEffect(bool isAwaited)
    {
        if (isAwaited)
            Loader.ShowLoadEffectIfNeeded();
        else
            Loader.HideLoadEffectIfNeeded();
    }

    private void StartMoving(Original original)
    {
        Controller.Init(original);
        Original = original;
        if (_source is { } source)
        {
            Controller.RootRotY = source.AvatarRotationY.CurrentValue;
            UpdateFacial(source.FaceMotion.CurrentValue);
            UpdateFullBodyMode();
        }
        Controller.ApplyHeelSoleDirect();
        Controller.ApplyFacialDirect();
        CharacterView?.WarmUpDynamics();
    }

    /// <summary>Makes avatars for features that need their own. They belong to the caller, who destroys their objects.</summary>
    public sealed class Factory : Factory<AvatarModerator>;
}
