/*
 * Checks that painting with Skia and drawing the scene can take turns on one graphics context,
 * using an offscreen window without a running app.
 */
using SkiaSharp;

public class GpuContextTests
{
    [Fact]
    public void Switching_to_the_scene_and_back_does_not_disturb_painting()
    {
        using var window = Window.Open(new AppOptions { Offscreen = true });
        var gpu = window.Gpu;
        var target = new RenderTarget(64, 32);
        using var ink = new SKPaint { Color = SKColors.Red };
        // Repeated, so that state left behind by one round can spoil the next.
        for (var round = 0; round < 20; round++)
        {
            gpu.EnterPainting();
            var canvas = gpu.SurfaceOf(target).Canvas;
            canvas.Clear(SKColors.Blue);
            canvas.DrawRect(0, 0, 16, 8, ink);
            gpu.EnterScene();
        }
        var picture = new ImageTexture(64, 32);
        picture.ReadFrom(gpu, target, new Rect(0, 0, 64, 32));
        Assert.Equal("0000FFFF", picture.At(0, 0));
        // Skia counts rows from the top, At from the bottom, so the painted corner is in row 31.
        Assert.Equal("FF0000FF", picture.At(0, 31));
    }
}
