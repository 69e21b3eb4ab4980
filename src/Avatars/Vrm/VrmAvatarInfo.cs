namespace Tesmira.Avatars;

/// <summary>A character of a user's own, as a VRM file.</summary>
/// <param name="Original">The body whose animations it plays.</param>
/// <param name="Data">The file, or null when there is none.</param>
public readonly record struct VrmAvatarInfo(string PumloId, Original Original, byte[]? Data)
{
    public bool IsValid => Data != null;
}
