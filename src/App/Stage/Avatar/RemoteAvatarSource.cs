/*
 * Replays another user's motion stream on an avatar. Each frame it reads the owner's track, keeps
 * the newest face sample and body turn as targets, and moves the published face and rotation part
 * of the way towards them. Looks and emotes found on the track are passed on through subjects, an
 * emote only after its assets have loaded. ResetParameter drops the targets and the emote assets,
 * so that another owner can follow.
 */
using System.Text.Json;

namespace Tesmira.Features;

/// <summary>Somebody elsewhere as the one behind an avatar: it does what the motion stream tells of its owner.</summary>
public sealed class RemoteAvatarSource : Component, IAvatarSource
{
    private readonly ReactiveProperty<float> _avatarRotationY = new();
    private readonly ReactiveProperty<SimpleFaceMotion> _faceMotion = new(SimpleFaceMotion.Empty);
    private readonly Subject<AvatarEmoteContainer> _playAvatarEmote = new();
    private readonly Subject<UserAvatarOrParts> _reloadAvatar = new();
    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    /// <summary>
    /// The blend shapes as last shown: Move starts from them and writes its result back.
    /// </summary>
    private readonly Dictionary<string, float> _shapes = BlendShapeLocation.DictionaryZero();

    [Authored]
    private readonly AvatarController _controller;

    [Inject]
    private readonly ElasticMotionSyncService _elasticMotionSyncService;

    [Inject]
    private readonly AvatarEmoteLoader _avatarEmoteLoader;

    private CancellationTokenSource? _cts;
    private SampleGlide _glide;
    private AvatarMotionData? _face;
    /// <summary>
    /// The turn to reach, while _avatarRotationY holds the one shown.
    /// </summary>
    private float _turn;

    public ReadOnlyReactiveProperty<float> AvatarRotationY => _avatarRotationY;
    public ReadOnlyReactiveProperty<SimpleFaceMotion> FaceMotion => _faceMotion;
    public Observable<AvatarEmoteContainer> OnPlayAvatarEmote => _playAvatarEmote;

    public Observable<UserAvatarOrParts> OnReloadAvatar() => _reloadAvatar;

    /// <summary>Forgets the one before.</summary>
    public void ResetParameter()
    {
        CancellationTokenSourceHelper.Recreate(ref _cts);
        _unLoader.UnloadAll();
        (_face, _glide) = (null, default);
        _faceMotion.OnNext(SimpleFaceMotion.Empty);
        ResetRotation();
    }

    /// <summary>
    /// Target and shown value go to zero together; with the old target left, Move would turn the
    /// avatar back.
    /// </summary>
    public void ResetRotation() => _avatarRotationY.Value = _turn = 0;

    protected override void OnUpdate()
    {
        if (_elasticMotionSyncService.GetCurrentAvatarMotionTrackConsumer(_controller.PumloId) is not { } track)
            return;
        TakePose(track.GetAvatarFaceMotionData(), track.GetAvatarBodyMotionData());
        if (track.GetCurrentAvatarData() is { } look)
            TakeLook(look.UserJson);
        // Until the first ResetParameter there is no source, so the component's lifetime bounds
        // the load.
        if (track.GetGestureEmote() is { } emote)
            PlayAsync(emote.PartsSetId, _cts?.Token ?? Lifetime).Forget();
        // Runs in frames without a new sample too, so the avatar goes on gliding towards the last
        // one.
        if (_face is { } face)
            Move(face);
    }

    protected override void OnDestroy()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _cts);
        _unLoader.UnloadAll();
    }

    private void TakePose(AvatarMotionData? face, AvatarBodyMotionData? body)
    {
        // Without body data the last turn stays the target.
        _turn = body?.Euler.Y ?? _turn;
        if (face is null)
            return;
        _face = face;
        _glide.Arrive();
    }

    private void Move(AvatarMotionData face)
    {
        var (part, before) = (_glide.NextPart(), _faceMotion.Value);
        var (position, rotation) = (face.Position, face.GetQuaternionEuler());
        // With no valid motion to start from, position and rotation are taken whole.
        if (before.IsValid)
            (position, rotation) = (Vector3.Lerp(before.Position, position, part), Quaternion.Lerp(before.Quaternion, rotation, part));
        ARKitBlendShapeLocation.Lerp(ARKitBlendShapeLocation.From(_shapes), face.BlendShape, part).CopyTo(_shapes);
        _faceMotion.OnNext(new SimpleFaceMotion(position, rotation, _shapes));
        // With a part of 0.25, a turn from 0 towards 40 shows 10 now.
        _avatarRotationY.Value = float.Lerp(_avatarRotationY.Value, _turn, part);
    }

    private void TakeLook(string json)
    {
        try
        {
            // The JSON text null gives no object and so no reload.
            if (JsonSerializer.Deserialize<UserAvatar>(json) is { } look)
                _reloadAvatar.OnNext(new UserAvatarOrParts(look));
        }
        catch (JsonException)
        {
            // The avatar keeps the look that it has.
        }
    }

    private async Task PlayAsync(int partsSetId, CancellationToken cancellationToken)
    {
        if (await _avatarEmoteLoader.CreateAvatarEmoteContainerAsync(partsSetId, _unLoader, cancellationToken) is { } emote)
            _playAvatarEmote.OnNext(emote);
    }
}
