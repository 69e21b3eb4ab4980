namespace Tesmira.Features;

/// <summary>Half closed eyes look bored in a still picture, so cameras wait for a blink to end.</summary>
internal static class OpenEyes
{
    /// <summary>As long as a blink takes. Eyes that are shut for longer belong to the pose, which would be over after a longer wait.</summary>
    private const float MaxSeconds = 0.2f;

    public static async Task WaitAsync(CancellationToken cancellationToken)
    {
        for (var waited = 0f; waited < MaxSeconds && IsAnyoneBlinking(); waited += App.Time.Delta)
            await App.Frame.Next(cancellationToken);
    }

    private static bool IsAnyoneBlinking() => App.Scene.GetAll<AvatarController>().Any(static avatar => avatar.IsBlinking);
}
