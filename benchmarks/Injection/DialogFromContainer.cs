/*
 * Builds one template outside the scene, a dialog with twenty image parts, and binds a factory for
 * it in a container. Each frame then creates one dialog and destroys it.
 */
namespace Benchmarks;

/// <summary>Makes a dialog of twenty elements from its template each frame, injected, and lets it go again.</summary>
public sealed class DialogFromContainer : Benchmark
{
    private readonly Container _container = new();
    private Dialog.Factory _dialogs = null!;

    public override void SetUp()
    {
        var template = SceneObject.OutsideScene("Dialog");
        template.Add<Dialog>();
        for (var i = 0; i < 20; i++)
            new SceneObject("Part", template).Add<Image>();
        _container.Bind<Service>().Single();
        _container.BindFactory<Dialog.Factory>().FromTemplate(new ObjectTemplate(made => made.Root = template));
        _dialogs = _container.Resolve<Dialog.Factory>();
    }

    /// <summary>
    /// Destroyed in the same call, so that dialogs don't pile up from frame to frame.
    /// </summary>
    public override void BeforeFrame() => _dialogs.Create().Owner.Destroy();

    private sealed class Service;

    private sealed class Dialog : Component
    {
        [Inject]
        private readonly Service _service;

        public Service Service => _service;

        public sealed class Factory : Factory<Dialog>;
    }
}
