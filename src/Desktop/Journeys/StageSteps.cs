using Tesmira.Avatars;

namespace Tesmira.Desktop;

/// <summary>Shows what the avatar on stage can do, without a way there through windows.</summary>
internal static class StageSteps
{
    private static AvatarModerator Avatar =>
        App.Scene.GetAll<AvatarModerator>().First(avatar => avatar.AvatarType == AvatarType.Local && avatar.CharacterView != null);

    /// <summary>Looks at the avatar from a prepared place, as Near or Far.</summary>
    [Step("camera")]
    public static void Camera(string position)
    {
        var (avatar, zoomer) = (Avatar, App.Scene.Get<CameraZoomer>()!);
        zoomer.ResetZoom(Enum.Parse<CameraPosition>(position), avatar.Original, avatar.Owner, avatar.CharacterView.GetTransform(Bone.Head));
    }

    /// <summary>Plays an emote by its number.</summary>
    [Step("emote")]
    public static async Task Emote(float number) =>
        Avatar.Controller.Animation!.StartGestureEmoteAnimation(
            await MyResources.LoadGestureAnimationAsync((int)number, MyResources.FixedUnLoader, CancellationToken.None)
        );

    /// <summary>Plays a movement of the whole body by its number.</summary>
    [Step("base")]
    public static void Base(float number) => Avatar.Controller.Animation!.StartBaseAnimationAsync((int)number).Forget();
}
