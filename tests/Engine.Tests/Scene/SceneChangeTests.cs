/*
 * Loads a scene from a temporary asset folder and checks which roots survive. The installer on the
 * root object binds a string, which injection then hands to the fountain below it.
 */
namespace Engine.Tests;

public class SceneChangeTests
{
    [Fact]
    public void Loading_a_scene_replaces_all_but_the_kept_roots()
    {
        using var files = new AssetFolder().With(
            "Scenes/Main.xml",
            """<Object name="Main"><TownInstaller /><Object name="Square"><Fountain /></Object></Object>"""
        );
        using var app = files.Start();
        var kept = new SceneObject("kept");
        kept.KeepOnSceneChange();
        var boot = new SceneObject("boot");

        var loading = App.Scene.LoadAsync("Scenes/Main");
        // The old scene stays until loading has finished; only then do the roots not marked as
        // kept go.
        Assert.True(boot.Alive);
        app.Finish(loading);

        Assert.Equal(["kept", "Main"], App.Scene.Roots.Select(root => root.Name));
        Assert.True(boot == null);
        Assert.Equal("Springfield", App.Scene.Get<Fountain>()!.Town);
        // A missing scene fails when the load is awaited.
        Assert.Throws<InvalidOperationException>(() => app.Finish(App.Scene.LoadAsync("Scenes/Missing")));
    }
}

public sealed class TownInstaller : Installer
{
    public override void InstallBindings() => Container.Bind<string>().ToInstance("Springfield");
}

public sealed class Fountain : Component
{
    [Inject]
    public string Town { get; private set; } = "";
}
