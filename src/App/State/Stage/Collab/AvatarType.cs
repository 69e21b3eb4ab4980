namespace Tesmira.Features;

/// <summary>Whose avatar it is.</summary>
public enum AvatarType
{
    /// <summary>The signed-in user's own avatar.</summary>
    Local,

    /// <summary>The live's owner, when that is somebody else.</summary>
    Remote0,

    /// <summary>The first guest.</summary>
    Remote1,
    Remote2,
    Remote3,

    /// <summary>Not on the common stage: avatars that features make for themselves.</summary>
    Other,
}
