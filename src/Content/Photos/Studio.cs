using Engine;
using SkiaSharp;
using Tesmira.Avatars;
using Tesmira.Core;

namespace Tesmira.Content;

/// <summary>
/// The engine without a window, with all content that was made, to photograph it. One camera looks at whatever stands at
/// the origin.
/// </summary>
internal sealed class Studio : IDisposable
{
    public const float LensHeight = 36 / 50f; // a 50 mm lens: faces keep their shape

    /// <summary>Photos are drawn this much larger and then scaled down, for smooth edges.</summary>
    private const int Supersampling = 2;

    private readonly AppHost _host;
    private readonly Outfit _outfit;
    private readonly CharacterViewFactory _factory = new(new DebugPerformanceConfig());
    private readonly Camera _camera;
    private readonly RenderTarget _downsampled;
    private ImageTexture _photo;

    public Studio(ProjectFolder project, int width, int height)
    {
        _outfit = new Outfit(project);
        _host = AppHost.Start(AppSetup.MakeOptions(typeof(CharacterView).Assembly) with { Offscreen = true, WindowWidth = 64, WindowHeight = 64 });
        var bundles = Path.Combine(project.Output, ContentOutput.BundleFolder);
        App.Bundles.Source = BundlePacker.SourceOf(bundles);
        Finish(App.Bundles.UpdateListAsync());
        App.Graphics.LightDirection = Vector3.Normalize(new(.42f, .50f, .76f));
        _camera = new SceneObject("Camera").Add<Camera>();
        _camera.Clear = CameraClear.Color;
        _camera.FieldOfView = float.RadiansToDegrees(2 * MathF.Atan(LensHeight / 2));
        _camera.Target = new RenderTarget(width * Supersampling, height * Supersampling, 24);
        _downsampled = new RenderTarget(width, height);
        _photo = new ImageTexture(width, height);
    }

    /// <summary>An avatar that wears "Ha0003:6 To0004 …", each item with the number of its colour.</summary>
    public Mannequin Dress(string body, string skin, string worn)
    {
        var parts = _outfit.PartsOf(body, skin, worn);
        var dressed = Finish(_factory.CreateCharacterViewAsync(parts, null, default));
        for (var frame = 0; frame < 3; frame++)
            _host.Step(0); // enough frames to take its pose, whichever stage it appeared in
        return new Mannequin(
            dressed ?? throw new ContentException($"{body} cannot wear {worn}."),
            [.. parts.Where(part => part.Slot is Slot.Background or Slot.Floor).Select(PlaceBackground)]
        );
    }

    /// <summary>
    /// Lets the graphics driver compile and cache the shader programs for an avatar in a window. Without a graphics card that takes some
    /// seconds, which the program's first start then saves.
    /// </summary>
    public void WarmUpShaders(Mannequin mannequin)
    {
        _camera.Main = true;
        Finish(App.Graphics.PrepareAsync(mannequin.Body));
    }

    /// <summary>Warms up a window's other shaders by drawing the interface, over a stage with a background, a shadow and particles.</summary>
    public void WarmUpWindowShaders()
    {
        App.Screen.SetSize(750, 667);
        _camera.Target = null;
        var stage = new SceneObject("Stage", _camera.Owner) { LocalPosition = new Vector3(0, 0, 1) };
        var spot = App.Assets.Load<Sprite>("Stage/Spot");
        new SceneObject("Shadow", stage).Add<SpriteRenderer>().Sprite = spot;
        var background = new SceneObject("Background", stage).Add<SpriteRenderer>();
        background.Sprite = spot;
        background.SharedMaterials = [App.Assets.Load<Material>("Stage/Solid")!];
        new SceneObject("Particles", stage).Add<ParticleSystem>();
        Simulate(.3f);
        var kit = App.Assets.Load<ObjectTemplate>("Look/Kit")!.Create();
        using var capture = new ScreenCapture(_photo.Width, _photo.Height, uint.MaxValue);
        _host.Step(0);
        capture.Read(new byte[_photo.Pixels.Length]);
        kit.DestroyNow();
    }

    /// <summary>A copy of a bundled template.</summary>
    public SceneObject Instantiate(string path, SceneObject parent) =>
        (
            Finish(MyResources.LoadAssetBundleAsync<ObjectTemplate>(path, MyResources.FixedUnLoader, default))
            ?? throw new ContentException($"There is no {path}.")
        ).Create(parent);

    public void Resize(int width, int height)
    {
        if ((width, height) == (_photo.Width, _photo.Height))
            return;
        _camera.Target!.Resize(width * Supersampling, height * Supersampling);
        _downsampled.Resize(width, height);
        _photo.DestroyNow();
        _photo = new ImageTexture(width, height);
    }

    /// <summary>From the target to a camera that stands aside by the turn and above by the rise, in degrees.</summary>
    public static Vector3 Direction(float turn, float rise)
    {
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(turn));
        var (up, along) = MathF.SinCos(float.DegreesToRadians(rise));
        return new Vector3(-sin * along, up, cos * along);
    }

    public AnimationClip Motion(string name, string body) =>
        Finish(MyResources.LoadAssetBundleAsync<AnimationClip>(AvatarMotion.ClipOf(name, body), MyResources.FixedUnLoader, default))
        ?? throw new ContentException($"There is no motion {name}.");

    /// <summary>Lets time pass: animators move, springs settle.</summary>
    public void Simulate(float seconds, int framesPerSecond = 60)
    {
        _camera.Enabled = false;
        // Nobody looks at these frames, so the camera draws none.
        for (var frame = 0; frame < seconds * framesPerSecond; frame++)
            _host.Step(1f / framesPerSecond);
        _camera.Enabled = true;
    }

    /// <summary>
    /// A photo that shows so many metres of height at the target. The camera stands aside by the turn and above by the
    /// rise, in degrees.
    /// </summary>
    public SKBitmap Photograph(Vector3 target, float height, float turn, float rise, Color background)
    {
        var distance = height / LensHeight;
        _camera.Background = background;
        _camera.Near = MathF.Max(.03f, distance * .02f); // near enough for ears and mouths, and exact enough for a harbour
        _camera.Owner.Position = target + Direction(turn, rise) * distance;
        _camera.Owner.LookAt(target);
        _host.Step(0);
        App.Graphics.Draw(_camera.Target, _downsampled);
        _photo.ReadFrom(_downsampled, new Rect(0, 0, _photo.Width, _photo.Height));
        return UprightCopy(_photo);
    }

    /// <summary>Returns the same bytes whenever the look is the same.</summary>
    public byte[] ExportVrm(Mannequin mannequin, string name)
    {
        _camera.Enabled = false;
        var exporter = new AvatarVrmExporter(mannequin.Body, name) { Stamp = DateTime.UnixEpoch, Version = "1" };
        var file = Finish(exporter.ExportCore(ExportOption.SpecifyForCluster, default));
        _camera.Enabled = true;
        return file;
    }

    public void Dispose() => _host.Dispose();

    /// <summary>Puts a background or a floor around the origin, as on stage around the avatar.</summary>
    private SceneObject PlaceBackground(Part part)
    {
        var stage = new SceneObject("Stage") { LocalPosition = new Vector3(0, 0, 1.4f), LocalAngles = new Vector3(0, 180, 0) };
        Instantiate(AssetPaths.Background(part.Slot, part.Name), stage);
        return stage;
    }

    /// <summary>A copy with its rows from top to bottom; the engine stores them from the bottom up.</summary>
    public static SKBitmap UprightCopy(ImageTexture photo)
    {
        var copy = new SKBitmap(new SKImageInfo(photo.Width, photo.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul));
        for (var row = 0; row < photo.Height; row++)
            photo.Pixels.Slice((photo.Height - 1 - row) * copy.RowBytes, copy.RowBytes).CopyTo(copy.GetPixelSpan()[(row * copy.RowBytes)..]);
        return copy;
    }

    private T Finish<T>(Task<T> task)
    {
        Finish((Task)task);
        return task.Result;
    }

    private void Finish(Task task)
    {
        while (!task.IsCompleted)
            _host.Step(0); // steps of no time, so that nothing moves meanwhile
        task.GetAwaiter().GetResult();
    }
}
