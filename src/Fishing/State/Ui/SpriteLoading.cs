namespace Tesmira.Fishing;

public static class SpriteLoading
{
    /// <summary>Shows the sprite once it has loaded. A later call for the image cancels this one; a missing sprite changes nothing.</summary>
    /// <returns>Completes when the sprite has loaded, or after a few seconds; a late sprite still appears.</returns>
    public static Task ShowWhenLoaded(this Image image, Func<CancellationToken, Task<Sprite?>> load)
    {
        var token = image.AcquireExclusiveToken();
        var shown = Show();
        shown.Forget();
        return App.Frame.Until(() => shown.IsCompleted, Waits.PictureTimeoutSeconds, token);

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

    /// <summary>Like <see cref="ShowWhenLoaded"/>, but for an image that is reused: hides its old sprite at once.</summary>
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
