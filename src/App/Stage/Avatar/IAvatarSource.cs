namespace Tesmira.Features;

/// <summary>
/// What an avatar on stage does, whoever is behind it. The values are kept and given to each new subscriber; who attaches a source
/// does not own it.
/// </summary>
public interface IAvatarSource
{
    /// <summary>How far the avatar is turned, in degrees.</summary>
    ReadOnlyReactiveProperty<float> AvatarRotationY { get; }

    ReadOnlyReactiveProperty<SimpleFaceMotion> FaceMotion { get; }

    /// <summary>All bones, where the whole body is tracked; null where it no longer is.</summary>
    Observable<FullMotion?> FullMotion => Observable.Empty<FullMotion?>();

    /// <summary>Asks the avatar to play an emote.</summary>
    Observable<AvatarEmoteContainer> OnPlayAvatarEmote => Observable.Empty<AvatarEmoteContainer>();

    /// <summary>Asks the avatar to show another look. Not every source does.</summary>
    Observable<UserAvatarOrParts> OnReloadAvatar() => Observable.Empty<UserAvatarOrParts>();

    /// <summary>Goes back to how it was at the start.</summary>
    void ResetParameter();

    /// <summary>Turns the avatar to the front.</summary>
    void ResetRotation();

    /// <summary>The avatar takes on a look.</summary>
    void HearOfLook(UserAvatar look) { }

    /// <summary>The avatar plays an emote; one that it was asked for may have been refused.</summary>
    void HearOfEmote(AvatarEmoteContainer emote) { }
}
