namespace Tesmira.Worlds;

/// <summary>The areas of a stage between which players warp. Only one is visible at a time.</summary>
public sealed class WorldWarpController : Component
{
    /// <summary>After this time the player is moved even if the fade-out hasn't ended.</summary>
    private const float MaxFadeSeconds = 5;

    private readonly Subject<SceneObject> _onSetTransform = new();
    private readonly Subject<Vector2> _onSetWarpAngle = new();

    [Authored]
    private readonly List<WorldWarpComponent> _warpComponents = [];

    [Authored]
    private readonly TransitionBase _transition;

    /// <summary>The seconds of each fade. One second unless it is above 0.</summary>
    [Authored]
    private readonly float _transitionDuration = -1;

    private bool _isLeaving;

    public int WarpComponentsLength => _warpComponents.Count;

    /// <summary>Whether the user has an avatar. Without one, they follow the owner from area to area.</summary>
    public bool IsMyAvatarCreate { get; set; }

    public int CurrentEnableAreaIndex { get; set; }
    public int OwnerEnableAreaIndex { get; set; }
    public bool IsWarping { get; private set; }

    /// <summary>Emits the point at which the player arrives.</summary>
    public Observable<SceneObject> OnSetTransformAsObservable => _onSetTransform;

    /// <summary>Emits the camera's angle on arrival.</summary>
    public Observable<Vector2> OnSetWarpAsObservable => _onSetWarpAngle;

    private float FadeSeconds => _transitionDuration > 0 ? _transitionDuration : 1;

    public bool HasArea(int index) => index >= 0 && index < _warpComponents.Count;

    public WorldWarpComponent? GetTargetWarpComponent(int index) => HasArea(index) ? _warpComponents[index] : null;

    public int IndexOf(WorldWarpComponent area) => _warpComponents.IndexOf(area);

    public void SetEnableInitialArea() => SetEnableArea(0);

    /// <summary>Call it when a player returns to a spawn point. Does nothing during the fade-out of a warp, which will move them anyway.</summary>
    public void ReturnToInitialArea(WorldPlayer player)
    {
        if (_isLeaving)
            return;
        player.WarpComponentIndex = 0;
        SetEnableInitialArea();
    }

    /// <summary>An index outside the list changes nothing.</summary>
    public void SetEnableArea(int currentIndex)
    {
        if (GetTargetWarpComponent(currentIndex) is not { } current)
            return;
        CurrentEnableAreaIndex = currentIndex;
        foreach (var area in _warpComponents)
            if (area != current)
                area.SetEnableActivateTarget(false);
        current.SetEnableActivateTarget(true);
    }

    /// <summary>Fades out, moves the player, pauses, and fades in again.</summary>
    /// <param name="onArrival">May place the player elsewhere in the area, before anybody has seen them where all arrive.</param>
    /// <param name="isForWatching">The user has no avatar. One that comes meanwhile stays where everybody arrives.</param>
    public async Task WarpAsync(
        int warpIndex,
        float pauseSeconds,
        CancellationToken cancellationToken,
        Action? onArrival = null,
        bool isForWatching = false
    )
    {
        try
        {
            await DoWarpAsync(warpIndex, cancellationToken, isForWatching);
            onArrival?.Invoke();
            await App.Frame.Delay(pauseSeconds, cancellationToken);
        }
        finally
        {
            // Also after a warp that fails halfway: otherwise every gate would stay closed, and the picture covered.
            _isLeaving = false;
            await EndWarpAsync(Lifetime);
        }
    }

    public async Task DoWarpAsync(int warpIndex, CancellationToken cancellationToken, bool isForWatching = false)
    {
        if (GetTargetWarpComponent(warpIndex) is not { } area)
            return;
        IsWarping = true;
        _isLeaving = true;
        await _transition.FadeOutAsync(null, cancellationToken, FadeSeconds).Within(MaxFadeSeconds, Lifetime);
        _isLeaving = false;
        if (isForWatching && IsMyAvatarCreate)
        {
            SetEnableInitialArea();
            return;
        }
        SetEnableArea(warpIndex);
        _onSetTransform.OnNext(area.Owner);
        if (area.WarpAngle != Vector2.Zero)
            _onSetWarpAngle.OnNext(area.WarpAngle);
    }

    public async Task EndWarpAsync(CancellationToken cancellationToken)
    {
        try
        {
            await _transition.FadeInAsync(null, cancellationToken, FadeSeconds);
        }
        finally
        {
            IsWarping = false;
        }
    }

    protected override void OnCreate() => SetEnableInitialArea();
}

/// <summary>An area; its object is where players arrive.</summary>
public sealed class WorldWarpComponent : Component
{
    /// <summary>Visible only while this is the current area.</summary>
    [Authored]
    private readonly List<SceneObject> _activateTargets = [];

    /// <summary>Hidden on arrival.</summary>
    [Authored]
    private readonly List<SceneObject> _hideTargets = [];

    /// <summary>Zero leaves the camera as it is.</summary>
    [Authored]
    public Vector2 WarpAngle { get; private set; }

    /// <summary>The text that tells where a friend is, with their name; empty if the name alone is shown.</summary>
    [Authored]
    public string FriendIsHereKey { get; private set; } = "";

    public void SetEnableActivateTarget(bool isEnable)
    {
        _activateTargets.SetActive(isEnable);
        if (isEnable)
            _hideTargets.SetActive(false);
    }
}
