namespace Tesmira.Features;

/// <summary>Makes avatars for features that need their own. They belong to the caller, who destroys their objects.</summary>
public interface IAvatarModeratorFactory
{
    AvatarModerator Create();
}
