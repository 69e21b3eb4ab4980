using Engine;

namespace Tesmira.Features;

/// <summary>
/// The view with all that opens and closes windows, between a host that only listens and small windows that do nothing.
/// </summary>
internal sealed class TestView : IDisposable, IRawScreenController
{
    private readonly string _folder = Directory.CreateTempSubdirectory("tesmira-view-").FullName;
    private readonly Container _container;
    private readonly SignedInUser? _user;

    /// <param name="user">Brings servers and content; the view ends them.</param>
    public TestView(SignedInUser? user = null)
    {
        File.WriteAllText(Path.Combine(_folder, "SmallWindow.xml"), """<Object name="SmallWindow"><SmallWindow /></Object>""");
        var options = AppSetup.MakeOptions(typeof(CharacterView).Assembly, typeof(Router).Assembly, typeof(SmallWindow).Assembly);
        _user = user;
        App = user?.App ?? TestApp.Start(options with { AssetRoots = [.. options.AssetRoots, _folder] });
        Receiver = new SceneObject("Host").Add<RawNativeMessageReceiver>();
        _container = new Container().CreateChild(Install);
        Router = _container.Add<Router>(new SceneObject("Router"));
        App.Frames();
    }

    public TestApp App { get; }
    public TestHost Host { get; } = new();
    public Router Router { get; }
    public RawNativeMessageReceiver Receiver { get; }

    /// <summary>What the host hands over next, as JSON.</summary>
    public string AppData { get; set; } = """{"NativeState":{"Language":"en"},"Configuration":{"TargetFrameRate":60}}""";

    public (int Width, int Height) Resolution { get; private set; }
    public int FrameRate { get; private set; }
    public bool IsKeptOn { get; private set; }

    public T Get<T>()
        where T : class => _container.Resolve<T>();

    public void Tell(string name, string action) => Receiver.SendEventFromNativeContext($$"""{"name":"{{name}}","action":"{{action}}"}""");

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
        ((IDisposable?)_user ?? App).Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    private void Install(Container container)
    {
        var canvases = Engine.App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Common/Canvases")!.Create();
        container.Bind<UIManager>().FromObject(canvases).Single();
        container.Bind<ComplementCameraManager>().FromObject(canvases).Single();
        container.Bind<INativeInterfaceOutput>().ToInstance(Host);
        if (_user is null)
            container.Bind<IAppDataAdapter>().To<Data>().WithArguments(this).Transient();
        else
            container.Bind<IAppDataAdapter>().ToInstance(_user.HostData);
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

    private sealed class Data(TestView view) : IAppDataAdapter
    {
        private readonly AppData _data = Core.AppData.Parse(view.AppData);

        public NativeSession Session => _data.Session;
        public NativeConfiguration Configuration => _data.Configuration;
        public NativeState NativeState => _data.NativeState;
        public LaunchOption LaunchOption => _data.LaunchOption;
        public ExperimentalSettings ExperimentalSettings => _data.ExperimentalSettings;
        public RemoteConfig RemoteConfig { get; } = new(new Dictionary<string, string>(), DateTime.UtcNow);
    }
}

internal sealed class SmallWindow : AbstractPresenter;
