/*
 * Makes a picture in one of two ways: all running screen cameras are redirected to a buffer for
 * one regular frame, or a single camera is drawn by hand with altered settings. Both copy the
 * buffer into an image, destroy the buffer and undo the camera changes before saving.
 * SaveAndDestroyAsync takes ownership of the image, writes the file and then sends the host its
 * path.
 */
namespace Tesmira.DevTools;

/// <summary>Renders the screen at any size into a PNG file in the user's folder, and tells the host where it is.</summary>
public sealed class DebugScreenshotService(ScreenshotService screenshotService, INativeInterfaceOutput nativeInterfaceOutput)
{
    private static readonly CullingMaskSettings TransparentScreenshotCullingMaskSettings = new(Layer.HostAvatar, Layer.Default, Layer.Pause);

    /// <returns>The file's path.</returns>
    public async Task<string> TakeScreenShot(int width, int height, int antiAliasing, CancellationToken cancellationToken)
    {
        // Cancelling is possible only here, while no camera has been changed.
        await App.Frame.Next(cancellationToken);
        // Cameras that already have a target are left out, so null is the right value to put back
        // afterwards.
        var cameras = App.Scene.GetAll<Camera>().Where(static camera => camera.Running && camera.Target == null).ToList();
        var buffer = new RenderTarget(width, height, depthBits: 24) { Samples = antiAliasing };
        cameras.ForEach(camera => camera.Target = buffer);
        // The buffer is filled once the frame has been drawn. This wait ignores cancellation,
        // which would otherwise leave the cameras drawing into the buffer.
        await App.Frame.Yield(Stage.EndOfFrame, CancellationToken.None);
        var image = ReadAndDestroy(buffer);
        // A camera may have been destroyed during the wait.
        foreach (var camera in cameras.Where(static camera => camera != null))
            camera.Target = null;
        return await SaveAndDestroyAsync(image);
    }

    /// <summary>Avatars and what they hold, without background and interface. Null when there is no camera.</summary>
    public async Task<string?> TakeTransparentScreenShot(int width, int height, int antiAliasing, CancellationToken cancellationToken)
    {
        await App.Frame.Next(Stage.EndOfFrame, cancellationToken);
        var camera = App.Scene.MainCamera is { Running: true } main ? main : screenshotService.GetCameraList().FirstOrDefault();
        if (camera == null)
            return null;
        var buffer = new RenderTarget(width, height, depthBits: 24) { Samples = antiAliasing };
        // The camera's own settings are kept and put back around the draw. There is no await in
        // between, so no regular frame is drawn with the altered ones.
        var layers = camera.LayerSet;
        var background = camera.Background;
        var clear = camera.Clear;
        camera.LayerSet = TransparentScreenshotCullingMaskSettings.Mask;
        camera.Background = Color.Clear;
        camera.Clear = CameraClear.Color;
        App.Graphics.Draw(camera, buffer);
        camera.LayerSet = layers;
        camera.Background = background;
        camera.Clear = clear;
        return await SaveAndDestroyAsync(ReadAndDestroy(buffer));
    }

    /// <summary>The file is named after the time, and never replaces another.</summary>
    public async Task<string> SaveAndDestroyAsync(ImageTexture image)
    {
        // Encoding runs on a pool thread to keep frames going, so the image may be destroyed only
        // after the await.
        var png = await Task.Run(() => image.Encode(ImageFormat.Png));
        image.Destroy();
        // The name counts whole seconds, so shots within one second collide: the second gets "-2"
        // before its extension, the third "-3".
        var name = Path.Combine(Directory.CreateDirectory(AppHost.Current.DataFolder).FullName, $"{DateTimeOffset.UtcNow.ToUnixTimeSeconds()}");
        var path = name + ".png";
        for (var number = 2; File.Exists(path); number++)
            path = $"{name}-{number}.png";
        // CreateNew throws if the file has appeared since the check, instead of overwriting it.
        // The block closes the file before the event goes out, so the host finds it complete.
        await using (var file = new FileStream(path, FileMode.CreateNew))
            await file.WriteAsync(png);
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeDebugScreenShotEvent(path));
        return path;
    }

    private static ImageTexture ReadAndDestroy(RenderTarget buffer)
    {
        var image = ImageTexture.CopyOf(buffer);
        buffer.Destroy();
        return image;
    }
}
