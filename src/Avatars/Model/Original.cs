namespace Tesmira.Avatars;

/// <summary>The body type of an avatar, of a part or of a set of parts. Each body has its own skeleton, parts and colours.</summary>
public enum Original
{
    F001,
    M001,

    /// <summary>Fits every body.</summary>
    All,
    Undefined,
}
