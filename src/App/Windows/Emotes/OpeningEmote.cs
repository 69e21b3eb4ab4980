using Tesmira.Avatars;

namespace Tesmira.Features;

/// <summary>The user's avatar greets a window that opens.</summary>
public sealed class OpeningEmote : Component
{
    /// <summary>Which gesture, by its number.</summary>
    [Authored]
    private readonly int _number = 0;

    protected override void OnStart() => PlayAsync().Forget();

    private async Task PlayAsync()
    {
        var gesture = await MyResources.LoadGestureAnimationAsync(_number, MyResources.FixedUnLoader, Lifetime);
        App.Scene.Get<IdleFace>()?.Greet();
        foreach (var avatar in App.Scene.GetAll<AvatarModerator>())
            if (avatar.AvatarType == AvatarType.Local)
                avatar.Controller.Animation?.StartGestureEmoteAnimation(gesture);
    }
}
