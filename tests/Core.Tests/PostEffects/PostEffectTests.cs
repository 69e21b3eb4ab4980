/*
 * Tests bloom and the other post effects by what they do to a rendered picture. BrightSquare
 * starts an app with a white square on a dark ground, and is itself the screen controller that the
 * effects get from the container, so a test can change the quality under them. Beside renders a
 * frame and reads one pixel near the square's edge: Dark means no glow, more than 50 means that
 * light has spread there.
 */
namespace Tesmira.Core;

public class PostEffectTests
{
    /// <summary>
    /// The rows fit four passes per unit of diffusion, rounded up and kept within 1 to 4: 0.3 gives
    /// 1.2 and so 2 passes, 0.6 gives 2.4 and so 3. From the second pass on, the radius is half of
    /// the fraction plus 0.5, here 0.6 and 0.7; above a diffusion of 1 it is the diffusion itself.
    /// </summary>
    [Theory]
    [InlineData(0, 1, 0)]
    [InlineData(0.25f, 1, 1)]
    [InlineData(0.3f, 2, 0.6f)]
    [InlineData(0.6f, 3, 0.7f)]
    [InlineData(1, 4, 1)]
    [InlineData(2, 4, 2)]
    public void Diffusion_sets_the_number_of_blur_passes_and_their_radius(float diffusion, int passes, float amount)
    {
        var bloom = new BloomImpl { BloomDiffusion = diffusion };
        Assert.Equal((passes, amount), (bloom.NumberOfPasses, MathF.Round(bloom.BlurAmount, 3)));
    }

    [Fact]
    public void Bloom_glows_around_bright_objects_unless_low_quality_or_a_switch_turns_it_off()
    {
        using var scene = new BrightSquare();
        // The ground's red is 32 / 255, about 0.13, and stays below the threshold; the white
        // square is above it.
        scene.Add<MobileBloom>().BloomThreshold = 0.5f;
        Assert.True(scene.Beside() > 50);
        Assert.Equal(BrightSquare.Dark, scene.Beside(200));

        scene.Config.DisableMobileBloom.Value = true;
        Assert.Equal(BrightSquare.Dark, scene.Beside());
        scene.Screen.SetGraphicQuality(GraphicQuality.Low);
        Assert.Equal(BrightSquare.Dark, scene.Beside());
        // DisableMobileBloom is still true here, and the glow is expected nevertheless: the later
        // change of quality decides.
        scene.Screen.SetGraphicQuality(GraphicQuality.Middle);
        Assert.True(scene.Beside() > 50);
    }

    [Fact]
    public void Effects_are_sorted_switched_by_name_and_off_at_low_quality()
    {
        using var scene = new BrightSquare();
        var effects = scene.Add<MobilePostEffect>();
        effects.AddBokeh();
        effects.AddBloom();
        effects.Activate("Bloom", false);
        // Names are matched with their case, so this switches nothing on, and the square is still
        // sharp and 255 just inside its edge.
        effects.Activate("bokeh", true);
        Assert.Equal((BrightSquare.Dark, 255), (scene.Beside(), scene.Beside(-8)));
        Assert.Equal(["Bloom", "Bokeh"], effects.PostEffects.Select(effect => effect.Name));

        effects.Activate("Bokeh", true);
        // Blur works both ways across the edge: light gets out, and the inside gets darker.
        Assert.True(scene.Beside() > 50 && scene.Beside(-8) < 230);

        scene.Screen.SetGraphicQuality(GraphicQuality.Low);
        Assert.Equal(BrightSquare.Dark, scene.Beside());
    }

    /// <summary>A white square of 100 pixels in the middle of a dark picture.</summary>
    private sealed class BrightSquare : IDisposable, IScreenController
    {
        public const int Dark = 32;

        /// <summary>
        /// Field initializers run before the constructor's body, so the app is running when the
        /// scene objects are made.
        /// </summary>
        private readonly TestApp _app = TestApp.Start(AppSetup.MakeOptions());
        private readonly ReactiveProperty<GraphicQuality> _quality = new(GraphicQuality.High);
        private readonly Container _container = new();
        private readonly Camera _camera;

        public BrightSquare()
        {
            _container.Bind<DebugPerformanceConfig>().ToInstance(Config);
            _container.Bind<IScreenController>().ToInstance(this);
            _camera = new SceneObject("Camera") { Position = -Vector3.UnitZ }.Add<Camera>();
            _camera.Clear = CameraClear.Color;
            _camera.Background = new Color(Dark / 255f, 0, 0);
            // Half the height of the view in units. It makes one unit 100 pixels, and so the quad
            // of one unit 100 pixels wide.
            _camera.OrthographicSize = App.Screen.Height / 200f;
            var square = new SceneObject("Square").Add<MeshRenderer>();
            square.Mesh = Mesh.Primitive(MeshShape.Quad);
            square.SharedMaterials = [new Material(Shader.Find("Engine/Unlit")!)];
        }

        public DebugPerformanceConfig Config { get; } = new();
        public IScreenController Screen => this;
        public ReadOnlyReactiveProperty<GraphicQuality> CurrentGraphicQuality => _quality;
        public ReadOnlyReactiveProperty<(int Width, int Height)> CurrentScreenSize => throw new NotSupportedException();
        public ReadOnlyReactiveProperty<TargetFrameRate> PreferredTargetFrameRate => throw new NotSupportedException();
        public int ActualTargetFrameRate => 0;
        public bool Allow60FPS => false;
        public bool IsUIMode => false;

        /// <summary>
        /// Adds through the container, so that the component gets the Config and the screen
        /// controller bound above.
        /// </summary>
        public T Add<T>()
            where T : Component => _container.Add<T>(_camera.Owner);

        /// <summary>The red of the pixel this far outside the square's right edge.</summary>
        public int Beside(int pixels = 8)
        {
            _app.Frames();
            var picture = _app.Picture();
            // The middle of the picture plus 50 is the square's right edge. A pixel has 4 bytes
            // with red first; negative distances lie inside the square.
            return picture.Pixels[(picture.Height / 2 * picture.Width + picture.Width / 2 + 50 + pixels) * 4];
        }

        public void SetGraphicQuality(GraphicQuality quality) => _quality.Value = quality;

        public void SetTargetFrameRate(TargetFrameRate targetFrameRate) { }

        public void ChangeToTargetFrameRate() { }

        public void ChangeToUIFrameRate() { }

        public void KeepScreen(bool on) { }

        public void Dispose() => _app.Dispose();
    }
}
