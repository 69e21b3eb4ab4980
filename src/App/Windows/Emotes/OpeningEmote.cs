using Tesmira.Avatars;

namespace Tesmira.Features;

/// <summary>Lets the user's avatar greet when a window opens.</summary>
public sealed class OpeningEmote : Component
{
    /// <summary>Repeats the gesture until another one begins, or the caller ends.</summary>
    private static readonly AvatarAnimationAdditionalParameter HoldingOn = AvatarAnimationAdditionalParameter.Transition with
    {
        OverrideIsLoop = true,
        WaitLoopFunc = static async (_, _, end) =>
        {
            await App.Frame.Until(static () => false, end);
            return true;
        },
    };

    /// <summary>The gesture's id.</summary>
    [Authored]
    private readonly int _number = 0;

    /// <summary>The avatar looks up and makes the gesture with this id, and the face that goes with it.</summary>
    /// <param name="worldAvatar">The user's avatar where that is not the one on the common stage.</param>
    /// <param name="holdsOn">Whether it goes on until another gesture begins, or the token is cancelled.</param>
    public static async Task PlayAsync(int gesture, CancellationToken cancellationToken, AvatarModerator? worldAvatar = null, bool holdsOn = false)
    {
        foreach (var avatar in App.Scene.GetAll<AvatarModerator>().ToList())
            if (avatar.AvatarType == AvatarType.Local || avatar == worldAvatar)
                await PlayOnAsync(avatar, gesture, cancellationToken, holdsOn);
    }

    /// <summary>The same for any avatar. Only the user's own face is not set by somebody else.</summary>
    public static async Task PlayOnAsync(AvatarModerator avatar, int gesture, CancellationToken cancellationToken, bool holdsOn = false)
    {
        var animation = await MyResources.LoadGestureAnimationAsync(gesture, MyResources.FixedUnLoader, cancellationToken);
        if (avatar.AvatarType == AvatarType.Local)
            App.Scene.Get<IdleFace>()?.Show(FaceExpression.OfGesture(gesture));
        if (holdsOn)
            avatar.Controller.Animation?.StartGestureAnimationAsync(animation, HoldingOn, cancellationToken).Forget();
        else
            avatar.Controller.Animation?.StartGestureEmoteAnimation(animation);
    }

    protected override void OnStart() => PlayAsync(_number, Lifetime).Forget();
}
