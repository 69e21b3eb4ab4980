namespace Tesmira.Fishing;

public static class SpriteLoading
{
    /// <summary>Shows the sprite once it has loaded. A later call for the image wins, and a missing sprite leaves it as it is.</summary>
    /// <returns>Ends without a picture that takes too long, which still appears when it comes.</returns>
    public static Task ShowWhenLoaded(this Image image, Func<CancellationToken, Task<Sprite?>> load)
    {
        var token = image.AcquireExclusiveToken();
        var shown = Show();
        shown.Forget();
        return Waits.Until(() => shown.IsCompleted, Waits.MaxPictureSeconds, token);

        async Task Show()
        {
            var sprite = await load(token);
            if (sprite != null && image != null && !token.IsCancellationRequested)
            {
                image.Sprite = sprite;
                image.Alpha = 1;
            }
        }
    }

    /// <summary>The same for an image that is used again: it never shows what it showed before.</summary>
    public static Task Replace(this Image image, Func<CancellationToken, Task<Sprite?>> load)
    {
        image.ShowOrHide(null);
        return image.ShowWhenLoaded(load);
    }

    public static void ShowOrHide(this Image image, Sprite? sprite)
    {
        image.Sprite = sprite;
        image.Alpha = sprite != null ? 1 : 0;
    }
}
