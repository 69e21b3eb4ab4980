namespace Tesmira.Features;

/// <summary>
/// Says how an avatar on stage moves and what it wears, for the user of this device or somebody else. Each new subscriber gets the latest
/// values at once; whoever attaches a source does not own it.
/// </summary>
public interface IAvatarSource
{
    /// <summary>Whether this is the user of this device, whose emotes are sent to viewers.</summary>
    bool IsLocalSource { get; }

    /// <summary>How far the avatar is turned, in degrees.</summary>
    ReadOnlyReactiveProperty<float> AvatarRotationY { get; }

    ReadOnlyReactiveProperty<SimpleFaceMotion> FaceMotion { get; }

    /// <summary>Targets for inverse kinematics, used while <see cref="IsVrik"/> is true.</summary>
    ReadOnlyReactiveProperty<FullIKMotion?> FullIKMotion { get; }

    /// <summary>The rotations of all bones, used while <see cref="IsVrik"/> is false.</summary>
    ReadOnlyReactiveProperty<FullMotion?> FullMotion { get; }

    /// <summary>Whether inverse kinematics moves the body. It overrides <see cref="IsFullMotion"/>.</summary>
    ReadOnlyReactiveProperty<bool> IsVrik { get; }

    ReadOnlyReactiveProperty<bool> IsFullMotion { get; }

    /// <summary>Emits each emote that the avatar should play.</summary>
    Observable<PlayAvatarEmoteParameter> OnPlayAvatarEmote();

    /// <summary>Emits each look that the avatar should change to.</summary>
    Observable<UserAvatarOrParts> OnReloadAvatar();

    /// <summary>Clears motion and rotation, so that the next avatar starts without the last pose.</summary>
    void ResetParameter();

    /// <summary>Turns the avatar to the front.</summary>
    void ResetRotation();
}

/// <summary>Lets the feature that owns an avatar refuse its emotes.</summary>
public interface IAvatarEmoteHandler
{
    /// <summary>A refused emote is neither played nor sent.</summary>
    bool CanPlayAvatarEmote(PlayAvatarEmoteParameter playParameter);
}
