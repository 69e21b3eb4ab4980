namespace Tesmira.Worlds;

/// <summary>The name over an avatar, with a mark while its member films. It takes the first text and the first image below it.</summary>
public sealed class WorldNameplate : Component
{
    private const float LowestHeight = 1.5f;
    private const float AboveHead = 0.4f;

    [Inject]
    private readonly WorldUsernameManager _usernameManager;

    [Inject]
    private readonly ShortsCameraService _shortsCameraService;

    [Inject]
    private readonly WorldCameraManager _cameraManager;

    private SceneObject? _head;
    private SceneObject? _foot;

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
            _usernameManager.SetUsernameAsync(avatarContext.Member.PumloId, name, Lifetime).Forget();
            showNamePlate.Subscribe(isShown => name.Owner.Active = isShown).AddTo(this);
        }
        if (Owner.GetBelow<Image>(inactiveToo: true) is { } mark)
            cameraSyncComponent
                .IsCapturing.CombineLatest(_shortsCameraService.IsCapturing, (theirs, own) => !isMyAvatar && theirs && !own)
                .Subscribe(isShown => mark.Owner.Active = isShown)
                .AddTo(this);
    }

    /// <summary>It only rises, or it would bob with every step.</summary>
    protected override void OnUpdate()
    {
        if (_head != null && _foot != null && _head.Position.Y - _foot.Position.Y + AboveHead is var height && height > Owner.LocalPosition.Y)
            Owner.LocalPosition = new(0, height, 0);
    }

    private void Measure(ICharacterView? character)
    {
        Owner.LocalPosition = new(0, LowestHeight, 0);
        _head = character.GetTransform(Bone.Head);
        _foot = character.GetTransform(Bone.LeftFoot);
    }
}
