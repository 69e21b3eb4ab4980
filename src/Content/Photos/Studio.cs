using Engine;
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>
/// The engine without a window, with all content that was made, to photograph it. One camera looks at whatever stands at
/// the origin.
/// </summary>
internal sealed class Studio : IDisposable
{
    private const float LensHeight = 36 / 50f; // a 50 mm lens: faces keep their shape

    /// <summary>Drawn this much larger and then made smaller, for smooth edges.</summary>
    private const int Finer = 2;

    private readonly AppHost _host;
    private readonly Camera _camera;

    public Studio(ProjectFolder project, int width, int height)
    {
        _host = AppHost.Start(
            new AppOptions
            {
                Offscreen = true,
                WindowWidth = 64,
                WindowHeight = 64,
                // Those that take photographs themselves may be at work beside this one.
                AssetRoots =
                [
                    .. Generators
                        .All.Where(generator => !generator.IsLast)
                        .SelectMany(generator => Roots(Path.Combine(project.Made, generator.Name)))
                        .Order(StringComparer.Ordinal),
                ],
            }
        );
        App.Graphics.LightDirection = Vector3.Normalize(new(.42f, .50f, .76f));
        _camera = new SceneObject("Camera").Add<Camera>();
        _camera.Clear = CameraClear.Color;
        _camera.Near = .03f; // for ears and mouths
        _camera.FieldOfView = float.RadiansToDegrees(2 * MathF.Atan(LensHeight / 2));
        _camera.Target = new RenderTarget(width * Finer, height * Finer, 24);
    }

    /// <summary>Lets time pass: animators move, springs settle.</summary>
    public void Wait(float seconds)
    {
        _camera.Enabled = false;
        for (var frame = 0; frame < seconds * 60; frame++)
            _host.Step();
        _camera.Enabled = true;
    }

    /// <summary>
    /// A picture that is as high as the given metres at the target. The camera stands aside by the turn and above by the
    /// rise, in degrees.
    /// </summary>
    public SKBitmap Photograph(Vector3 target, float height, float turn, float rise, Color background)
    {
        var distance = height / LensHeight;
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(turn));
        var (up, along) = MathF.SinCos(float.DegreesToRadians(rise));
        _camera.Background = background;
        _camera.Owner.Position = target + new Vector3(-sin * along, up, cos * along) * distance;
        _camera.Owner.LookAt(target);
        _host.Step(0);
        var picture = new ImageTexture(_camera.Target!.Width, _camera.Target.Height);
        picture.ReadFrom(_camera.Target, new Rect(0, 0, picture.Width, picture.Height));
        using var large = SKBitmap.Decode(picture.Encode(ImageFormat.Png));
        picture.Destroy();
        return large.Resize(
            new SKImageInfo(large.Width / Finer, large.Height / Finer),
            new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear)
        );
    }

    public void Dispose() => _host.Dispose();

    private static IEnumerable<string> Roots(string generator) =>
        [
            .. Directory.Exists(Path.Combine(generator, ContentOutput.BundleFolder))
                ? Directory.GetDirectories(Path.Combine(generator, ContentOutput.BundleFolder))
                : [],
            .. Directory.Exists(Path.Combine(generator, ContentOutput.BuiltInFolder))
                ? [Path.Combine(generator, ContentOutput.BuiltInFolder)]
                : (string[])[],
        ];
}
