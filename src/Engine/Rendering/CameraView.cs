using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// What shaders need to know about a camera and its image. The fields have the same memory layout as the CameraBlock in Common.glsl.
/// </summary>
[StructLayout(LayoutKind.Sequential)]
internal readonly struct CameraView
{
    public readonly Matrix4x4 View;
    public readonly Matrix4x4 Projection;
    public readonly Matrix4x4 ViewProjection;

    /// <summary>The camera's position with w = 1; without perspective, the direction towards the camera with w = 0.</summary>
    public readonly Vector4 Eye;

    /// <summary>The image's width and height in pixels, then 1 / width and 1 / height.</summary>
    public readonly Vector4 Picture;

    /// <summary>Seconds of the scaled and the unscaled clock, and the length of the frame.</summary>
    public readonly Vector4 Clock;

    private CameraView(in Matrix4x4 view, in Matrix4x4 projection, Vector4 eye, Vector2 size)
    {
        View = view;
        Projection = projection;
        ViewProjection = view * projection;
        Eye = eye;
        Picture = new Vector4(size, 1 / size.X, 1 / size.Y);
        var time = App.Time;
        Clock = new Vector4((float)time.Now, (float)time.UnscaledNow, time.Delta, 0);
    }

    /// <summary>For drawing in 2D without a camera: the image reaches from -1 to 1.</summary>
    public static CameraView Flat(Vector2 size) => new(Matrix4x4.Identity, Matrix4x4.Identity, new Vector4(0, 0, -1, 0), size);

    public static CameraView Of(Camera camera, Vector2 size) => Of(camera, size, Vector2.One);

    /// <param name="camera">The camera that sees the scene.</param>
    /// <param name="imageSize">The image's size in pixels.</param>
    /// <param name="framed">The share of the image, around its centre, that the field of view fills. Around it, more of the scene shows.</param>
    public static CameraView Of(Camera camera, Vector2 imageSize, Vector2 framed)
    {
        var owner = camera.Owner;
        var size = imageSize * framed;
        // The owner's scale doesn't change what the camera sees.
        var view = Matrix4x4.CreateTranslation(-owner.Position) * Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(owner.Rotation));
        var projection = camera.OrthographicSize is { } half
            ? Orthographic(half, size.X / size.Y, camera.Near, camera.Far)
            : Perspective(camera, size.X / size.Y);
        projection *= Matrix4x4.CreateScale(framed.X, framed.Y, 1);
        var eye = camera.OrthographicSize is null ? new Vector4(owner.Position, 1) : new Vector4(-owner.Forward, 0);
        return new CameraView(view, projection, eye, imageSize);
    }

    /// <summary>Whether any of the box can be in the image (frustum culling).</summary>
    public bool Sees(Bounds box)
    {
        var center = box.Center;
        var reach = box.Size / 2;
        var m = ViewProjection;
        var x = new Vector4(m.M11, m.M21, m.M31, m.M41);
        var y = new Vector4(m.M12, m.M22, m.M32, m.M42);
        var z = new Vector4(m.M13, m.M23, m.M33, m.M43);
        var w = new Vector4(m.M14, m.M24, m.M34, m.M44);
        return IsBefore(w + x) && IsBefore(w - x) && IsBefore(w + y) && IsBefore(w - y) && IsBefore(w + z) && IsBefore(w - z);

        bool IsBefore(Vector4 plane)
        {
            var normal = new Vector3(plane.X, plane.Y, plane.Z);
            return Vector3.Dot(normal, center) + plane.W + Vector3.Dot(Vector3.Abs(normal), reach) >= 0;
        }
    }

    /// <summary>Distance in front of the camera, along its direction.</summary>
    public float DepthOf(Vector3 position) => position.X * View.M13 + position.Y * View.M23 + position.Z * View.M33 + View.M43;

    /// <summary>How many pixels high a metre is at this distance in front of the camera.</summary>
    public float PixelsPerMetre(float distance) => Projection.M22 * Picture.Y / 2 / (Eye.W == 0 ? 1 : Math.Max(distance, 0.01f));

    /// <summary>Maps the world's Z, which leads away from the camera, to OpenGL's depth from -1 to 1.</summary>
    private static Matrix4x4 Perspective(Camera camera, float aspect)
    {
        var near = camera.Near;
        var far = camera.Far;
        var height = 1 / MathF.Tan(float.DegreesToRadians(camera.FieldOfView) / 2);
        return new Matrix4x4
        {
            M11 = height / aspect,
            M22 = height,
            M31 = camera.WholeShift.X,
            M32 = camera.WholeShift.Y,
            M33 = (far + near) / (far - near),
            M34 = 1,
            M43 = -2 * far * near / (far - near),
        };
    }

    private static Matrix4x4 Orthographic(float half, float aspect, float near, float far) =>
        new()
        {
            M11 = 1 / (half * aspect),
            M22 = 1 / half,
            M33 = 2 / (far - near),
            M43 = -(far + near) / (far - near),
            M44 = 1,
        };
}
