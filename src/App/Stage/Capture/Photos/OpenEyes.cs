namespace Tesmira.Features;

/// <summary>Half closed eyes look bored in a still picture, so nobody blinks while a camera takes one.</summary>
internal static class OpenEyes
{
    /// <summary>As long as a blink takes. Eyes that are shut for longer belong to the pose, which would be over after a longer wait.</summary>
    private const float MaxSeconds = 0.2f;

    /// <summary>Opens the user's own eyes, and waits for those that a tracker or another device moves.</summary>
    public static async Task WaitAsync(CancellationToken cancellationToken)
    {
        if (App.Scene.Get<IdleFace>() is { } face)
            face.HoldStill();
        // Only at the end of a frame have the avatars taken on the faces that it shows.
        await App.Frame.Next(Stage.EndOfFrame, cancellationToken);
        for (var waited = 0f; waited < MaxSeconds && IsAnyoneBlinking(); waited += App.Time.Delta)
            await App.Frame.Next(Stage.EndOfFrame, cancellationToken);
    }

    private static bool IsAnyoneBlinking() => App.Scene.GetAll<AvatarController>().Any(static avatar => avatar.IsBlinking);
}
