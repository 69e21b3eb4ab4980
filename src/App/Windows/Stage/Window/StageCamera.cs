using static Tesmira.Avatars.PartsSetCategory;

namespace Tesmira.Features;

/// <summary>Chooses the camera's preset and what the lens frames: by the closet's category, the sign-up and the live.</summary>
public sealed class StageCamera : Component
{
    /// <summary>An owner below this scale is so small that a camera aimed at their head would cut off the faces of guests.</summary>
    private const float MinScaleBesideGuests = 0.95f;

    private const float ZoomOutSeconds = 0.5f;

    /// <summary>The air above hats and ears in close views, where a head is wider than the gap between the window's buttons.</summary>
    private const float AirBelowButtons = 0.04f;

    /// <summary>What the picture shows of people: from their chests up, and with a second row, which stands higher, to above its heads.</summary>
    private const float BelowHeads = 0.6f;
    private const float AboveBackLine = 0.74f;

    /// <summary>An owner who hasn't moved for this long has reached their new position.</summary>
    private static readonly TimeSpan SettleTime = TimeSpan.FromSeconds(0.3);

    /// <summary>Below the title and the owner's badges.</summary>
    private static readonly Rect AreaBelowTitle = new(0, 0.22f, 1, 0.62f);

    /// <summary>A narrow picture has no room for stands beside two people, and leaves some above them.</summary>
    private static readonly Rect AreaBelowStands = new(0, 0.2f, 1, 0.42f);

    private readonly SerialDisposable _hiddenInCloset = new();

    [Authored]
    private readonly AvatarModerator _localAvatar;

    [Authored]
    private readonly CameraZoomer _cameraZoomer;

    [Authored]
    private readonly StageLens _lens;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly SignUpService _signUpService;

    [Inject]
    private readonly ClosetStatus _closetStatus;

    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly PartsMasterService _partsMasterService;

    [Inject]
    private readonly LiveClosetStatus _liveClosetStatus;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly MainCameraService _mainCameraService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly LiveGifts _liveGifts;

    [Inject]
    private readonly CollabHelperService _stage;

    private PartsSetCategory _prevCategory;
    private bool _isGachaForHead;

    private SceneObject? Head => _localAvatar.CharacterView.GetTransform(Bone.Head);

    /// <summary>The head at which the camera aims on air. Null for the usual height of a head.</summary>
    private SceneObject? HeadOnAir => IsSmallBesideGuests ? null : Head;

    private AvatarModerator OwnerOnStage => _stage.CollabHelper?.Owner ?? _localAvatar;

    /// <summary>
    /// How far the hat of a live's owner reaches above the head at which the camera aims. All who watch measure the same one, whatever they wear themselves,
    /// and so see the same picture. That of a small owner is below the faces of guests.
    /// </summary>
    private float HeightOfHat
    {
        get
        {
            var owner = OwnerOnStage;
            return GuestCount > 0 && IsSmall(owner)
                ? 0
                : owner.CharacterView.GetTopOfHeadwear() - owner.CharacterView.GetTransform(Bone.Head)?.Position.Y ?? 0;
        }
    }

    private float BodyScale => _localAvatar.Controller.GetRootLocalScale();

    /// <summary>Emits at once, and when the user changes the avatar's height.</summary>
    private Observable<Unit> HeightChanges =>
        _localAvatar.Owner.GetBelow<BodySizeChanger>(inactiveToo: true)?.RootScale.AsUnitObservable() ?? Observable.Return(Unit.Default);

    private bool IsSmallBesideGuests => _liveService.CollabUsers.Count > 0 && IsSmall(_localAvatar);

    private bool IsLive => _liveService.IsOnAir || HasJustLeftAir;

    private int GuestCount => IsLive ? _liveService.CollabUsers.Count : 0;

    /// <summary>Whether there is a second row: only one guest stands beside the owner, the others behind them or farther out.</summary>
    private bool HasBackLine => GuestCount > 1;

    /// <summary>The usual lens, made for a narrow window, would leave the upper quarter empty. Guests may be taller and need that air.</summary>
    private bool IsAloneInWideWindow => IsLive && GuestCount == 0 && App.Screen.Width > App.Screen.Height;

    private bool HasStandsAbovePair => GuestCount == 1 && App.Screen.Width < App.Screen.Height && App.Scene.Get<StandAsideGift>() != null;

    /// <summary>How far the middle of those on stage is from that of the stage, and how wide they stand.</summary>
    private (float Middle, float Width) People
    {
        get
        {
            if (GuestCount == 0)
                return (0, 0.7f);
            var (left, right) = CollabHelper.GetRow(GuestCount, CameraZoomer.AvatarZ - _cameraZoomer.PresetView.Place.Z);
            return ((left + right) / 2, Math.Max(right - left + 0.3f, 0.95f));
        }
    }

    /// <summary>
    /// Where people stand if there is a second row. That is wider than the middle of the window, and moves to the right if a wide window has its comments there.
    /// </summary>
    private Rect AreaOfRows
    {
        get
        {
            var screen = new Vector2(App.Screen.Width, App.Screen.Height);
            if (LiveLayout.FindAreaAboveChat(screen) is not null)
                return AreaBelowTitle;
            var comments = LiveLayout.LeftSideWidth * LiveLayout.PixelsPerUnit / screen.X;
            var width = People.Width / (BelowHeads + AboveBackLine) * AreaBelowTitle.Height * screen.Y / screen.X;
            var middle = Math.Clamp(comments + width / 2, 0.5f, (comments + 1) / 2);
            return AreaBelowTitle with { X = 2 * middle - 1, Width = 2 - 2 * middle };
        }
    }

    /// <summary>
    /// The category that the closet shows. On a page with mixed categories, that of the item put on last, unless its view would cut off the head;
    /// before that, a gacha of hair and eyes shows the face.
    /// </summary>
    private PartsSetCategory ShownCategory
    {
        get
        {
            var page = _closetStatus.DisplayedCategory.Value;
            if (page is not (All or Sale))
                return page;
            return _closetService.LastSelectedPartsSet?.CategoryEnum switch
            {
                null => _isGachaForHead ? Eyes : page,
                Bottoms or Shoes or Floor or AccessoryArms => page,
                { } worn => worn,
            };
        }
    }

    /// <summary>Where the owner stands. Off air that is the middle of the stage, even while they still move back there.</summary>
    private SceneObject StandingPoint => _liveService.IsOnAir ? _localAvatar.Owner : _localAvatar.Owner.Parent!;

    /// <summary>Whether a world or game is running, which has a camera of its own.</summary>
    private bool HasOwnCamera => _liveService.PlayingLiveGameId > 0;

    /// <summary>Whether the closet may turn the avatar. On air it would turn away from viewers, in a world off the chair it sits on.</summary>
    private bool CanTurn => !_liveService.IsOnAir && !HasOwnCamera;

    /// <summary>The top window, if the camera treats it specially.</summary>
    private WindowType? Special =>
        App.Scene.Get<Router>()?.Top switch
        {
            WindowType.Photography => WindowType.Photography,
            WindowType.Live when !_liveService.IsOnAir => WindowType.Live,
            _ => null,
        };

    /// <summary>Whether the profile photo is being taken. New users do that before the sign-up has ended.</summary>
    private bool IsPosing => Special == WindowType.Photography;

    /// <summary>Whether the live has ended but its window is still open. The camera doesn't move until the next window opens.</summary>
    private bool HasJustLeftAir => Special == WindowType.Live;

    private StageSubject? SubjectOnAir => HasOwnCamera ? null : SubjectOf(_liveClosetStatus.IsOpen.Value ? ShownCategory : None);

    /// <summary>While the owner dresses, gifts would pile up in front of the clothes, and guests stand in the close view of a head.</summary>
    private uint LayersHiddenInCloset => HasOwnCamera ? LayerValue.GiftLayerMask : LayerValue.GiftLayerMask | 1u << LayerValue.DefaultLayer;

    private bool HasLiveAngle => _appDataHolder.RemoteConfig.CurrentValue.AvailableNewCollabAngleForView;

    public void UpdateCameraZoom()
    {
        if (ProfileAvatarLaunchOption.MatchType(_appDataHolder.LaunchOption) || HasJustLeftAir)
            return;
        _lens.Subject = null;
        if (_signUpService.IsSignUp && _closetStatus.DisplayedCategory.Value == None && !IsPosing)
        {
            Look(CameraPosition.SignUpNear, Head, aimAgain: true);
            _lens.Subject = SubjectOf(All);
        }
        else if (!_liveService.IsOnAir)
        {
            LookAtCategory(ShownCategory);
            _lens.Subject = SubjectOf(ShownCategory);
        }
        else if (_liveClosetStatus.IsOpen.Value)
        {
            // Viewers see everybody from head to foot, the owner the part that is being dressed.
            Look(CameraPosition.Far, null, aimAgain: true);
            _lens.Subject = SubjectOnAir;
        }
        else if (HasLiveAngle)
        {
            Look(CameraPosition.LiveDefault, HeadOnAir, aimAgain: false);
            _lens.Subject = SubjectOnAir;
        }
        else if (_liveService.CollabAvailable.Value)
            _cameraZoomer.TweenCollabInitial(0.2f, 0.8f, time: 0);
    }

    protected override void OnStart()
    {
        _mainCameraService.Initialize(App.Scene.MainCamera);
        Observable
            .Merge(
                _localAvatar.OnAvatarConstructed.Select(_ => HeightChanges).Switch(),
                _closetStatus.DisplayedCategory.AsUnitObservable(),
                _liveClosetStatus.IsOpen.AsUnitObservable(),
                _liveService.IsOnAirObservable.DistinctUntilChanged().AsUnitObservable(),
                App.Frame.Watch(() => Special).Skip(1).AsUnitObservable()
            )
            .Subscribe(_ => UpdateCameraZoom())
            .AddTo(this);
        App.Frame.Watch(() => (GuestCount, People, AreaOfRows, IsAloneInWideWindow, HasStandsAbovePair))
            .Subscribe(_ =>
            {
                _lens.OpenArea =
                    HasStandsAbovePair ? AreaBelowStands
                    : HasBackLine ? AreaOfRows
                    : IsAloneInWideWindow ? AreaBelowTitle
                    : null;
                if (_liveService.IsOnAir)
                    _lens.Subject = SubjectOnAir;
            })
            .AddTo(this);
        App.Frame.Watch(() => LiveLayout.FindAreaAboveChat(new(App.Screen.Width, App.Screen.Height)))
            .Subscribe(area => _lens.FaceArea = area)
            .AddTo(this);
        _closetService
            .CustomMode.Select(mode => IsForHead(mode.GachaOne))
            .DistinctUntilChanged()
            .Subscribe(isForHead =>
            {
                _isGachaForHead = isForHead;
                UpdateCameraZoom();
            })
            .AddTo(this);
        _closetService
            .SelectedPartsSets.Where(_ => _closetStatus.DisplayedCategory.Value is All or Sale)
            .Subscribe(_ => UpdateCameraZoom())
            .AddTo(this);
        _liveService.PlayingLiveGame.Where(_ => _liveService.IsOnAir).Subscribe(_ => _lens.Subject = SubjectOnAir).AddTo(this);
        App.Frame.Watch(() => IsSmallBesideGuests)
            .Skip(1)
            .Where(_ => _liveService.IsOnAir && HasLiveAngle && !HasOwnCamera && !_liveClosetStatus.IsOpen.Value)
            .Subscribe(_ =>
            {
                _cameraZoomer.ForceResetTargetCameraPosition(StandingPoint, HeadOnAir);
                _lens.Subject = SubjectOnAir;
            })
            .AddTo(this);
        // Zooms out when a guest joins: after zooming in on themselves, the owner would fill the view alone.
        App.Frame.Watch(() => _liveService.CollabUsers.Count)
            .Pairwise()
            .Where(count =>
                count.Current > count.Previous && _liveService.IsOnAir && HasLiveAngle && !HasOwnCamera && !_liveClosetStatus.IsOpen.Value
            )
            .Subscribe(_ => _cameraZoomer.SetCameraPosition(_cameraZoomer.PresetView.Place, ZoomOutSeconds))
            .AddTo(this);
        // Guests who join or leave make the owner move, even while dressing. Aims only when they stand still, so that the view doesn't sway.
        App.Frame.Watch(() => _localAvatar.Owner.Position.X)
            .Debounce(SettleTime)
            .Where(_ => _liveService.IsOnAir && _liveClosetStatus.IsOpen.Value)
            .Subscribe(_ => _lens.Subject = SubjectOnAir)
            .AddTo(this);
        // Those who watch see its owner later than the live, and anybody may give them a hat.
        App.Frame.Watch(() => (OwnerOnStage.CharacterView, OwnerOnStage.CharacterView?.Headwear))
            .Debounce(SettleTime)
            .Where(_ => _liveService.IsOnAir)
            .Subscribe(_ => _lens.Subject = SubjectOnAir)
            .AddTo(this);
        _hiddenInCloset.AddTo(this);
        _liveClosetStatus
            .IsOpen.Subscribe(isOpen => _hiddenInCloset.Disposable = isOpen ? App.Scene.MainCamera?.Hide(LayersHiddenInCloset) : null)
            .AddTo(this);
        // A reveal is filmed from the front, whatever page it was drawn from and however a finger has turned the avatar.
        App.Frame.Watch(() => (Category: ShownCategory, _liveGifts.IsRevealing))
            .Subscribe(now => _cameraZoomer.TurnAvatar(CanTurn && !now.IsRevealing ? SideOf(now.Category) : 0))
            .AddTo(this);
        _avatarGesture
            .EnableZoom.Subscribe(isEnabled => _cameraZoomer.SetZoomEnabled(isEnabled, _localAvatar.Original, StandingPoint, Head))
            .AddTo(this);
    }

    private static bool IsSmall(AvatarModerator person) => person.Controller.GetRootLocalScale() < MinScaleBesideGuests;

    /// <summary>Whether all that the gacha puts on the avatar at first is worn on the head.</summary>
    private bool IsForHead(Gacha? gacha) =>
        gacha is { AutoTryOnPartsSets: { Count: > 0 } prizes }
        && prizes.All(prize =>
            _partsMasterService.FindPartsSetByIdUnsafe(prize.PartsSetId)?.CategoryEnum
                is (>= Hair and <= DecalMole)
                    or (>= AccessoryHat and <= DecalTattoo)
        );

    /// <summary>
    /// Shows the part of the body that the closet's category dresses. Between two categories that share a preset, the user's zoom stays.
    /// </summary>
    private void LookAtCategory(PartsSetCategory category)
    {
        var (position, focus) = category switch
        {
            All or PartsSetCategory.Original or Tops or SetClothes or AccessoryBody or Background or PartsSetCategory.AvatarEmote or Sale => (
                CameraPosition.Far,
                null
            ),
            Bottoms or Floor => (CameraPosition.FarLookDown, null),
            Shoes => (CameraPosition.NearLookDown, null),
            AccessoryArms => (CameraPosition.Middle, _localAvatar.CharacterView.GetTransform("LeftHandMiddle3")),
            _ => (CameraPosition.Near, Head),
        };
        Look(position, focus, aimAgain: _prevCategory == None || category == None);
        _prevCategory = category;
    }

    /// <summary>The part of the avatar that the category dresses. Measured from the head, since users choose their height.</summary>
    private StageSubject SubjectOf(PartsSetCategory category)
    {
        var feet = StandingPoint.Position;
        var head = Head != null ? Head.Position.Y : feet.Y + 1.25f;
        // Aimed at as the camera is: at heads of the usual height, or the faces of guests would be behind the title.
        if (category == None && IsSmallBesideGuests)
            head = _cameraZoomer.PresetView.Place.Y + CameraZoomer.HeadOverCamera;
        var crown = _localAvatar.CharacterView.GetTopOfHeadwear(withGifts: !_liveClosetStatus.IsOpen.Value) ?? head;
        return category switch
        {
            // The face fills the photo's circle, with a little air around the hair.
            None when IsPosing => Between(head - 0.34f, head + 0.38f, width: 0.72f),
            // Centred on the stage, not on the owner, who moves aside for guests.
            None => StageSubject.Between(
                _localAvatar.Owner.Parent!.Position.X + People.Middle,
                head - BelowHeads,
                head + Math.Max(HasBackLine ? AboveBackLine : 0.34f, HeightOfHat + AirBelowButtons),
                People.Width
            ) with
            {
                IsGroup = GuestCount > 0,
            },
            All or PartsSetCategory.Original or SetClothes or Background or PartsSetCategory.AvatarEmote or Sale => Between(
                feet.Y - 0.04f,
                head + 0.3f,
                width: 0.7f
            ),
            Tops => Between(head - 0.6f, head + 0.34f, width: 0.6f),
            AccessoryBody => Between(head - 0.95f, head + 0.32f, width: 0.7f),
            // Beside the sheet there is room for more of the clothes with which they are worn.
            Bottoms => Between(feet.Y - 0.04f, head - 0.3f, width: 0.6f) with { TopBesidePanel = SubjectOf(All).Top },
            Shoes => Between(feet.Y - 0.06f, feet.Y + 0.36f, width: 0.4f) with { TopBesidePanel = SubjectOf(Bottoms).Top },
            Floor => Between(feet.Y - 0.5f, feet.Y + 0.7f, width: 1.2f) with { TopBesidePanel = SubjectOf(All).Top },
            // Where the hands are during the idle motion.
            AccessoryArms => Between(head - 0.72f, head - 0.36f, width: 0.6f),
            Hair or Wig or AccessoryHat => Between(head - 0.2f, head + 0.36f, width: 0.42f),
            _ => Between(head - 0.14f, head + 0.3f, width: 0.42f),
        };

        // On a tall body the head and its hair are bigger, too.
        StageSubject Between(float bottom, float top, float width)
        {
            var isWholeBody = crown - bottom > 1;
            var air = IsPosing || isWholeBody ? 0 : AirBelowButtons;
            return StageSubject.Between(feet.X, bottom, top > head ? Math.Max(head + (top - head) * BodyScale, crown + air) : top, width);
        }
    }

    /// <summary>
    /// Hair, ears and earrings are seen from the side, wings, tails and bags from behind, all else from the front. The face still turns to the
    /// viewer.
    /// </summary>
    private static float SideOf(PartsSetCategory category) =>
        category switch
        {
            Hair or Wig => 85,
            Ears or AccessoryEars => 95,
            AccessoryBody => 175,
            _ => 0,
        };

    /// <param name="aimAgain">Moves the camera even if it already has this preset.</param>
    private void Look(CameraPosition position, SceneObject? focus, bool aimAgain)
    {
        var original = _localAvatar.Original;
        _cameraZoomer.SetZoomEnabled(true, original, StandingPoint, focus);
        _cameraZoomer.ResetZoom(position, original, StandingPoint, focus);
        if (aimAgain)
            _cameraZoomer.ForceResetTargetCameraPosition(StandingPoint, Head);
    }
}
