using System.Text.RegularExpressions;

namespace Tesmira.Workshop;

/// <summary>
/// Shows one asset by itself, for its author: a model, template, effect, timeline or image. Dragging turns the view, and whatever
/// plays only once is repeated.
/// </summary>
internal sealed class AssetViewer : Component
{
    private const string BundleRoot = "Assets/Tesmira/AssetBundle/";

    /// <summary>What the servers give out, below the built content.</summary>
    private const string ServedPictures = "master/files";
    private const float FieldOfView = 38;
    private const float SecondsBetweenPlays = 4;

    /// <summary>Anything larger is sea or sky, which the camera doesn't need to show as a whole.</summary>
    private const float MaxSubjectSize = 100;

    private SceneObject _stage = null!;
    private Camera _camera = null!;
    private TimelinePlayer? _timeline;
    private float _sinceReplay = SecondsBetweenPlays;

    /// <summary>The piece that shows an asset, or null when there is none that can be shown.</summary>
    /// <param name="path">A source file, or the path of an asset with or without the root of the bundles.</param>
    public static Piece PieceOf(string path) =>
        new(
            "Content/" + NameOf(path),
            async bench =>
            {
                await bench.ClearSceneAsync();
                await ShowAsync(path);
            }
        );

    public static async Task ShowAsync(string path)
    {
        var name = NameOf(path);
        var asset = await LoadAsync(name);
        if (
            asset == null
            || !new SceneObject("AssetViewer").Add<AssetViewer>().Show(asset, App.Bundles.Contains(BundleRoot + name) ? BundleRoot + name : name)
        )
            throw new FileNotFoundException($"There is no model, template, effect, timeline or picture at {path}.");
    }

    protected override void OnUpdate()
    {
        _sinceReplay += App.Time.Delta;
        if (_sinceReplay < SecondsBetweenPlays)
            return;
        _sinceReplay = 0;
        foreach (var effect in _stage.GetAllBelow<ParticleSystem>().Where(effect => effect.PlayOnEnable && !effect.IsPlaying))
            effect.Play();
        if (_timeline != null)
            _timeline.Play();
    }

    private static async Task<EngineObject?> LoadAsync(string name)
    {
        if (App.Bundles.Contains(BundleRoot + name))
            return await App.Bundles.LoadAsync<EngineObject>(BundleRoot + name);
        var served = Path.Combine(AppSetup.ContentFolder, ServedPictures, name);
        return name.EndsWith(".png") && File.Exists(served)
            ? ImageTexture.Decode(await File.ReadAllBytesAsync(served))
            : App.Assets.TryLoad<EngineObject>(name);
    }

    private static string NameOf(string path)
    {
        var name = Regex.Replace(path.Replace('\\', '/'), "^(.*/)?content/(bundled|built-in|served)/|^~/", "");
        return Regex.Replace(Regex.Replace(name, @"\.(svg|photo\.xml)$", ".png"), @"\.xml$", "");
    }

    private bool Show(EngineObject asset, string path)
    {
        _stage = new SceneObject("Stage") { Active = false };
        _camera = new SceneObject("Camera", Owner).Add<Camera>();
        _camera.Main = true;
        _camera.Clear = CameraClear.Color;
        _camera.Background = new Color(.81f, .92f, .98f);
        App.Graphics.LightDirection = Vector3.Normalize(new(.42f, .50f, .76f));
        switch (asset)
        {
            case ObjectTemplate template:
                AddTemplate(template);
                _timeline = _stage.GetBelow<TimelinePlayer>(inactiveToo: true);
                break;
            case ParticleEffect effect:
                new SceneObject(effect.Name, _stage).Add<ParticleSystem>().Effect = effect;
                _camera.Background = new Color(.17f, .20f, .33f);
                break;
            case Timeline timeline:
                // Its tracks move objects by name, so it needs the template that plays it, from its folder or the one above.
                var folder = Path.GetDirectoryName(path)!;
                var candidates = App
                    .Assets.LoadAll<ObjectTemplate>(folder)
                    .Concat(App.Assets.LoadAll<ObjectTemplate>(Path.GetDirectoryName(folder) ?? ""));
                if (candidates.FirstOrDefault(template => PlayerOf(template.Root, timeline) != null) is not { } scene)
                    return false;
                AddTemplate(scene);
                _timeline = PlayerOf(_stage, timeline);
                break;
            case Texture texture:
                AddPicture(new Sprite(texture, new Rect(0, 0, texture.Width, texture.Height), new Vector2(0.5f)));
                break;
            case Sprite sprite:
                AddPicture(sprite);
                break;
            default:
                return false;
        }
        _stage.Active = true;
        PlaceCamera();
        return true;
    }

    private static TimelinePlayer? PlayerOf(SceneObject root, Timeline timeline) =>
        root.GetAllBelow<TimelinePlayer>(inactiveToo: true).FirstOrDefault(player => player.Timeline == timeline);

    /// <summary>Shows the template without the components that need the rest of the program. Rigid bodies don't fall.</summary>
    private void AddTemplate(ObjectTemplate template)
    {
        var needsCanvas = template.Root.HasRect && template.Root.Get<Canvas>() == null;
        var instance = template.Create(needsCanvas ? NewCanvas() : _stage);
        foreach (var component in instance.GetAllBelow<Component>(inactiveToo: true).ToArray().Where(NeedsServices))
            component.DestroyNow();
        foreach (var body in instance.GetAllBelow<RigidBody>(inactiveToo: true))
            body.Kinematic = true;
        instance.Active = true;
    }

    private void AddPicture(Sprite sprite)
    {
        var image = new SceneObject("Picture", NewCanvas()).Add<Image>();
        image.Sprite = sprite;
        image.KeepAspect = true;
        image.Owner.Rect.SetSize(new Vector2(320));
    }

    private static bool NeedsServices(Component component) =>
        component is not (LocalisedText or Graphic or Control or Haze) && component.GetType().Assembly != typeof(Component).Assembly;

    private SceneObject NewCanvas()
    {
        var canvas = new SceneObject("Canvas", _stage).Add<Canvas>();
        canvas.ReferenceSize = new Vector2(375, 667);
        return canvas.Owner;
    }

    /// <summary>A scene with cameras of its own is seen through those. Anything else is seen by a camera that dragging turns around it.</summary>
    private void PlaceCamera()
    {
        if (_stage.GetBelow<Camera>() != null)
            _camera.Enabled = false;
        else if (_stage.GetBelow<VirtualCamera>(inactiveToo: true) != null)
            _camera.Owner.Add<CameraBrain>();
        var bounds = _stage
            .GetAllBelow<Renderer>()
            .Where(renderer => renderer is not ParticleSystem && renderer.Bounds.Size.Length() < MaxSubjectSize)
            .Select(renderer => renderer.Bounds)
            .DefaultIfEmpty(new Bounds(new(-1), new(1)))
            .Aggregate((all, next) => all.With(next));
        var narrowest = MathF.Tan(float.DegreesToRadians(FieldOfView / 2)) * MathF.Min(1, (float)App.Screen.Width / App.Screen.Height);
        var distance = bounds.Size.Length() * .45f / narrowest;
        Owner.Position = bounds.Center;
        Owner.LocalAngles = new Vector3(0, -28, 0);
        _camera.FieldOfView = FieldOfView;
        _camera.Near = distance * .02f;
        _camera.Far = 500;
        _camera.Owner.LocalPosition = Vector3.Normalize(new(0, .36f, 1)) * distance;
        _camera.Owner.LookAt(bounds.Center);
        Owner.Add<DragToRotate>();
    }
}
