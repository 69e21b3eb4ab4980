namespace Tesmira.Features;

/// <summary>How a form loads and keeps its pictures.</summary>
internal static class FormImages
{
    /// <summary>Shows the picture once it has come. Nobody waits for it: a form can be answered without.</summary>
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

    /// <summary>Shows the texture in its own proportions, and destroys it when it is replaced or the image goes.</summary>
    public static void ShowOwned(this TextureImage image, ImageTexture? texture)
    {
        if (image.Texture != null)
            image.Texture.Destroy();
        image.Texture = texture;
        image.Enabled = texture != null;
        if (texture == null)
            return;
        App.Ui.LayoutNow(); // its frame may only just have been switched on
        image.Owner.Require<KeepAspect>().Ratio = (float)texture.Width / texture.Height;
        image.Lifetime.Register(() => texture.Destroy());
    }
}
