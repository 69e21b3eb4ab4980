namespace Tesmira.Features;

/// <summary>A photo that fills the main camera's frame behind everything else, and is cropped on one axis for that.</summary>
public sealed class Backdrop : Component
{
    /// <summary>Anywhere behind the avatar would do: the size is made to fit the distance.</summary>
    private const float Distance = 30;

    private static readonly NameHash MainTexture = "_MainTex";

    private MeshRenderer _renderer = null!;
    private Material _material = null!;

    /// <summary>Called in every frame, since a webcam's texture comes and goes.</summary>
    public Func<(Texture? Photo, bool IsMirrored)> Source { get; set; } = static () => default;

    /// <summary>After the cameras have moved.</summary>
    protected override int LateOrder => 50;

    protected override void OnCreate()
    {
        _renderer = Owner.Require<MeshRenderer>();
        _material = new Material(App.Assets.Load<Shader>("Tesmira/Shaders/Backdrop")!);
        _renderer.SharedMaterials = [_material];
    }

    protected override void OnDestroy() => _material.Destroy();

    protected override void OnLate()
    {
        var (photo, isMirrored) = Source();
        _renderer.Enabled = photo != null;
        _material.Set(MainTexture, photo);
        if (photo == null || App.Scene.MainCamera is not { } camera)
            return;
        var size = new Vector2(photo.Width, photo.Height);
        var fit = camera.PixelSize / size;
        var metresPerPixel = 2 * Distance * MathF.Tan(float.DegreesToRadians(camera.FieldOfView) / 2) / camera.PixelSize.Y;
        size *= MathF.Max(fit.X, fit.Y) * metresPerPixel;
        var aside = -camera.LensShift * camera.PixelSize / 2 * metresPerPixel;
        Owner.Position = camera.Owner.Position + Vector3.Transform(new Vector3(aside, Distance), camera.Owner.Rotation);
        Owner.Rotation = camera.Owner.Rotation;
        Owner.LocalScale = new Vector3(isMirrored ? -size.X : size.X, size.Y, 1);
    }
}
