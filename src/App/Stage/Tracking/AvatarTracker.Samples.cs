namespace Tesmira.Features;

// Passing on the tracker's samples, to the avatar on this device and to the viewers.
public sealed partial class AvatarTracker
{
    /// <summary>A face that does not move is sent again this often, for viewers who have just joined.</summary>
    private const int ForceInvalidateTrackingFaceIntervalSeconds = 3;
    private readonly Subject<SimpleFaceMotion> _updateFacial = new();
    private readonly Subject<FullIKMotion> _updateBody = new();
    private readonly Subject<FullMotion> _updateFullMotion = new();

    [Inject]
    private readonly ElasticMotionSyncService _elasticMotionSyncService;

    [Inject]
    private readonly AvatarModeratorFinder _avatarModeratorFinder;

    private TrackingFace _lastFace;
    private bool _isIgnoreTrackingPosMode;

    public Observable<SimpleFaceMotion> OnUpdateFacial => _updateFacial;
    public Observable<FullIKMotion> OnUpdateBody => _updateBody;
    public Observable<FullMotion> OnUpdateFullMotion => _updateFullMotion;

    /// <summary>Whether a face has been seen since tracking began. Until then the avatar shows its idle face.</summary>
    public bool HasFace { get; private set; }

    private AvatarMotionTrackBuilder? MotionTrack => _elasticMotionSyncService.GetCurrentAvatarMotionTrackBuilder(_appDataHolder.PumloId);

    /// <summary>Follows the head only to the sides, the tracker's Y, so that the avatar neither crouches nor comes nearer.</summary>
    public void SetIgnoreTrackingPosMode(bool use) => _isIgnoreTrackingPosMode = use;

    private void FollowFace(IFaceTracker tracker)
    {
        tracker
            .TrackingFace.Skip(1)
            .Where(face => !TrackingFaceComparer.Instance.Equals(_lastFace, face))
            .Subscribe(face =>
            {
                _lastFace = face;
                UpdateFacial(face);
            })
            .AddTo(_trackerSubscriptions);
        Observable
            .Interval(TimeSpan.FromSeconds(ForceInvalidateTrackingFaceIntervalSeconds))
            .Subscribe(_ => _lastFace = default)
            .AddTo(_trackerSubscriptions);
    }

    private void FollowBody(IHolisticTracker tracker)
    {
        Animator? target = null;
        FullMotionBuilder? builder = null;
        // Looked up again and again, since every new look brings another animator.
        Observable.Interval(TimeSpan.FromSeconds(1)).Subscribe(_ => FindTarget()).AddTo(_trackerSubscriptions);
        tracker.TrackingFullIK.Subscribe(motion => UpdateFullIK(motion, builder)).AddTo(_trackerSubscriptions);

        void FindTarget()
        {
            if (target != null && target.Owner.ActiveInScene)
                return;
            if (_avatarModeratorFinder.FindMyAvatar()?.CharacterView?.Animator is not { Owner.ActiveInScene: true } animator)
                return;
            target = animator;
            builder = new FullMotionBuilder(animator);
            tracker.SetTargetAvatar(Owner, animator);
        }
    }

    private void UpdateFacial(TrackingFace face)
    {
        var position = _isIgnoreTrackingPosMode ? new Vector3(0, face.Position.Y, 0) : face.Position - TrackingFace.DefaultPosZ * Vector3.UnitZ;
        var weights = face.BlendShapeDictionary ?? BlendShapeLocation.DictionaryZero();
        HasFace = true;
        if (MotionTrack is { } track)
        {
            track.SetIsFullMotion(_vrikMode.Value);
            track.EnqueueAvatarFaceMotion(position, face.FaceQuaternion, weights);
        }
        _updateFacial.OnNext(new SimpleFaceMotion(position, face.FaceQuaternion, weights));
    }

    private void UpdateFullIK(FullIKMotion? fullIKMotion, FullMotionBuilder? builder)
    {
        if (fullIKMotion is null || builder?.BuildFullMotion(fullIKMotion) is not { } fullMotion)
            return;
        if (MotionTrack is { } track)
        {
            track.SetIsFullMotion(true);
            track.EnqueueAvatarFullMotion(fullMotion);
        }
        _updateBody.OnNext(fullIKMotion);
        _updateFullMotion.OnNext(fullMotion);
    }
}
