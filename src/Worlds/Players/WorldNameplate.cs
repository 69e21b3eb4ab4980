namespace Tesmira.Worlds;

/// <summary>
/// The name above an avatar, with a mark while its member films, and a note if the avatar can't be loaded. It uses the first text and the first image
/// below its object.
/// </summary>
public sealed class WorldNameplate : Component
{
    private const float MinHeight = 1.5f;
    private const float AboveHead = 0.4f;

    [Inject]
    private readonly WorldUsernameManager _usernameManager;

    [Inject]
    private readonly ShortsCameraService _shortsCameraService;

    [Inject]
    private readonly WorldCameraManager _cameraManager;

    [Inject]
    private readonly WorldNameplates _nameplates;

    private SceneObject? _head;
    private SceneObject? _foot;
    private TextGraphic? _name;
    private float _height = MinHeight;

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
        avatarContext.IsLoading.Subscribe(isLoading => Measure(isLoading ? null : avatarContext.AvatarModerator.CharacterView)).AddTo(this);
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

    /// <summary>The height only grows, or the name would bob with every step.</summary>
    protected override void OnUpdate()
    {
        if (_head != null && _foot != null)
            _height = Math.Max(_height, _head.Position.Y - _foot.Position.Y + AboveHead);
        Owner.LocalPosition = new(0, _height + Raise, 0);
    }

    private void Measure(ICharacterView? character)
    {
        _height = MinHeight;
        _head = character.GetTransform(Bone.Head);
        _foot = character.GetTransform(Bone.LeftFoot);
    }
}
