/*
 * Lets a test run a whole live from one signed-in user's side: start and stop it, receive events
 * from the host and add viewers. Services come from the user's TestView, and App.Finish brings
 * asynchronous calls to their end, so that tests can be written as plain steps. A viewer is a
 * TestLive as well, signed in beside the first one, and is owned by the one that made it. Start a
 * live before calling Watch, because viewers join the live with id 1.
 */
using Engine;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using Tesmira.LocalServers;

namespace Tesmira.Features;

/// <summary>Somebody who can go live at servers of their own.</summary>
internal sealed class TestLive : IDisposable
{
    private readonly List<TestLive> _viewers = [];

    public TestLive()
        : this(TestView.SignIn()) { }

    private TestLive(TestView view)
    {
        // Comes first, since Get and the properties above the services go through View.
        View = view;
        view.Receiver.Broadcaster.StartPublishing();
        // Errors meant for the log alone are left out, so a test can expect an empty list although
        // something was logged.
        Get<ErrorHandler>().OnError.Where(static error => error.ShowType != ShowType.LogOnly).Subscribe(Errors.Add);
    }

    public TestView View { get; }
    public TestHost Host => View.Host;
    public TestApp App => View.App;
    public string Id => Get<AppDataHolder>().PumloId;

    /// <summary>The errors that the user is shown.</summary>
    public List<PumloError> Errors { get; } = [];
    public LivePlayController Play => Get<LivePlayController>();
    public LiveService State => Get<LiveService>();

    public T Get<T>()
        where T : class => View.Get<T>();

    public void Start(string title) => Start(new MediaCreatePost(title));

    public void Start(MediaCreatePost post) =>
        App.Finish(Play.StartLiveAsync(post, autoTweet: false, "avatar_home", false, null, CancellationToken.None));

    public StopLiveResult Stop() => App.Finish(Play.StopLiveAsync(CancellationToken.None));

    public void Until(Func<bool> condition) => App.Finish(Engine.App.Frame.Until(condition), withinSeconds: 20);

    /// <summary>
    /// Asks the servers themselves, once per frame after each answer, rather than trusting the
    /// state of the app. A result of null counts as not on air.
    /// </summary>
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
    public void SendStatusFromHost(int viewers, int likes, int hoursLeft)
    {
        var status = WatchedLive.Status(1, "Hello");
        status.Media.WatchCount = viewers;
        status.Media.Likes = likes;
        // FromDateTime accepts UTC times alone and throws on others. A negative hoursLeft gives a
        // live whose time is over.
        status.Media.CloseTime = Timestamp.FromDateTime(DateTime.UtcNow.AddHours(hoursLeft));
        SendStatusFromHost(status.ToByteString());
    }

    /// <summary>
    /// Takes the way of a real message, as JSON text with the protobuf bytes in Base64, which needs
    /// no escaping. Three dollar signs make three braces the mark of an inserted value, so the JSON
    /// can keep its own. Two frames run before it returns.
    /// </summary>
    public void SendStatusFromHost(ByteString response)
    {
        RawNativeMessageReceiver.Instance!.SendEventFromNativeContext(
            $$$"""{"name":"LiveStatus","action":"Notify","param":{"protobufBase64":"{{{response.ToBase64()}}}"}}"""
        );
        App.Frames(2);
    }

    /// <summary>The host of this device alone sends an event.</summary>
    public void SendFromHost(string name, string key, object value, NativeEventInput.Action action = NativeEventInput.Action.Notify) =>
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
        var viewer = new TestLive(View.SignInBeside(user, new LaunchOption { Type = "ClientRenderingViewer", Param = """{"MediaId":1}""" }));
        // Noted before the wait, so that Dispose ends the viewer even if the connection never
        // comes about.
        _viewers.Add(viewer);
        viewer.Play.StartClientRenderingViewer(1);
        // Both devices have to be connected, otherwise what one sends right after this call could
        // miss the other.
        Until(() => new[] { this, viewer }.All(device => device.Get<SarnetMotionSyncService>().WebSocketConnected.CurrentValue));
        return viewer;
    }

    /// <summary>The calls that somebody else can make.</summary>
    public MediaRepository RepositoryOf(string user)
    {
        // Signs in at the same servers but opens no device. Header and error handler are its own,
        // so calls go out in the other user's name and their failures stay out of Errors.
        var holder = new AppDataHolder(View.Servers.SignIn(user), new ConfigurationAdapter());
        var configuration = Get<IConfiguration>();
        return new MediaRepository(
            new AppGatewayServer(new Header(new TimeHelper(), holder, configuration), new ErrorHandler(), new Core.HttpClient(), configuration)
        );
    }

    public void ServerCommand(string command) => View.Servers.Command(command);

    public void Dispose()
    {
        // Viewers were signed in beside this view, so they end before it does.
        _viewers.ForEach(static viewer => viewer.View.End());
        View.Dispose();
    }
}
