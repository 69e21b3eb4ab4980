namespace Tesmira.Features;

/// <summary>
/// Brings guests on stage and off again, moves the owner aside for them, and lets games place everybody. All of these changes run one after
/// the other, in a queue; only the camera moves at once.
/// </summary>
/// <param name="avatarPresenter">The component above the avatars of the owner and all guests.</param>
/// <param name="localSource">Moves the user's own avatar when they are a guest.</param>
/// <param name="newCollabAngleForView">Whether an owner without guests stays in the middle instead of standing aside.</param>
public sealed partial class CollabHelper(Component avatarPresenter, CameraZoomer cameraZoomer, IAvatarSource localSource, bool newCollabAngleForView)
{
    private const int PlaceCount = 4;
    private const int FirstOfBackLine = 2;

    /// <summary>The back line stands higher, or the front row would hide it.</summary>
    private const float BackY = 0.4f;

    /// <summary>How far from the middle the back line may stand, for each width of a narrow picture. Farther out, whoever zooms in would lose them.</summary>
    private const float BackXOfWidth = 0.34f;
    private const float MaxBackX = 0.7f;

    /// <summary>Nearer to the middle, the front row would hide all but their heads.</summary>
    private const float MinBackX = 0.4f;

    /// <summary>From here on the back line stands beside the front row, and needs no height to be seen.</summary>
    private const float BesideFrontX = 0.5f;

    /// <summary>The back line sees over whoever would need a stool of this height, with a hat on. The tall need lower ones.</summary>
    private const float SeenOverStool = 0.18f;

    /// <summary>How much higher than a hat a top hat is.</summary>
    private const float SeenOverGift = 0.1f;

    /// <summary>By how many seconds each of the others starts an emote after the one before them. The user's own avatar answers at once.</summary>
    private const float EmoteDelay = 0.14f;

    /// <summary>An edge of the window that hasn't moved for so long has been let go.</summary>
    private static readonly TimeSpan ResizeRest = TimeSpan.FromSeconds(0.2);

    private static readonly Vector3[] Solo = new Vector3[PlaceCount];
    private static readonly Vector3[] NarrowPositions =
    [
        new(0.21f, 0, 0),
        new(-0.21f, 0, 0),
        new(MinBackX, BackY, -0.65f),
        new(-MinBackX, BackY, -0.65f),
    ];

    private static readonly Vector3[] CollabAngles = [new(0, -8, 0), new(0, 8, 0), new(0, -13, 0), new(0, 13, 0)];

    private readonly AvatarModerator _localAvatar = LoaderAndController.Create(avatarPresenter, null, AvatarType.Local).Moderator;
    private readonly AvatarModerator _remoteOwner = LoaderAndController.Create(avatarPresenter, null, AvatarType.Remote0).Moderator;
    private readonly StageCommandQueue _commands = new();
    private readonly CompositeDisposable _moderatorEvents = [];
    private (float BackX, Vector3[] Positions) _collab = (float.NaN, []);
    private IReadOnlyList<Vector3>? _customPositions;
    private IReadOnlyList<Vector3>? _customAngles;
    private string _mePumloId = "";
    private AvatarLayout? _layout;
    private AvatarLayout? _soloLayout;
    private bool _isHostSlided;

    /// <summary>Whether the next guests appear without an entry, because they were there before the user joined the live.</summary>
    private bool _skipEntryAnimation;
    private bool _forceSkipEntryExitAnimation;
    private bool _isUseRootRotAvatarParts;

    /// <summary>Games listen to this, but it never emits: nobody falls from this stage.</summary>
    public Observable<Unit> OnAvatarFalls => Observable.Never<Unit>();

    /// <summary>Whose live this is, and off air the user. The layout of a live without guests doesn't tell that to those who watch.</summary>
    public AvatarModerator Owner => _remoteOwner.CharacterView is null ? _localAvatar : _remoteOwner;

    /// <summary>Whether everybody is there and stands in their position.</summary>
    public bool IsSettled => _commands.IsIdle;

    /// <summary>Where the owner and the guests stand, in this order, or will when they have come to rest.</summary>
    public IReadOnlyList<Vector3> Positions => _customPositions ?? (StandsAside ? CollabPositions : Solo);

    /// <summary>Asked for in each frame, so they are kept until the back line moves.</summary>
    private Vector3[] CollabPositions
    {
        get
        {
            if (_collab.BackX != BackX)
                _collab = (BackX, [.. Enumerable.Range(0, PlaceCount).Select(PositionOf)]);
            return _collab.Positions;
        }
    }

    /// <summary>How far from the middle the back line stands: the wider the picture, the farther it looks past the front row.</summary>
    private static float BackX => Math.Clamp(BackXOfWidth * StageLens.Wideness, MinBackX, MaxBackX);

    private static bool IsBackLineBeside => BackX > BesideFrontX;

    private bool StandsAside => !newCollabAngleForView || _layout?.IsCollab == true;
    private IReadOnlyList<Vector3> Angles => _customAngles ?? (StandsAside ? CollabAngles : Solo);

    /// <summary>Starts over, with the user alone in the middle of the stage.</summary>
    public void Setup(string mePumloId)
    {
        _mePumloId = mePumloId;
        _commands.Reset();
        _moderatorEvents.Clear();
        // When the program quits, objects of the stage still raise events as they are destroyed. These must not start anything.
        App.Lifecycle.Quitting.Subscribe(_ => _commands.Close()).AddTo(_moderatorEvents);
        var hats = App
            .Frame.Watch(() => (IsBehindGift(FirstOfBackLine), IsBehindGift(FirstOfBackLine + 1)))
            .Skip(1)
            .Where(_ => _customPositions is null);
        App.Frame.Watch(static () => BackX)
            .Skip(1)
            .Debounce(ResizeRest)
            .AsUnitObservable()
            .Merge(hats.AsUnitObservable())
            .Subscribe(_ =>
                _commands.Enqueue(cancel => UpdateTransformsAsync(_customPositions, _customAngles, SecondsToCustomPlace, ignorePosY: false, cancel))
            )
            .AddTo(_moderatorEvents);
        AvatarLayout.ClearRemote0123(avatarPresenter);
        _localAvatar.ResetPositionAndRotation();
        _localAvatar.Controller.SetCollabModeEnabled(false);
        _localAvatar.Controller.OwnSpace = OwnSpace.Free;
        _layout = null;
        _soloLayout = null;
        _customPositions = null;
        _customAngles = null;
        _isHostSlided = false;
        _skipEntryAnimation = true;
    }

    /// <summary>From where to where the owner and their guests stand beside each other, as a camera sees it from this far before the front row.</summary>
    public static (float Left, float Right) GetRow(int guests, float cameraDistance)
    {
        var left = 0f;
        var right = 0f;
        for (var i = 0; i < Math.Min(guests + 1, PlaceCount); i++)
        {
            var position = PositionOf(i);
            var x = -position.X * cameraDistance / (cameraDistance - position.Z);
            left = Math.Min(left, x);
            right = Math.Max(right, x);
        }
        return (left, right);
    }

    public AvatarLayout GetAvatarLayout()
    {
        if (_layout is not null)
            return _layout;
        _soloLayout ??= new AvatarLayout(avatarPresenter, _mePumloId, _mePumloId, null);
        return _soloLayout;
    }

    public void Update(string mediaOwnerPumloId, IReadOnlyList<CollabUser> collabUsers) =>
        _commands.Enqueue(cancel => UpdateAsync(mediaOwnerPumloId, collabUsers, cancel), isLayout: true);

    /// <summary>All guests leave.</summary>
    public void Clear(bool isOnAir) => _commands.Enqueue(cancel => ClearAsync(isOnAir, cancel), isLayout: true);

    /// <param name="positions">One for each avatar, or null for the usual ones. The same goes for the angles.</param>
    /// <param name="ignorePosY">Everybody keeps their height.</param>
    public void SetCustomTransforms(IReadOnlyList<Vector3>? positions, IReadOnlyList<Vector3>? eulerAngles, float duration, bool ignorePosY) =>
        _commands.Enqueue(cancel => UpdateTransformsAsync(positions, eulerAngles, duration, ignorePosY, cancel));

    /// <summary>Restores the usual positions and heights: games put everybody on the floor, where the front row hides the back line.</summary>
    public void ResetCustomTransforms(float duration) => SetCustomTransforms(null, null, duration, ignorePosY: false);

    /// <summary>Keeps the stage as it is, from when this completes until the result is disposed.</summary>
    public Task<IDisposable> LockAsync(CancellationToken cancellationToken) => _commands.LockAsync(cancellationToken);

    public void SetEnableSkipEntryAnimation(bool skip) => _forceSkipEntryExitAnimation = skip;

    /// <summary>Applies angles to the parts below each avatar's object, instead of to the object itself.</summary>
    public void SetUseRootRotAvatarParts(bool isUseRootRotAvatarParts) => _isUseRootRotAvatarParts = isUseRootRotAvatarParts;

    public void SetCameraPosition(Vector3 position, float tweenDuration) => cameraZoomer.SetCameraPosition(position, tweenDuration);

    public void SetCameraZoomerEnable(bool enable) => cameraZoomer.Enabled = enable;

    public TransformGesture GetGesture() => cameraZoomer.Gesture;

    public void ResetCameraToCollabDefault(float seconds = 0.5f)
    {
        if (newCollabAngleForView)
            cameraZoomer.SetCameraPosition(cameraZoomer.PresetView.Place, seconds);
        else
            cameraZoomer.TweenCollabInitial(0.2f, 0.8f, seconds);
    }

    private static Vector3 PositionOf(int index)
    {
        var narrow = NarrowPositions[index];
        if (index < FirstOfBackLine)
            return narrow;
        var x = MathF.CopySign(BackX, narrow.X);
        return IsBackLineBeside ? new Vector3(x, 0.2f, -0.4f) : narrow with { X = x };
    }

    private static IEnumerable<int> GuestsOf(AvatarLayout layout) =>
        Enumerable.Range(1, PlaceCount - 1).Where(i => !string.IsNullOrEmpty(layout.Get(i).PumloId));

    private async Task UpdateAsync(string owner, IReadOnlyList<CollabUser> guests, CancellationToken cancel)
    {
        var immediate = _forceSkipEntryExitAnimation || (_skipEntryAnimation && _mePumloId != owner);
        _skipEntryAnimation = false;
        var next = new AvatarLayout(avatarPresenter, _mePumloId, owner, guests);
        if (_layout is { } before)
            await Task.WhenAll(
                GuestsOf(before).Where(i => before.Get(i).PumloId != next.Get(i).PumloId).Select(i => LeaveAsync(before.Get(i).Moderator, cancel))
            );
        else
            SetupEvents(next);
        cancel.ThrowIfCancellationRequested();
        _layout = next;
        ShareSpace(next);
        var host = next.Get(0).Moderator;
        var slide = StandsAside || _customPositions is not null ? SlideAsideAsync(next, immediate, cancel) : SlideBackAsync(host, cancel);
        var entries = GuestsOf(next)
            .Where(i => next.Get(i).Controller.PumloId != next.Get(i).PumloId)
            .Select(i => EnterAsync(next.Get(i), i, immediate, cancel));
        try
        {
            await Task.WhenAll([slide, .. entries]);
        }
        finally
        {
            // Also when an avatar has failed to load: the others still have to get to their positions.
            if (!cancel.IsCancellationRequested)
                next.UpdateTransforms(Positions, Angles, ignorePosY: true, _isUseRootRotAvatarParts);
        }
    }

    private async Task ClearAsync(bool isOnAir, CancellationToken cancel)
    {
        _skipEntryAnimation &= !isOnAir;
        if (_layout is not { } layout || !(_isHostSlided || GuestsOf(layout).Any()))
            return;
        var host = layout.Get(0).Moderator;
        await Task.WhenAll([SlideBackAsync(host, cancel), .. GuestsOf(layout).Select(i => LeaveAsync(layout.Get(i).Moderator, cancel))]);
        host.Owner.LocalRotation = Quaternion.Identity;
        for (var i = 1; i < PlaceCount; i++)
            layout.Get(i).PumloId = "";
        ShareSpace(layout);
    }

    private async Task UpdateTransformsAsync(
        IReadOnlyList<Vector3>? positions,
        IReadOnlyList<Vector3>? angles,
        float duration,
        bool ignorePosY,
        CancellationToken cancel
    )
    {
        _customPositions = positions;
        _customAngles = angles;
        if (_layout is null)
            return;
        ShareSpace(_layout);
        Vector3[] targets = [.. Positions.Select((position, i) => position with { Y = HeightOf(_layout.Get(i), i) })];
        if (MathF.Abs(duration) <= 0.001f)
        {
            _layout.UpdateTransforms(targets, Angles, ignorePosY, _isUseRootRotAvatarParts);
            return;
        }
        _layout.UpdateTransformsWithTween(targets, Angles, duration, ignorePosY, _isUseRootRotAvatarParts);
        await App.Frame.Delay(duration, cancel);
    }

    /// <summary>Tells everybody on stage where their neighbours stand.</summary>
    private void ShareSpace(AvatarLayout layout)
    {
        var positions = _customPositions ?? CollabPositions;
        int[] present = [0, .. GuestsOf(layout)];
        foreach (var i in present)
            layout.Get(i).Controller.OwnSpace = OwnSpace.Among(
                [.. present.Where(other => other != i).Select(other => positions[other])],
                positions[i]
            );
    }

    /// <summary>Each change of look creates a new character, which has to be set up for its position again.</summary>
    private void SetupEvents(AvatarLayout layout)
    {
        for (var i = 0; i < PlaceCount; i++)
        {
            var slot = layout.Get(i);
            var index = i;
            var isBackLine = i >= FirstOfBackLine;
            slot.Moderator.OnAvatarConstructed.Subscribe(_ =>
                {
                    slot.Controller.IsBackLine = isBackLine;
                    slot.Controller.SetCollabModeEnabled(_layout?.IsCollab == true);
                    // A look may come after its guest was placed, and only now is the stool's height known.
                    var behind = isBackLine ? index : index + FirstOfBackLine;
                    if (_customPositions is null)
                        ApplyHeight(layout.Get(behind), behind);
                })
                .AddTo(_moderatorEvents);
        }
    }
}
