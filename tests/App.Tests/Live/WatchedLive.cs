/*
 * Stands in for the network below a real MediaRepository, to show when LiveStatusPoll asks and
 * what it passes on. The object hands itself to the gateway server as its HTTP client, so the
 * poll's requests arrive in RequestAsync, which notes the second and then answers or fails. Host
 * events take the other way in, through the broadcaster given to Start. Both end in
 * TitlesAndErrors, where the title "Asked" marks a status that was fetched.
 */
using Engine;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;

namespace Tesmira.Features;

/// <summary>A live at a server that answers by the test's clock, and notes when it was asked.</summary>
internal sealed class WatchedLive : IHttpClient, IDisposable
{
    public const int Id = 7;
    private readonly Core.HttpClient _reader = new();
    private readonly NativeEventInputBroadcaster _host;
    private readonly MediaRepository _repository;
    private IDisposable? _polling;
    private double _start;

    public WatchedLive()
    {
        // Needs a running app, which is there because the initializer of App runs before this
        // body.
        _host = new NativeEventInputBroadcaster(new SceneObject("Host").Add<RawNativeMessageReceiver>().Broadcaster);
        var configuration = new ConfigurationAdapter();
        var holder = new AppDataHolder(new TestHostData(), configuration);
        var server = new AppGatewayServer(new Header(new TimeHelper(), holder, configuration), new ErrorHandler(), this, configuration);
        _repository = new MediaRepository(server);
    }

    /// <summary>
    /// The test moves the clock through this app. It is started by an initializer and so exists
    /// before the constructor makes scene objects.
    /// </summary>
    public TestApp App { get; } = TestApp.Start(AppSetup.MakeOptions());
    public float SecondsToAnswer { get; init; }

    /// <summary>Whether the network loses each response. The call then fails at the time at which the response was due.</summary>
    public bool LosesAnswers { get; init; }

    /// <summary>Seconds since the start.</summary>
    public List<int> RequestSeconds { get; } = [];

    /// <summary>The live's title in each published status, and the code of each reported error.</summary>
    public List<string> TitlesAndErrors { get; } = [];

    /// <summary>
    /// Seconds are counted from here, so no request may come before it. The value of canPoll holds
    /// for the whole run.
    /// </summary>
    public void Start(bool canPoll = true)
    {
        _start = Engine.App.Time.Now;
        _polling = new LiveStatusPoll(
            _repository,
            Id,
            status => TitlesAndErrors.Add(status.Media.Title),
            error => TitlesAndErrors.Add($"{error.Code}")
        ).Start(_host, () => canPoll);
    }

    /// <summary>
    /// Does nothing before Start. Dispose calls it again after a test has stopped the poll itself.
    /// </summary>
    public void Stop() => _polling?.Dispose();

    /// <summary>
    /// The name must be spelled like the enum's member, or Parse throws. System is written out
    /// because the protobuf types include an Enum too.
    /// </summary>
    public void SendFromHost(string name, string key, object value) =>
        _host.ReceiveEventInput(
            new NativeEventInput
            {
                EventName = System.Enum.Parse<NativeEventInput.Name>(name),
                EventAction = NativeEventInput.Action.Notify,
                Param = new Dictionary<string, object?> { [key] = value },
            }
        );

    /// <summary>
    /// Message fields are null in protobuf until they are set, so the nested ones are filled with
    /// empty messages for code that reads through them.
    /// </summary>
    public static Api.LiveStatusGetResponse Status(int mediaId, string title) =>
        new Api.LiveStatusGetResponse
        {
            Media = new()
            {
                MediaId = mediaId,
                Title = title,
                OwnerStreamer = new(),
                CommentServer = new(),
                SarnetServer = new(),
                StreamingServer = new(),
                CloseTime = new Timestamp(),
            },
            Share = new(),
        };

    public async Task<APIResponse<T>> RequestAsync<T>(
        HttpRequest request,
        Func<HttpResponse, T> read,
        IProgress<float>? progress,
        CancellationToken cancel
    )
    {
        // Noted before any delay, so lost and cancelled requests count as well. The tenth evens
        // out small errors of the clock before the fraction is cut: 4.95 is noted as 5, while 4.5
        // stays 4.
        RequestSeconds.Add((int)(Engine.App.Time.Now - _start + 0.1));
        // Without a delay the method never waits, and the caller has its answer within the same
        // frame.
        if (SecondsToAnswer > 0)
            await Engine.App.Frame.Delay(SecondsToAnswer, cancel);
        if (LosesAnswers)
            return new APIResponse<T>(ErrorHandler.MakePumloError(ClientErrorCode.NetworkError));
        // The status goes through the caller's own reading function as bytes, so the real decoding
        // is tested too.
        return new APIResponse<T>(read(new HttpResponse(System.Net.HttpStatusCode.OK, "application/x-protobuf", Status(Id, "Asked").ToByteArray())));
    }

    /// <summary>
    /// Decoding is left to the real client; only the sending is replaced.
    /// </summary>
    public APIResponse<T> EvaluateResponseJson<T>(string json, Func<T, bool> validator) => _reader.EvaluateResponseJson(json, validator);

    public APIResponse<T> EvaluateResponseProtobuf<T>(byte[]? bytes)
        where T : class, IMessage, new() => _reader.EvaluateResponseProtobuf<T>(bytes);

    public void SetErrorFactory(Func<string, PumloError> errorFactory) => _reader.SetErrorFactory(errorFactory);

    public void Dispose()
    {
        // The poll ends first, while the broadcaster and the app that it uses are still there.
        Stop();
        _host.Dispose();
        App.Dispose();
    }
}
