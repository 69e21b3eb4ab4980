using System.Text.Json;
using Google.Protobuf;

namespace Tesmira.Features;

/// <summary>Another user as an avatar's source, from the motion stream. Face and rotation run one sample behind it, to move smoothly.</summary>
public sealed class SarnetAvatarSource(RemoteAvatarEmoteResolver avatarEmoteResolver) : IAvatarSource, IDisposable
{
    private readonly ReactiveProperty<float> _avatarRotationY = new();
    private readonly ReactiveProperty<SimpleFaceMotion> _faceMotion = new(SimpleFaceMotion.Empty);
    private readonly ReactiveProperty<FullMotion?> _fullMotion = new();
    private readonly ReactiveProperty<bool> _isFullMotion = new();
    private readonly Subject<UserAvatarOrParts> _reloadAvatar = new();
    private readonly ValueInterpolator<AvatarMotionData> _faces = new();
    private readonly ValueInterpolator<float> _turns = new();
    private readonly Dictionary<string, float> _blendShapes = BlendShapeLocation.DictionaryZero();
    private CancellationTokenSource? _cts = new();
    private int _prevDataVersion;

    public bool IsLocalSource => false;
    public ReadOnlyReactiveProperty<float> AvatarRotationY => _avatarRotationY;
    public ReadOnlyReactiveProperty<SimpleFaceMotion> FaceMotion => _faceMotion;
    public ReadOnlyReactiveProperty<FullMotion?> FullMotion => _fullMotion;
    public ReadOnlyReactiveProperty<bool> IsFullMotion => _isFullMotion;

    // Inverse kinematics run on the sender's device, which sends the bones as full motion.
    public ReadOnlyReactiveProperty<FullIKMotion?> FullIKMotion { get; } = new ReactiveProperty<FullIKMotion?>();
    public ReadOnlyReactiveProperty<bool> IsVrik { get; } = new ReactiveProperty<bool>();

    public Observable<PlayAvatarEmoteParameter> OnPlayAvatarEmote() => avatarEmoteResolver.OnPlayAvatarEmote;

    public Observable<UserAvatarOrParts> OnReloadAvatar() => _reloadAvatar;

    /// <summary>Reads the latest motion; call it every frame.</summary>
    public void Update(AvatarMotionTrackConsumer consumer)
    {
        if (_cts is not { Token: var cancellationToken })
            return;
        var hasNewTrack = consumer.DataVersion != _prevDataVersion;
        _prevDataVersion = consumer.DataVersion;
        UpdateFace(consumer.GetAvatarFaceMotionData(), hasNewTrack);
        UpdateTurn(consumer.GetAvatarBodyMotionData()?.Euler.Y, hasNewTrack);
        if (consumer.GetAvatarFullMotionData() is { } fullMotion)
        {
            _fullMotion.Value = fullMotion;
            // Set to true for a moment even if the sender's flag is false: only a change back to false makes the avatar drop this sample.
            _isFullMotion.Value = true;
        }
        _isFullMotion.Value = consumer.GetIsFullMotion();
        if (consumer.GetGestureEmote() is { } gesture)
            avatarEmoteResolver.PlayGestureEmoteAsync(gesture, cancellationToken).Forget();
        if (consumer.GetWholeEmote() is { } whole)
            avatarEmoteResolver.PlayWholeEmoteAsync(whole, cancellationToken).Forget();
        if (consumer.GetCurrentAvatarData() is { } data && ReadLook(data) is { } look)
            _reloadAvatar.OnNext(new UserAvatarOrParts(look));
    }

    /// <summary>Forgets the previous user's motion and look.</summary>
    public void ResetParameter()
    {
        CancellationTokenSourceHelper.Recreate(ref _cts);
        _prevDataVersion = 0;
        _faces.Clear();
        _turns.Clear();
        ResetRotation();
        _faceMotion.OnNext(SimpleFaceMotion.Empty);
        avatarEmoteResolver.Clear();
        _isFullMotion.Value = false;
        // A new subscriber would otherwise get the previous user's last pose.
        _fullMotion.Value = null;
    }

    public void ResetRotation() => _avatarRotationY.Value = 0;

    public void Dispose()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _cts);
        avatarEmoteResolver.Clear();
    }

    /// <summary>A track without a face says that the face has not moved.</summary>
    private void UpdateFace(AvatarMotionData? sample, bool hasNewTrack)
    {
        if (sample is not null || (hasNewTrack && _faces.HasLatestData))
            _faces.SetLatestData(App.Time.UnscaledNow, sample ?? _faces.LatestData);
        if (!_faces.HasLatestData)
            return;
        var face = _faces.GetLerpData(App.Time.UnscaledNow, static (from, to, ratio) => AvatarMotionData.Lerp(from, to, ratio));
        face.BlendShape.CopyTo(_blendShapes);
        _faceMotion.OnNext(new SimpleFaceMotion(face.Position, Rotations.FromAngles(face.Euler), _blendShapes));
    }

    private void UpdateTurn(float? sample, bool hasNewTrack)
    {
        if (sample is not null || hasNewTrack)
            _turns.SetLatestData(App.Time.UnscaledNow, sample ?? _turns.LatestData);
        if (_turns.HasLatestData)
            _avatarRotationY.Value = _turns.GetLerpData(App.Time.UnscaledNow, float.Lerp);
    }

    /// <summary>Null for what cannot be read: the avatar keeps the look that it has.</summary>
    private static UserAvatar? ReadLook(UserAvatarData data)
    {
        try
        {
            var look = data.UserBytes is { Length: > 0 } bytes
                ? new UserAvatar(Api.UserAvatar.Parser.ParseFrom(bytes))
                : JsonSerializer.Deserialize<UserAvatar>(data.UserJson);
            return look is not null && MotionRules.IsValid(look) ? look : null;
        }
        catch (Exception error) when (error is JsonException or InvalidProtocolBufferException)
        {
            return null;
        }
    }

    public sealed class Factory : Factory<SarnetAvatarSource>;
}
