namespace Tesmira.Features;

public static class DevPoseExtensions
{
    /// <summary>Takes the avatar as it would stand without its heels, so that the pose suits any shoes.</summary>
    public static void SaveFromAvatar(this DevPoseParameter pose, ICharacterSkeleton baseCharacterSkeleton, AvatarController avatarController)
    {
        var ignored = avatarController.IgnoreApplyHeelSole;
        avatarController.IgnoreApplyHeelSole = true;
        avatarController.RemoveHeelSole();
        pose.SaveFromAvatar(baseCharacterSkeleton);
        avatarController.IgnoreApplyHeelSole = ignored;
        avatarController.ApplyHeelSoleDirect();
    }
}
