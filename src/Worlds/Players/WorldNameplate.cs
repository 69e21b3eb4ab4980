namespace Tesmira.Worlds;

/// <summary>
/// The name above an avatar, with a mark while its member films, and a note if the avatar can't be loaded. It uses the first text and the first image
/// below its object.
/// </summary>
public sealed class WorldNameplate : Component
{
    /// <summary>Until the avatar has loaded.</summary>
    private const float UsualHeight = 1.6f;

    /// <summary>The rate, per second, at which the name follows the head. Faster, it would bob with every step.</summary>
    private const float FollowRate = 3;

    /// <summary>Headwear that changes its height by less, in metres, is the same, and only leans with the head.</summary>
    private const float MinHeadwearChange = 0.04f;

    private static readonly TimeSpan MeasuringInterval = TimeSpan.FromSeconds(0.5);

    [Inject]
    private readonly WorldUsernameManager _usernameManager;

    [Inject]
    private readonly ShortsCameraService _shortsCameraService;

    [Inject]
    private readonly WorldCameraManager _cameraManager;

    [Inject]
    private readonly WorldNameplates _nameplates;

    private ICharacterView? _character;
    private SceneObject? _head;
    private TextGraphic? _name;

    /// <summary>From the head's bone to the top of hair, ears and hats.</summary>
    private float _headwearHeight;

    /// <summary>Of the name, where nothing raises it, as seen by the avatar.</summary>
    private Vector3 _place = UsualHeight * Vector3.UnitY;

    public bool IsShown => _name != null && _name.Owner.ActiveInScene && _name.Text != "";

    /// <summary>Its position when no other nameplate is in the way.</summary>
    public Vector3 Place => Owner.Position - Vector3.UnitY * Raise;

    /// <summary>The size of the name in metres.</summary>
    public Vector2 Size => _name!.Layout.Size * Vector3.TransformNormal(Vector3.UnitX, _name.Owner.LocalToWorld).Length();

    /// <summary><see cref="Place"/> in the camera's coordinates: right, up and forward.</summary>
    public Vector3 ViewPosition { get; set; }

    /// <summary>How many metres it hangs above <see cref="Place"/>.</summary>
    public float Raise { get; set; }

    public void Setup(
        bool isMyAvatar,
        SimpleWorldAvatarContext avatarContext,
        Observable<bool> showNamePlate,
        ShortsCameraSyncComponent cameraSyncComponent
    )
    {
        Owner.SetParent(avatarContext.Root, Keep.Local);
        avatarContext.IsLoading.Subscribe(isLoading => Follow(isLoading ? null : avatarContext.AvatarModerator.CharacterView)).AddTo(this);
        Observable.Interval(MeasuringInterval).Subscribe(_ => MeasureHeadwear()).AddTo(this);
        Owner.Get<LookAtConstraint>()?.Sources.Add(new(_cameraManager.Camera.Owner, 1));
        if (Owner.GetBelow<TextGraphic>(inactiveToo: true) is { } name)
        {
            _name = name;
            _nameplates.Add(this).AddTo(this);
            _usernameManager.SetUsernameAsync(avatarContext.Member.PumloId, name, Lifetime).Forget();
            showNamePlate
                .CombineLatest(_nameplates.NamedByMarker, (isShown, named) => isShown && named != avatarContext.Root)
                .Subscribe(isShown => name.Owner.Active = isShown)
                .AddTo(this);
        }
        if (Owner.Find("LookMissing") is { } note)
            avatarContext.AvatarModerator.IsMissing.Subscribe(isMissing => note.Active = isMissing).AddTo(this);
        if (Owner.GetBelow<Image>(inactiveToo: true) is { } mark)
            cameraSyncComponent
                .IsCapturing.CombineLatest(_shortsCameraService.IsCapturing, (theirs, own) => !isMyAvatar && theirs && !own)
                .Subscribe(isShown => mark.Owner.Active = isShown)
                .AddTo(this);
    }

    /// <summary>The head of who sits or lies isn't above their feet.</summary>
    protected override void OnLate()
    {
        if (_head != null)
            _place = Vector3.Lerp(_place, FindPlace(_head), Math.Min(1, App.Time.Delta * FollowRate));
        Owner.LocalPosition = _place;
        Owner.Position += Raise * Vector3.UnitY;
    }

    private void Follow(ICharacterView? character)
    {
        _character = character;
        _head = character.GetTransform(Bone.Head);
        MeasureHeadwear();
        if (_head != null)
            _place = FindPlace(_head);
    }

    private void MeasureHeadwear()
    {
        if (_head == null || _character.GetTopOfHeadwear() is not { } top)
            return;
        var height = top - _head.Position.Y;
        if (MathF.Abs(height - _headwearHeight) > MinHeadwearChange)
            _headwearHeight = height;
    }

    private Vector3 FindPlace(SceneObject head) => Vector3.Transform(head.Position + _headwearHeight * Vector3.UnitY, Owner.Parent!.WorldToLocal);
}
