using Tesmira.Avatars;

namespace Tesmira.Features;

/// <summary>The user's avatar greets a window that opens.</summary>
public sealed class OpeningEmote : Component
{
    /// <summary>Which gesture, by its number.</summary>
    [Authored]
    private readonly int _number = 0;

    /// <summary>The avatar looks up, smiles, and makes the gesture of this number.</summary>
    public static async Task PlayAsync(int gesture, CancellationToken cancellationToken)
    {
        var animation = await MyResources.LoadGestureAnimationAsync(gesture, MyResources.FixedUnLoader, cancellationToken);
        App.Scene.Get<IdleFace>()?.Greet();
        foreach (var avatar in App.Scene.GetAll<AvatarModerator>())
            if (avatar.AvatarType == AvatarType.Local)
                avatar.Controller.Animation?.StartGestureEmoteAnimation(animation);
    }

    protected override void OnStart() => PlayAsync(_number, Lifetime).Forget();
}
