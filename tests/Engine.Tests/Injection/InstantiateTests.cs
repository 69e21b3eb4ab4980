/// <summary>
/// Checks that objects copied or made through a container are injected. Templates are built outside
/// the scene and then copied or bound, and the View component records its injected text in
/// OnCreate, which shows whether injection came first. An Installer on a template gives the copy a
/// container of its own.
/// </summary>
public class InstantiateTests
{
    [Fact]
    public void A_template_brings_its_own_container_and_is_injected_before_OnCreate()
    {
        using var app = TestApp.Start();
        var container = new Container();
        container.Bind<string>().ToInstance("from above");
        var root = SceneObject.OutsideScene("Game");
        root.Add<GameInstaller>();
        var view = new SceneObject("view", root).Add<View>();
        var shared = root.Add<Shared>();
        shared.Target = view;

        var game = container.Instantiate(shared).Owner;

        var shown = game.GetBelow<View>()!;
        // The text passes two containers: the installer gets "from above" from the outer one and
        // binds the longer text in its own, which View then receives.
        Assert.Equal(("Game(Clone)", "from above, installed"), (game.Name, shown.AtCreation));
        var inner = Container.Of(shown.Owner);
        // The installer never binds View; the inner container finds it among the copied objects.
        Assert.Same(shown, inner.Resolve<Service>().View);
        Assert.False(container.TryResolve<Service>(out _));

        app.Frames(2);
        // Service is bound as ITick too, and so ticks once per frame.
        Assert.Equal(2, inner.Resolve<Service>().Ticks);
        game.Destroy();
        app.Frames(2);
        Assert.Throws<ObjectDisposedException>(() => inner.Resolve<Service>());
    }

    [Fact]
    public void Components_can_be_bound_to_new_objects_and_to_existing_ones()
    {
        using var app = TestApp.Start();
        var container = new Container();
        container.Bind<string>().ToInstance("given");
        var template = SceneObject.OutsideScene("Window").Add<View>();
        container.Bind<View>().WithId(1).FromNewObject().Single();
        container.Bind<View>().WithId(2).FromObject(template.Owner).Single();

        var instance = container.Resolve<View>(1);

        Assert.Equal(("View", "given"), (instance.Owner.Name, instance.AtCreation));
        Assert.Same(template, container.Resolve<View>(2));
        Assert.Equal("given", container.Add<View>(new SceneObject("other")).AtCreation);
        container.Dispose();
        // The variable still holds a reference, so == must count a destroyed object as null.
        // Disposing the container destroys the object it made but spares the template, which it
        // was only given.
        Assert.True(instance == null && template != null);
    }

    [Fact]
    public void A_copy_whose_injection_fails_leaves_no_objects_behind()
    {
        using var app = TestApp.Start();
        var template = SceneObject.OutsideScene("Window").Add<View>();

        var error = Assert.Throws<InvalidOperationException>(() => new Container().Instantiate(template));

        Assert.Contains("Nothing is bound for String.\n  for InstantiateTests.View (_text)", error.Message);
        // The template lies outside the scene, so any root here would be a left-over of the failed
        // copy.
        Assert.Empty(App.Scene.Roots);
    }

    private sealed class GameInstaller : Installer
    {
        [Inject]
        private readonly string _text = "";

        public override void InstallBindings()
        {
            Container.Bind<string>().ToInstance($"{_text}, installed");
            Container.Bind<Service, ITick>().Single();
        }
    }

    private sealed class Service(View view) : ITick
    {
        public View View => view;
        public int Ticks { get; private set; }

        public void Tick() => Ticks++;
    }

    private sealed class View : Component
    {
        [Inject]
        private readonly string _text = "";

        public string AtCreation { get; private set; } = "";

        protected override void OnCreate() => AtCreation = _text;
    }
}
