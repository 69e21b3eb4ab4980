namespace Tesmira.Avatars;

/// <summary>Puts an avatar back on its soles after somebody has posed it.</summary>
public interface IAvatarHeelSoleApplier
{
    void ApplyHeelSoleDirect();
}
