namespace Tesmira.Features;

/// <summary>Passes on the face, the turn of the head and the emotes, but keeps the avatar on the spot where the game has put it.</summary>
public sealed class PositionDisabledAvatarSource(IAvatarSource source) : IAvatarSource, IDisposable
{
    public bool IsLocalSource => source.IsLocalSource;
    public ReadOnlyReactiveProperty<float> AvatarRotationY { get; } = new ReactiveProperty<float>();

    /// <summary>Without a comparer, so that a face that holds still is passed on too.</summary>
    public ReadOnlyReactiveProperty<SimpleFaceMotion> FaceMotion { get; } =
        source
            .FaceMotion.Select(static face => face.IsValid ? new(Vector3.Zero, face.Quaternion, face.Dictionary!) : face)
            .ToReadOnlyReactiveProperty(equalityComparer: null);
    public ReadOnlyReactiveProperty<FullIKMotion?> FullIKMotion { get; } = new ReactiveProperty<FullIKMotion?>();
    public ReadOnlyReactiveProperty<FullMotion?> FullMotion { get; } = new ReactiveProperty<FullMotion?>();
    public ReadOnlyReactiveProperty<bool> IsVrik { get; } = new ReactiveProperty<bool>();
    public ReadOnlyReactiveProperty<bool> IsFullMotion => IsVrik;

    public Observable<PlayAvatarEmoteParameter> OnPlayAvatarEmote() => source.OnPlayAvatarEmote();

    public Observable<UserAvatarOrParts> OnReloadAvatar() => source.OnReloadAvatar();

    public void ResetParameter() => source.ResetParameter();

    public void ResetRotation() => source.ResetRotation();

    public void Dispose() => FaceMotion.Dispose();
}
