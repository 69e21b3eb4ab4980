namespace Engine;

/// <summary>
/// What the window shows around the screen's picture if it is wider or higher than that: more of the world, dimmed by the same veils, or the
/// wallpaper where a page hides the world.
/// </summary>
internal sealed class Surround(AppHost host, Graphics graphics)
{
    private static readonly NameHash Tint = "_Color";
    private static readonly NameHash TilingAndOffset = "_MainTex_ST";

    private readonly Material _paint = new(graphics.Shaders.Find("Engine/Sprite")!);

    /// <summary>As large as the window, with the screen's picture in its middle. Null where that fills the window.</summary>
    public RenderTarget? Picture { get; private set; }

    /// <summary>Repeated beside pages.</summary>
    public Texture? Wallpaper { get; set; }

    /// <summary>Adapts <see cref="Picture"/> to the window's size. Returns false if that hasn't changed.</summary>
    public bool Fit()
    {
        var beside = host.Screen.Beside;
        if (beside == default)
        {
            var previous = Picture;
            Picture = null;
            if (previous != null)
                previous.DestroyNow();
            return previous is not null;
        }
        var width = host.Screen.Width + 2 * beside.X;
        var height = host.Screen.Height + 2 * beside.Y;
        if (Picture != null && Picture.Width == width && Picture.Height == height)
            return false;
        if (Picture == null)
            Picture = new RenderTarget(width, height) { Multisampled = true };
        Picture.Resize(width, height);
        Picture.FramedShare = new Vector2(host.Screen.Width, host.Screen.Height) / new Vector2(width, height);
        return true;
    }

    /// <summary>Repeats over the whole window what covers all of the screen: pages, and the veils of dialogs.</summary>
    public void Cover(GpuContext gpu, ScreenPlan plan)
    {
        if (Picture == null)
            return;
        if (!plan.BeginsWithCamera)
            Picture.Fill(gpu, host.Options.Background);
        foreach (var (camera, layer) in plan.Steps)
            if (camera == null)
                foreach (var fill in layer.Canvas.Fills)
                    Lay(fill);
    }

    private void Lay(PlainFill fill)
    {
        var wallpaper = fill.IsPage ? Wallpaper : null;
        _paint.Set(Tint, wallpaper == null ? fill.Color with { A = fill.Color.A * fill.Alpha } : new Color(1, 1, 1, fill.Alpha));
        _paint.Set(
            TilingAndOffset,
            wallpaper == null
                ? new Vector4(1, 1, 0, 0)
                : new Vector4((float)Picture!.Width / wallpaper.Width, (float)Picture.Height / wallpaper.Height, 0, 0)
        );
        graphics.Blitter.Draw(wallpaper, Picture!, _paint, 0);
    }
}
