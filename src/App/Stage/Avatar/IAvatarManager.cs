namespace Tesmira.Features;

/// <summary>The avatars of a feature that brings its own, as a world does.</summary>
public interface IAvatarManager : IAvatarStateHolder, IDisposable
{
    /// <summary>Whether these avatars replace those of the common stage.</summary>
    bool DisableDefaultAvatarSystem { get; }

    Observable<AvatarModerator> OnAvatarAdded { get; }
    IEnumerable<AvatarModerator> GetAvatars();

    /// <summary>A user's avatar, or null.</summary>
    AvatarModerator? FindAvatar(string pumloId);
}
