namespace Benchmarks;

/// <summary>
/// One moving avatar of 30,656 triangles, with bones, blend shapes and outline, and 300 elements that are all painted
/// again in every frame. The same load drawn without an engine, and shaded as simply, shows what the engine itself costs.
/// </summary>
public sealed class BareLoad : InterfaceBenchmark
{
    private TubeAvatar _avatar = null!;

    public override void SetUp()
    {
        var camera = new SceneObject("camera") { Position = new Vector3(0, 1.25f, -2.6f) }.Add<Camera>();
        camera.Clear = CameraClear.Color;
        camera.Background = new Color(0.55f, 0.72f, 0.92f);
        camera.FieldOfView = 49;
        camera.Owner.LookAt(new Vector3(0, 1.05f, 0));
        _avatar = new TubeAvatar(new Material(App.Assets.Load<Shader>("Bare")!));
        _avatar.Root.LocalAngles = new Vector3(0, 180, 0);
        base.SetUp();
    }

    public override void BeforeFrame()
    {
        _avatar.Pose((float)App.Time.Now);
        ChangeAll();
    }
}
