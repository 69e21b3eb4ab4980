using Engine;
using Tesmira.LocalServers;

namespace Tesmira.Features;

/// <summary>
/// The view with all that opens and closes windows, between a host that only listens and small windows that do nothing.
/// </summary>
internal sealed class TestView : IDisposable, IRawScreenController
{
    private readonly Container _container;
    private readonly TestServers? _servers;
    private readonly IAppDataAdapter? _signedIn;

    public TestView()
        : this(null, null, StartApp()) { }

    private TestView(TestServers? servers, IAppDataAdapter? signedIn, TestApp app)
    {
        _servers = servers;
        _signedIn = signedIn;
        App = app;
        Receiver = RawNativeMessageReceiver.Instance ?? new SceneObject("Host").Add<RawNativeMessageReceiver>();
        _container = new Container().CreateChild(Install);
        Router = _container.Add<Router>(new SceneObject("Router"));
        App.Frames();
    }

    public TestApp App { get; }

    /// <summary>Those of a user who is signed in.</summary>
    public TestServers Servers => _servers!;
    public TestHost Host { get; } = new();
    public Router Router { get; }
    public RawNativeMessageReceiver Receiver { get; }

    /// <summary>What the host hands over next, as JSON.</summary>
    public string AppData { get; set; } = """{"NativeState":{"Language":"en"},"Configuration":{"TargetFrameRate":60}}""";

    public (int Width, int Height) Resolution { get; private set; }
    public int FrameRate { get; private set; }
    public bool IsKeptOn { get; private set; }

    /// <summary>A user with servers of their own and the real content.</summary>
    public static TestView SignIn(bool isDebug = false)
    {
        var servers = new TestServers();
        var app = StartApp();
        app.Finish(FindBundlesAsync());
        return new TestView(servers, servers.SignIn("anna", isDebug), app);
    }

    /// <summary>The device of somebody else at the same servers. It ends before this one.</summary>
    public TestView SignInBeside(string user, LaunchOption launchOption) => new(_servers, Servers.SignIn(user, launchOption: launchOption), App);

    /// <summary>Lets the app load from the bundles where the content build has put them.</summary>
    public static Task FindBundlesAsync()
    {
        var folder = Path.Combine(AppSetup.ContentFolder, "bundles");
        var version = Path.GetFileName(Directory.GetDirectories(Path.Combine(folder, "main_assets", "Android"))[0]);
        Engine.App.Bundles.Source = new BundleSource("main_assets", new Uri(folder), version);
        return Engine.App.Bundles.UpdateListAsync();
    }

    public T Get<T>()
        where T : class => _container.Resolve<T>();

    public void SendFromHost(string name, string action) => Receiver.SendEventFromNativeContext($$"""{"name":"{{name}}","action":"{{action}}"}""");

    public (int Width, int Height) GetVantorViewSize() => (405, 720);

    public void SetResolutionAndFrameRate((int Width, int Height) resolution, int frameRate)
    {
        Resolution = resolution;
        FrameRate = frameRate;
    }

    public void KeepScreen(bool on) => IsKeptOn = on;

    /// <summary>The window opens with nothing in it.</summary>
    public void MakeSmall(WindowType type) => MakeSmall(_container, type);

    /// <summary>Ends everything that the installers brought, as another scene would.</summary>
    public void End() => _container.Dispose();

    public void Dispose()
    {
        End();
        App.Dispose();
        _servers?.Dispose();
    }

    private static TestApp StartApp()
    {
        var options = AppSetup.MakeOptions(typeof(CharacterView).Assembly, typeof(Router).Assembly, typeof(SmallWindow).Assembly);
        return TestApp.Start(options with { AssetRoots = [.. options.AssetRoots, Path.Combine(AppContext.BaseDirectory, "Files")] });
    }

    private void Install(Container container)
    {
        var canvases = Engine.App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Common/Canvases")!.Create();
        container.Bind<UIManager>().FromObject(canvases).Single();
        container.Bind<INativeInterfaceOutput>().ToInstance(Host);
        if (_signedIn is null)
            container.Bind<IAppDataAdapter>().To<Data>().WithArguments(this).Transient();
        else
            container.Bind<IAppDataAdapter>().ToInstance(_signedIn);
        container.Bind<IDeviceUtil, IAppPermission, ITrackingCamera>().To<QuietDevice>().Single();
        container.Bind<IRawScreenController>().ToInstance(this);
        AppInstaller.Install(container);
        foreach (var window in new[] { WindowType.Download, WindowType.Home, WindowType.Settings })
            MakeSmall(container, window);
    }

    private static void MakeSmall(Container container, WindowType type)
    {
        var windows = container.Resolve<AbstractPresenterFactory>();
        windows.Register(windows.Find(type)! with { Template = static () => "SmallWindow" });
    }

    private sealed class Data(TestView view) : TestHostData(view.AppData);
}

internal sealed class SmallWindow : AbstractPresenter;
