using Engine;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using Tesmira.LocalServers;

namespace Tesmira.Features;

/// <summary>Somebody who can go live at servers of their own, and says what the host would ask them.</summary>
internal sealed class TestLive : IAppPermission, IDisposable
{
    private readonly TestServers _servers;
    private readonly List<TestLive> _viewers = [];
    private readonly Container _container = new();

    public TestLive()
        : this(new TestServers(), TestApp.Start(AppSetup.MakeOptions(typeof(CharacterView).Assembly, typeof(PartsMaster).Assembly)), "anna") { }

    private TestLive(TestServers servers, TestApp app, string user, LaunchOption? launchOption = null)
    {
        _servers = servers;
        App = app;
        var receiver = RawNativeMessageReceiver.Instance ?? new SceneObject("Host").Add<RawNativeMessageReceiver>();
        _container.Bind<INativeInterfaceOutput>().ToInstance(Host);
        _container.Bind<IAppDataAdapter>().ToInstance(servers.SignIn(user, launchOption: launchOption));
        _container.Bind<IDeviceUtil>().To<QuietDevice>().Single();
        _container.Bind<IAppPermission>().ToInstance(this);
        _container.Bind<UIManager>().FromObject(Engine.App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Common/Canvases")!.Create()).Single();
        CoreInstaller.Install(_container);
        _container.Bind<IScreenService>().To<ScreenService>().Single();
        _container.Bind<AbstractPresenterFactory>().Single();
        _container.Bind<AvatarManagerService>().Single();
        LiveInstaller.Install(_container);
        MultiGameInstaller.Install(_container);
        TalkInstaller.Install(_container);
        RoomsInstaller.Install(_container);
        receiver.Broadcaster.StartPublishing();
        Get<ErrorHandler>().OnError.Where(static error => error.ShowType != ShowType.LogOnly).Subscribe(Errors.Add);
    }

    public TestHost Host { get; } = new();
    public string Id => Get<AppDataHolder>().PumloId;
    public TestApp App { get; }

    /// <summary>The errors that the user is shown.</summary>
    public List<PumloError> Errors { get; } = [];
    public LivePlayController Play => Get<LivePlayController>();
    public LiveService State => Get<LiveService>();

    /// <summary>What the user answers when they are asked for their microphone; null when they have allowed it before.</summary>
    public bool? AllowsMicrophone { get; set; }

    public T Get<T>()
        where T : class => _container.Resolve<T>();

    public Container CreateChild(Action<Container> install) => _container.CreateChild(install);

    public bool HasCameraPermission() => false;

    public void RequestCameraPermission() { }

    public bool HasRecordAudioPermission() => AllowsMicrophone is null;

    public void RequestRecordAudioPermission() =>
        RawNativeMessageReceiver.Instance!.OnPermissionResult(AllowsMicrophone == true ? "recordAudio 1" : "recordAudio 0");

    public void Start(string title) => Start(new MediaCreatePost(title));

    public void Start(MediaCreatePost post, bool autoTweet = false) =>
        App.Finish(Play.StartLiveAsync(post, autoTweet, "avatar_home", false, null, CancellationToken.None));

    public StopLiveResult Stop() => App.Finish(Play.StopLiveAsync(CancellationToken.None));

    public void Until(Func<bool> condition) => App.Finish(Engine.App.Frame.Until(condition), withinSeconds: 20);

    public void UntilOnAirAtServers(bool expected)
    {
        App.Finish(FollowAsync(), withinSeconds: 20);

        async Task FollowAsync()
        {
            while ((await Get<MediaRepository>().CheckOnAirLiveAsync(Id, CancellationToken.None)).Result is not null != expected)
                await Engine.App.Frame.Next();
        }
    }

    /// <summary>The host tells how the first live is doing.</summary>
    public void HearStatus(int viewers, int likes, int hoursLeft)
    {
        var media = new Api.LiveStatusGetResponse.Types.Media
        {
            MediaId = 1,
            Title = "Hello",
            WatchCount = viewers,
            Likes = likes,
            OwnerStreamer = new(),
            CommentServer = new(),
            SarnetServer = new(),
            StreamingServer = new(),
            CloseTime = Timestamp.FromDateTime(DateTime.UtcNow.AddHours(hoursLeft)),
        };
        HearStatus(new Api.LiveStatusGetResponse { Media = media, Share = new() }.ToByteString());
    }

    public void HearStatus(ByteString answer)
    {
        RawNativeMessageReceiver.Instance!.SendEventFromNativeContext(
            $$$"""{"name":"LiveStatus","action":"Notify","param":{"protobufBase64":"{{{answer.ToBase64()}}}"}}"""
        );
        App.Frames(2);
    }

    /// <summary>The host of this device alone sends an event.</summary>
    public void Hear(string name, string key, object value, NativeEventInput.Action action = NativeEventInput.Action.Notify) =>
        Get<NativeEventInputBroadcaster>()
            .ReceiveEventInput(
                new()
                {
                    EventName = System.Enum.Parse<NativeEventInput.Name>(name),
                    EventAction = action,
                    Param = new Dictionary<string, object?> { [key] = value },
                }
            );

    /// <summary>The device of somebody else, who follows the first live. It ends with this one.</summary>
    public TestLive Watch(string user)
    {
        var viewer = new TestLive(_servers, App, user, new LaunchOption { Type = "ClientRenderingViewer", Param = """{"MediaId":1}""" });
        _viewers.Add(viewer);
        viewer.Play.StartClientRenderingViewer(1);
        Until(() => new[] { this, viewer }.All(device => device.Get<SarnetMotionSyncService>().WebSocketConnected.CurrentValue));
        return viewer;
    }

    /// <summary>The calls that somebody else can make.</summary>
    public MediaRepository CallsOf(string user)
    {
        var holder = new AppDataHolder(_servers.SignIn(user), new ConfigurationAdapter());
        var configuration = Get<IConfiguration>();
        return new MediaRepository(
            new AppGatewayServer(new Header(new TimeHelper(), holder, configuration), new ErrorHandler(), new Core.HttpClient(), configuration)
        );
    }

    public void Servers(string command) => _servers.Command(command);

    public void Dispose()
    {
        _viewers.ForEach(viewer => viewer._container.Dispose());
        _container.Dispose();
        App.Dispose();
        _servers.Dispose();
    }
}
