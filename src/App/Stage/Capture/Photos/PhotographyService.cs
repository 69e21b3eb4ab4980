namespace Tesmira.Features;

/// <summary>Turns what a camera sees into a texture, and a texture into the user's profile icon. The caller has to destroy the photos.</summary>
public sealed class PhotographyService(ImageUploadFlow imageUploadFlow)
{
    /// <summary>Outlines are finer than the pixels of a small picture, so it is drawn this much larger and scaled down.</summary>
    private const int Supersampling = 2;

    private readonly ReactiveProperty<ImageTexture?> _icon = new();

    /// <summary>The last icon that was passed for upload, even if the upload has failed. It is destroyed when the next one follows.</summary>
    public ReadOnlyReactiveProperty<ImageTexture?> Icon => _icon;

    public Task<ImageTexture?> TakeSquarePhotoAsync(
        Camera camera,
        int cameraLayer,
        SceneObject? avatarRoot,
        int size,
        CancellationToken cancellationToken
    ) => TakePhotoAsync(camera, cameraLayer, avatarRoot, (size, size), cancellationToken);

    /// <summary>Takes a square from this many rows above the lower edge, kept within the frame. Of a wide frame it takes the middle.</summary>
    public async Task<ImageTexture?> TakeSquarePhotoAsync(
        Camera camera,
        int cameraLayer,
        SceneObject? avatarRoot,
        (int Width, int Height) srcSize,
        int offsetForCropY,
        CancellationToken cancellationToken
    )
    {
        if (!await WaitForFrameAsync(cancellationToken))
            return null;
        var side = srcSize.Width;
        var frame = srcSize.Height >= side ? srcSize : (Width: side * side / srcSize.Height, Height: side);
        var crop = new Rect((frame.Width - side) / 2, Math.Clamp(offsetForCropY, 0, frame.Height - side), side, side);
        return Take(camera, cameraLayer, avatarRoot, frame, crop);
    }

    public Task<ImageTexture?> TakePhotoAsync(
        Camera camera,
        int cameraLayer,
        SceneObject? avatarRoot,
        (int Width, int Height) size,
        CancellationToken cancellationToken
    ) => TakePhotoAsync(camera, cameraLayer, avatarRoot, size, null, default, cancellationToken);

    /// <summary>Takes the photo into a part of the caller's texture. When cancelled, it returns that texture unchanged.</summary>
    public async Task<ImageTexture?> TakePhotoAsync(
        Camera camera,
        int cameraLayer,
        SceneObject? avatarRoot,
        (int Width, int Height) size,
        ImageTexture? dstTexture,
        (int X, int Y) dstOffset,
        CancellationToken cancellationToken
    ) => await WaitForFrameAsync(cancellationToken) ? Take(camera, cameraLayer, avatarRoot, size, null, dstTexture, dstOffset) : dstTexture;

    /// <summary>Takes what the camera sees, without changing any layers. The material, if there is one, is applied to the picture.</summary>
    public async Task<ImageTexture?> TakePhotoWithoutLayerOperationsAsync(
        Camera camera,
        (int Width, int Height) srcSize,
        (int Width, int Height) dstSize,
        ImageTexture? dstTexture,
        Material? blitMaterial,
        CancellationToken cancellationToken
    ) =>
        await WaitForFrameAsync(cancellationToken)
            ? Take(camera, 0, null, srcSize, new Rect(0, 0, dstSize.Width, dstSize.Height), dstTexture, default, blitMaterial)
            : dstTexture;

    public async Task<bool> UploadIconImageAsync(
        ImageTexture texture,
        ProfileRepository.ShootingLocationType type,
        CancellationToken cancellationToken
    )
    {
        var previous = _icon.Value;
        _icon.Value = texture;
        if (previous != null && previous != texture)
            previous.Destroy();
        return await imageUploadFlow.UploadProfileIconAsync("file.png", texture.Encode(ImageFormat.Png), type, cancellationToken);
    }

    /// <summary>Takes the photo at once, with the avatar on the camera's layer for that moment. The camera can stay switched off.</summary>
    internal static ImageTexture Take(
        Camera camera,
        int cameraLayer,
        SceneObject? avatarRoot,
        (int Width, int Height) frame,
        Rect? crop = null,
        ImageTexture? photo = null,
        (int X, int Y) offset = default,
        Material? blitMaterial = null
    )
    {
        var area = crop ?? new Rect(0, 0, frame.Width, frame.Height);
        var layers = avatarRoot == null ? [] : avatarRoot.SelfAndBelow().Select(part => (Part: part, part.Layer)).ToArray();
        var large = RenderTarget.Borrow(frame.Width * Supersampling, frame.Height * Supersampling, depthBits: 24);
        var small = RenderTarget.Borrow(frame.Width, frame.Height);
        try
        {
            if (avatarRoot != null)
                avatarRoot.SetLayerRecursivelyIgnoreGift(cameraLayer);
            App.Graphics.Draw(camera, large);
            App.Graphics.Draw(large, small, blitMaterial);
            if (photo == null)
                photo = new ImageTexture((int)area.Width, (int)area.Height);
            photo.ReadFrom(small, area, offset.X, offset.Y);
            photo.Apply();
            ScreenshotDebugUI.SetTexture(photo);
            return photo;
        }
        finally
        {
            large.Return();
            small.Return();
            foreach (var (part, layer) in layers)
                part.Layer = layer;
        }
    }

    private static async Task<bool> WaitForFrameAsync(CancellationToken cancellationToken)
    {
        try
        {
            await App.Frame.Yield(Stage.EndOfFrame, cancellationToken);
            return true;
        }
        catch (OperationCanceledException)
        {
            return false;
        }
    }
}
