using Engine;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;

namespace Tesmira.Features;

/// <summary>Somebody who can go live at servers of their own, and says what the host would ask them.</summary>
internal sealed class TestLive : IAppPermission, IDisposable
{
    private readonly SignedInUser _user = new();
    private readonly Container _container = new();

    public TestLive()
    {
        var receiver = new SceneObject("Host").Add<RawNativeMessageReceiver>();
        _container.Bind<INativeInterfaceOutput>().ToInstance(Host);
        _container.Bind<IAppDataAdapter>().ToInstance(_user.HostData);
        _container.Bind<IDeviceUtil>().To<QuietDevice>().Single();
        _container.Bind<IAppPermission>().ToInstance(this);
        _container.Bind<UIManager>().ToInstance(new UIManager());
        CoreInstaller.Install(_container);
        _container.Bind<WindowNames>().Single();
        _container.Bind<IScreenService>().To<ScreenService>().Single();
        _container.Bind<AbstractPresenterFactory>().Single();
        _container.Bind<AvatarManagerService>().Single();
        LiveInstaller.Install(_container);
        receiver.Broadcaster.StartPublishing();
        Get<ErrorHandler>().OnError.Where(static error => error.ShowType != ShowType.LogOnly).Subscribe(Errors.Add);
    }

    public TestHost Host { get; } = new();
    public TestApp App => _user.App;

    /// <summary>Those that the user reads.</summary>
    public List<PumloError> Errors { get; } = [];
    public LivePlayController Play => Get<LivePlayController>();
    public LiveService State => Get<LiveService>();

    /// <summary>What the user answers when they are asked for their microphone; null when they have allowed it before.</summary>
    public bool? AllowsMicrophone { get; set; }

    public T Get<T>()
        where T : class => _container.Resolve<T>();

    public bool HasRecordAudioPermission() => AllowsMicrophone is null;

    public void RequestRecordAudioPermission() =>
        RawNativeMessageReceiver.Instance!.OnPermissionResult(AllowsMicrophone == true ? "recordAudio 1" : "recordAudio 0");

    public void Start(string title) => Start(new MediaCreatePost(title));

    public void Start(MediaCreatePost post, bool autoTweet = false) =>
        App.Finish(Play.StartLiveAsync(post, autoTweet, "avatar_home", false, null, CancellationToken.None));

    public StopLiveResult Stop() => App.Finish(Play.StopLiveAsync(CancellationToken.None));

    public void Until(Func<bool> condition) => App.Finish(Engine.App.Frame.Until(condition), withinSeconds: 20);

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

    /// <summary>Somebody else follows the first live; the result is what they hear of its motion.</summary>
    public SarnetMotionSyncService Watch()
    {
        var viewer = _user.Meet("ben", new LaunchOption { Type = "ClientRenderingViewer", Param = """{"MediaId":1}""" });
        var stream = new SarnetMotionSyncService(
            new WebSocketService(viewer, Get<IConfiguration>(), new(), Host, Get<NativeEventInputBroadcaster>()),
            viewer,
            Get<NativeEventInputBroadcaster>()
        );
        stream.StartSync(State.OnAirMedia!.SarnetServer.ViewEndpoint);
        Until(() => stream.WebSocketConnected.CurrentValue && Get<SarnetMotionSyncService>().WebSocketConnected.CurrentValue);
        return stream;
    }

    /// <summary>The calls that somebody else can make.</summary>
    public MediaRepository CallsOf(string user)
    {
        var (holder, configuration) = (_user.Meet(user, new LaunchOption()), Get<IConfiguration>());
        return new MediaRepository(
            new AppGatewayServer(new Header(new TimeHelper(), holder, configuration), new ErrorHandler(), new Core.HttpClient(), configuration)
        );
    }

    public void Servers(string command) => _user.Behave(command);

    public void Dispose()
    {
        _container.Dispose();
        _user.Dispose();
    }
}
