namespace Tesmira.Fishing;

public static class SpriteLoading
{
    /// <summary>Shows the sprite once it has loaded. A later call for the image wins, and a missing sprite leaves it as it is.</summary>
    public static async Task ShowWhenLoaded(this Image image, Func<CancellationToken, Task<Sprite?>> load)
    {
        var token = image.AcquireExclusiveToken();
        var sprite = await load(token);
        if (sprite != null && image != null && !token.IsCancellationRequested)
            (image.Sprite, image.Alpha) = (sprite, 1);
    }
}
