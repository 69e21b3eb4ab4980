namespace Tesmira.Features;

/// <summary>
/// The reveal of a draw: a gift in front of the owner's avatar, with a camera of its own. Its stages play once for each item, and viewers get the
/// current stage as the gift's status.
/// </summary>
public sealed partial class GachaResultGift : GiftBehaviour
{
    private const int PatternCount = (int)Pattern.GoldGuarantee + 1;

    /// <summary>This and the next: the aspect ratio of the reference screen, and the camera's vertical field of view there.</summary>
    private const float BaseAspect = 375f / 812;
    private const float BaseFieldOfView = 30;

    /// <summary>Wider windows keep the field of view of this ratio, and show more at the sides. Otherwise the face would be cut off.</summary>
    private const float MaxAspect = 9f / 16;

    /// <summary>The numbers of the avatar's gestures for the capsule, for a rare prize and for any other.</summary>
    private const int CapsuleGesture = 101;
    private const int RarePrizeGesture = 8;
    private const int PrizeGesture = 3;

    /// <summary>The avatar's Z position on the common stage.</summary>
    private const float StageZ = 1.4f;

    /// <summary>Above the hair and the hat of an avatar of the usual height.</summary>
    private const float AboveHead = 1.7f;

    private const float LowerEndOfShoes = -0.1f;

    /// <summary>Between the top of a tall hat and the edge of the picture.</summary>
    private const float AirAboveHat = 0.04f;

    /// <summary>After which the view has come two thirds of the way to another one.</summary>
    private const float EaseSeconds = 0.16f;

    /// <summary>The order in the frame's stage Late.</summary>
    private const int BeforePose = -10;

    /// <summary>In which a movement blends into the one that holds the capsule.</summary>
    private const float SecondsToTakeCapsule = 0.4f;

    /// <summary>A viewer may hear later that the avatar has left its seat.</summary>
    private const float MaxSecondsToStand = 1.5f;
    private const float SecondsToAppear = 0.25f;

    /// <summary>How far the avatar turns, so that wings or a tail show beside its body, and still its face.</summary>
    private const float TurnForBack = 50 * MathF.PI / 180;

    private const uint RevealLayers = 1u << LayerValue.HostAvatarLayer | LayerValue.GiftLayerMask;

    private readonly SerialDisposable _hiddenInMainCamera = new();
    private readonly SerialDisposable _light = new();

    /// <summary>The stages, in the order in which they play.</summary>
    [Authored]
    private readonly List<GachaResultGiftPart> _parts = [];

    /// <summary>Where the result dialog lies.</summary>
    [Authored]
    private readonly Canvas _canvas;

    /// <summary>Blocks the window behind the reveal for the user who controls it. Others can go on talking, writing and leaving.</summary>
    [Authored]
    private readonly SceneObject _blocker;

    [Authored]
    private readonly Camera _giftCamera;

    /// <summary>The night before the avatar, until it stands there with the capsule in its hands.</summary>
    [Authored]
    private readonly SpriteRenderer _curtain;

    [Authored]
    private readonly Vector3 _initCameraPosition;

    /// <summary>Along the camera's own axes, like the next two.</summary>
    [Authored]
    private readonly Vector3 _adjustCameraPosition;

    /// <summary>Added in proportion to how much the avatar's scale is below 1.</summary>
    [Authored]
    private readonly Vector3 _adjustMalePosition;

    [Authored]
    private readonly Vector3 _adjustGiftPosition;

    [Inject]
    private readonly UIManager _uiManager;

    [Inject]
    private readonly MainCameraService _mainCameraService;

    [Inject]
    private readonly LoadingManager _loadingManager;

    [Inject]
    private readonly ScreenshotService _screenshotService;

    [Inject]
    private readonly LightColorService _lightColorService;

    /// <summary>How much lower the camera is than where it shows face and clothes, and how many times as far away.</summary>
    private Vector2 _view = Vector2.UnitY;

    /// <summary>How far the avatar is turned away from the camera, in radians.</summary>
    private float _turn;
    private Camera? _mainCamera;
    private SceneObject? _avatar;
    private Quaternion _avatarRotation;
    private float _avatarScale = 1;

    /// <summary>How high hat and ears reach above the floor. Measured at each stage, so that the picture doesn't nod with the avatar.</summary>
    private float _topOfHat;
    private int? _gesture;
    private Task? _opening;

    /// <summary>Whether the avatar is in a world, where the reveal has to put it on the layer that its camera renders.</summary>
    private bool _isInWorld;

    public override GiftAttribute? Attribute => GiftAttribute.GachaResult;

    /// <summary>Null while it is hidden. A viewer's may open before this gift appears.</summary>
    private static GachaResultDialog? Dialog => App.Scene.Get<GachaResultDialog>();

    private static PartsSetCategory Shown => Dialog?.ShownCategory ?? PartsSetCategory.None;

    /// <summary>How far the picture moves to the left for a sheet at the right; 1 is half its width.</summary>
    private static float Aside =>
        App.Scene.GetAll<GachaResultDialogBase>().Select(static dialog => dialog.FindPlaceBesideSheet()).FirstOrDefault() is { } place
            ? 2 * place / App.Screen.Width - 1
            : 0;

    /// <summary>Where a prize ends that is worn below the usual picture.</summary>
    private static float? LowerEndOfShown =>
        Shown switch
        {
            PartsSetCategory.Shoes => LowerEndOfShoes,
            PartsSetCategory.Bottoms or PartsSetCategory.SetClothes => 0.3f,
            PartsSetCategory.AccessoryBody => 0.55f,
            PartsSetCategory.Tops or PartsSetCategory.AccessoryArms => 0.7f,
            // All prizes together, from hat to shoes, where the sheet leaves room for them.
            _ => Dialog is { ShowsAll: true } dialog && dialog.FindPlaceBesideSheet() is not null ? LowerEndOfShoes : null,
        };

    /// <summary>The <see cref="_view"/> that shows this prize above or beside the sheet, and the avatar's face.</summary>
    private Vector2 ViewOfShown
    {
        get
        {
            if (Dialog is not { } dialog || LowerEndOfShown is not { } lowerEnd)
                return Vector2.UnitY;
            // Who controls the reveal has no title over it.
            var title = _blocker.Active ? 0 : LiveLayout.TitleAbove(new(App.Screen.Width, App.Screen.Height));
            var covered = dialog.FindPlaceBesideSheet() is null ? dialog.ResultSheet.Rect.OnScreen().Max.Y / App.Screen.Height : 0;
            var usualHeight = 2 * (StageZ - _initCameraPosition.Z) * MathF.Tan(float.DegreesToRadians(_giftCamera.FieldOfView) / 2);
            var top = Math.Max(AboveHead * _avatarScale, _topOfHat + AirAboveHat);
            var height = Math.Max(usualHeight, (top - lowerEnd * _avatarScale) / (1 - title - covered));
            return new(top - height * (0.5f - title) - UsualCameraOffset.Y, height / usualHeight);
        }
    }

    private Vector3 UsualCameraOffset => _adjustCameraPosition + _adjustMalePosition * (1 - _avatarScale);

    private int EndStatus => _parts.Count * PatternCount;

    /// <summary>The vertical field of view that shows as much of the width as on the reference screen.</summary>
    public static float FieldOfViewFor(float aspect) =>
        float.RadiansToDegrees(2 * MathF.Atan(MathF.Tan(float.DegreesToRadians(BaseFieldOfView) / 2) * BaseAspect / MathF.Min(aspect, MaxAspect)));

    public override void SyncStatus(int status)
    {
        if (status >= EndStatus)
        {
            ReturnStage();
            Gift.SetLifeTimeExpired();
        }
        else if (status >= 0 && status != Status)
        {
            ShowStage(status / PatternCount, (Pattern)(status % PatternCount));
            PlayAvatarGesture(_parts[status / PatternCount].Phase);
        }
    }

    protected override bool SetUp()
    {
        foreach (var canvas in Owner.GetAllBelow<Canvas>(inactiveToo: true))
            canvas.Owner.SetLayerRecursively(LayerValue.ContentUILayer);
        // From one reveal to the next, the avatar stays in the night.
        _curtain.Owner.Active = !_uiManager.IsAvailableGachaCanvas;
        _canvas.Owner.Name = UIManager.GachaResultGiftCanvasName;
        _uiManager.GachaResultGiftCanvas = _canvas.Owner;

        // A viewer's dialog may have opened before the gift appeared.
        if (_uiManager.MiddleCanvas.GetBelow<GachaResultDialog>(inactiveToo: true) is { } dialog)
            dialog.Owner.Parent!.SetParent(_canvas.Owner, Keep.Local);

        if (Gift.Target != null)
        {
            _isInWorld = Gift.Target.AvatarType == AvatarType.Other;
            _avatar = Gift.Target.Owner;
            _avatarRotation = Gift.Target.Owner.LocalRotation;
            _avatarScale = Gift.Target.Controller.GetRootLocalScale();
            Gift.Target.OnAvatarConstructed.Subscribe(_ => WelcomeNewCharacter()).AddTo(this);
        }
        _mainCamera = _mainCameraService.GetMainCamera();
        _hiddenInMainCamera.AddTo(this);
        _light.AddTo(this);
        _giftCamera.Owner.SetParent(_uiManager.Owner, Keep.Local);
        _screenshotService.AddCamera(_giftCamera);
        Disposable.Create(() => _screenshotService.RemoveCamera(_giftCamera)).AddTo(this);
        _loadingManager.Loading.Where(_ => Status < EndStatus).Subscribe(isLoading => UseGachaResultGiftCamera(!isLoading)).AddTo(this);
        // After a viewer's avatar has turned as the owner's device says, or the capsule would lie beside its hands, and the scene behind it show.
        Owner.Each(Stage.Late, BeforePose).Where(_ => Status < EndStatus).Subscribe(_ => PlaceCameraAndGift()).AddTo(this);
        // A change of look brings a new character, which must not be missing in the next picture. The last one comes with the end.
        App.Frame.Each(Stage.Late).Where(_ => _isInWorld && _avatar != null).Subscribe(_ => SetAvatarLayer(LayerValue.HostAvatarLayer)).AddTo(this);
        PlaceCameraAndGift();
        return true;
    }

    protected override void OnDestroy()
    {
        // The next reveal may begin before this one is destroyed. Canvas and cameras then belong to the next.
        if (_uiManager == null || _uiManager.GachaResultGiftCanvas != null && !ReferenceEquals(_uiManager.GachaResultGiftCanvas, _canvas.Owner))
            return;
        _uiManager.GachaResultGiftCanvas = _uiManager.MiddleCanvas;
        ReturnAvatar();
    }

    private void SetAvatarLayer(int layer)
    {
        if (Gift.Target!.CharacterView is { Transform: var body } && body.Layer != layer)
            body.SetLayerRecursivelyIgnoreGift(layer);
    }

    private void UseGachaResultGiftCamera(bool use)
    {
        _giftCamera.Owner.Active = use;
        _hiddenInMainCamera.Disposable = use && _mainCamera != null ? _mainCamera.Hide(RevealLayers) : null;
        _light.Disposable = use ? _lightColorService.HoldWhiteLight() : null;
    }

    /// <summary>At once, because the owner's avatar now returns to its seat, and the gift itself only goes a moment later.</summary>
    private void ReturnStage()
    {
        Status = EndStatus;
        UseGachaResultGiftCamera(false);
        // Tells the world that the reveal is over. A viewer's next one may have begun.
        if (ReferenceEquals(_uiManager.GachaResultGiftCanvas, _canvas.Owner))
            _uiManager.GachaResultGiftCanvas = _uiManager.MiddleCanvas;
        ReturnAvatar();
        foreach (var part in Owner.Children)
            part.Active = false;
    }

    /// <summary>Ends the reveal for viewers, and for the owner all but the avatar under the night sky, until this gift is destroyed.</summary>
    private void LeaveNight()
    {
        Status = EndStatus;
        _blocker.Active = false;
        // The next reveal remembers how the avatar stood.
        if (_avatar != null)
            _avatar.LocalRotation = _avatarRotation;
        HideStages();
    }

    private void ReturnAvatar()
    {
        if (_avatar == null)
            return;
        _avatar.LocalRotation = _avatarRotation;
        if (_isInWorld)
            SetAvatarLayer(LayerValue.DefaultLayer);
        _avatar = null;
    }

    private void PlaceCameraAndGift()
    {
        var easeOut = 1 - MathF.Exp(-App.Time.Delta / EaseSeconds);
        _view = Vector2.Lerp(_view, ViewOfShown, easeOut);
        var camera = _giftCamera.Owner;
        camera.Position = _initCameraPosition;
        if (_avatar != null && _isInWorld)
            camera.Position = _avatar.Position + Turned(_avatar.Forward, -_turn) * (StageZ - _initCameraPosition.Z);
        if (_avatar != null)
        {
            camera.Position = Vector3.Lerp(_avatar.Position, camera.Position, _view.Y);
            camera.LookAt(_avatar.Position);
        }
        camera.Position += Vector3.Transform(UsualCameraOffset, camera.Rotation);
        camera.Position += Vector3.UnitY * _view.X;
        _turn = float.Lerp(_turn, Shown == PartsSetCategory.AccessoryBody ? TurnForBack : 0, easeOut);
        if (_avatar != null)
            _avatar.LookAt(_avatar.Position + Turned((camera.Position - _avatar.Position) with { Y = 0 }, _turn));
        // The effects around the avatar fill the picture from any distance.
        Owner.Position = camera.Position + Vector3.Transform(_adjustGiftPosition * _view.Y, camera.Rotation);
        Owner.LocalScale = new Vector3(_view.Y);
        Owner.LookAt(camera.Position);
        _giftCamera.FieldOfView = FieldOfViewFor((float)App.Screen.Width / App.Screen.Height);
        _giftCamera.LensShift = Vector2.Lerp(_giftCamera.LensShift, new Vector2(Aside, ShiftOfHat()), easeOut);
    }

    /// <summary>Lowers the picture by what a tall hat would stick out of it. The camera stays, and with it the capsule in the avatar's hands.</summary>
    private float ShiftOfHat()
    {
        if (_avatar == null)
            return 0;
        var top = _giftCamera.ToScreen(_avatar.Position + Vector3.UnitY * (_topOfHat + AirAboveHat)).Y / App.Screen.Height * 2 - 1;
        return Math.Min(0, 1 - (top - _giftCamera.LensShift.Y));
    }

    private static Vector3 Turned(Vector3 direction, float angle) =>
        Vector3.Transform(direction, Quaternion.CreateFromAxisAngle(Vector3.UnitY, angle));

    private void ShowStage(int index, Pattern pattern)
    {
        Status = index * PatternCount + (int)pattern;
        HideStages();
        _parts[index].Show(pattern);
        MeasureHat();
        _opening ??= OpenAsync();
    }

    /// <summary>Nobody sees how the avatar stands up and takes the capsule.</summary>
    private async Task OpenAsync()
    {
        if (!_curtain.Owner.Active)
            return;
        await App.Frame.Until(() => !IsSeated(), MaxSecondsToStand, Lifetime);
        await App.Frame.Delay(SecondsToTakeCapsule, Lifetime);
        // A skirt would still swing.
        if (Gift.Target != null)
            Gift.Target.CharacterView?.WarmUpDynamics();
        Tween.To(() => _curtain.Color, color => _curtain.Color = color, _curtain.Color with { A = 0 }, SecondsToAppear).BoundTo(_curtain);

        bool IsSeated() =>
            _isInWorld && Gift.Target != null && Gift.Target.Controller.Animation?.IsPlayingAnimation(AvatarAnimationLayer.WrappedBase) == true;
    }

    /// <summary>Plays the avatar's gesture for this stage, on every device: only emotes that a user owns are sent to viewers.</summary>
    private void PlayAvatarGesture(Phase phase)
    {
        int? gesture = phase switch
        {
            // The capsule of the next item appears after Undo.
            Phase.Tap or Phase.Notice or Phase.Development or Phase.Undo => CapsuleGesture,
            Phase.Result => (Pattern)(Status % PatternCount) is Pattern.Brown or Pattern.BrownBrown ? PrizeGesture : RarePrizeGesture,
            // After the last prize, or those that were skipped, there is nothing left to hold.
            _ => _gesture == CapsuleGesture ? PrizeGesture : null,
        };
        if (gesture == _gesture)
            return;
        _gesture = gesture;
        if (gesture is { } number)
            OpeningEmote.PlayAsync(number, Lifetime, Gift.Target, holdsOn: number == CapsuleGesture).Forget();
    }

    private void MeasureHat()
    {
        if (Gift.Target != null)
            _topOfHat = Gift.Target.CharacterView.GetTopOfHeadwear() - Gift.Target.Owner.Position.Y ?? 0;
    }

    /// <summary>The last prize, which may be a hat, is put on by a new character. It may arrive when the next capsule is already there.</summary>
    private void WelcomeNewCharacter()
    {
        MeasureHat();
        if (_gesture != CapsuleGesture)
            return;
        _gesture = null;
        PlayAvatarGesture(Phase.Tap);
    }

    private void HideStages()
    {
        foreach (var part in _parts)
            part.Owner.Active = false;
    }
}
