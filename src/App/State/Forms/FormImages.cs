namespace Tesmira.Features;

/// <summary>How a form loads and keeps its images.</summary>
internal static class FormImages
{
    /// <summary>Shows the image once it has loaded. Nothing waits for it: a form can be answered without it.</summary>
    public static void LoadInBackground(
        this NetworkImageRepository images,
        string? url,
        Action<ImageTexture> show,
        IErrorHandler errorHandler,
        CancellationToken cancel
    )
    {
        if (!string.IsNullOrEmpty(url))
            LoadAsync().Forget();

        async Task LoadAsync()
        {
            var response = await NetworkUtil.SilentRetryAsync(token => images.GetImageAsync(url, token), errorHandler, cancel);
            if (response.Ok)
                show(response.Result);
        }
    }

    /// <summary>Shows the texture in its own proportions, and destroys it when it is replaced or the image is destroyed.</summary>
    public static void ShowOwned(this TextureImage image, ImageTexture? texture)
    {
        if (image.Texture != null)
            image.Texture.Destroy();
        image.Texture = texture;
        image.Enabled = texture != null;
        if (texture == null)
            return;
        App.Ui.LayoutNow(); // its parent may only just have been activated
        image.Owner.Require<KeepAspect>().Ratio = (float)texture.Width / texture.Height;
        image.Lifetime.Register(() => texture.Destroy());
    }
}
