namespace Tesmira.Features;

/// <summary>Half closed eyes look bored in a still picture, so cameras wait for a blink to end.</summary>
internal static class OpenEyes
{
    /// <summary>Users who keep their eyes shut for longer do so on purpose.</summary>
    private const float MaxSeconds = 0.6f;

    public static async Task WaitAsync(CancellationToken cancellationToken)
    {
        for (var waited = 0f; waited < MaxSeconds && IsAnyoneBlinking(); waited += App.Time.Delta)
            await App.Frame.Next(cancellationToken);
    }

    private static bool IsAnyoneBlinking() => App.Scene.GetAll<AvatarController>().Any(static avatar => avatar.IsBlinking);
}
