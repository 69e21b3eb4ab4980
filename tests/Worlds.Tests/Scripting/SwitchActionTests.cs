/*
 * Runs one door's switch action with the test class itself answering as HTTP gateway, game context
 * and native output. A run looks the target up by name, tells the native output of the next game
 * and calls the switch function; the last two steps leave "told of" and "to" entries in one list,
 * in the order in which they happen. A task that the test completes by hand holds the first switch
 * open, so that runs made meanwhile can be seen to add nothing.
 */
using System.Text.Json;
using System.Text.RegularExpressions;
using Google.Protobuf;

namespace Tesmira.Worlds;

/// <summary>Stands in for the live, the world and the gateway that the action asks. A world's id is the length of its name.</summary>
public sealed class SwitchActionTests : IHttpClient, IWorldGameContext, INativeInterfaceOutput
{
    private readonly List<string> _done = [];
    /// <summary>
    /// The switch function hands out this same task for both worlds, so once the result is set the
    /// second switch finds it already finished.
    /// </summary>
    private readonly TaskCompletionSource<bool> _switching = new();

    public LiveGame LiveGame { get; } = new() { GameId = 5 };

    /// <summary>
    /// The template's world has a name of 11 characters and "world_lobby_2" has 13, hence the two
    /// ids. Four runs leave a single pair of entries while the first switch is pending, even though
    /// the third step renames the target; the run after its end goes to the new one.
    /// </summary>
    [Fact]
    public void A_door_opens_the_world_that_it_was_last_set_to_and_only_one_at_a_time()
    {
        using var world = new TestWorld();
        var switcher = new WorldSwitcher();
        var context = new WorldActionContext(Observable.Never<WorldPlayer>(), Observable.Never<WorldPlayer>());
        switcher.SetSwitchWorldFunc(
            (target, _) =>
            {
                _done.Add($"to {target.GameId}");
                return _switching.Task;
            }
        );
        var door = MakeDoor(world, switcher);

        Run();
        world.App.Frames();
        Run();
        Run();
        world.App.Finish(door.SetupAsync("world_lobby_2", default));
        Run();
        Assert.Equal(["told of 11", "to 11"], _done);

        _switching.SetResult(true);
        world.App.Frames();
        Run();
        Assert.Equal(["told of 13", "to 13"], _done[2..]);

        void Run()
        {
            using var scope = context.CreateScope();
            door.InvokeAction(new(context, scope.Context));
        }
    }

    private WorldSwitchAction MakeDoor(TestWorld world, WorldSwitcher switcher)
    {
        var configuration = new ConfigurationAdapter();
        var header = new Header(new TimeHelper(), new AppDataHolder(new TestHostData(), configuration), configuration);
        var container = new Container();
        container.Bind<WorldSwitcher>().ToInstance(switcher);
        var games = new GameRepository(new AppGatewayServer(header, new ErrorHandler(), this, configuration));
        // The lookup gets no image repository, so it can serve here only for ids, not for
        // pictures.
        container.Bind<WorldGameLookup>().ToInstance(new WorldGameLookup(games, imageRepository: null!));
        container.Bind<WorldMatchManager>().ToInstance(world.Owner.Match);
        container.Bind<IWorldLiveService>().ToInstance(world);
        container.Bind<WorldGameContextHolder>().ToInstance(new WorldGameContextHolder { GameContext = this });
        container.Bind<INativeInterfaceOutput>().ToInstance(this);
        return container.Instantiate(App.Assets.Load<ObjectTemplate>("Door")!).Require<WorldSwitchAction>();
    }

    async Task<APIResponse<T>> IHttpClient.RequestAsync<T>(
        HttpRequest request,
        Func<HttpResponse, T> read,
        IProgress<float>? progress,
        CancellationToken cancellationToken
    )
    {
        // Both ways go through real protobuf bytes, so the caller's own reader parses the reply as
        // it would parse one from a server.
        var requests = Api.GameGetFromServiceNameRequest.Parser.ParseFrom(await request.Body!.ReadAsByteArrayAsync(cancellationToken));
        var reply = new Api.GameGetFromServiceNameResponse { Game = new() { GameId = requests.ServiceName.Length } };
        return new(read(new(System.Net.HttpStatusCode.OK, "application/x-protobuf", reply.ToByteArray())));
    }

    APIResponse<T> IHttpClient.EvaluateResponseJson<T>(string json, Func<T, bool> validator) => throw new NotSupportedException();

    APIResponse<T> IHttpClient.EvaluateResponseProtobuf<T>(byte[]? bytes) => new Core.HttpClient().EvaluateResponseProtobuf<T>(bytes);

    /// <summary>
    /// This one is accepted silently, while the unexpected members below throw and thereby fail the
    /// test.
    /// </summary>
    void IHttpClient.SetErrorFactory(Func<string, PumloError> errorFactory) { }

    /// <summary>
    /// The id is expected in quotes, as a JSON string. An event without it would leave an empty
    /// group, and the entry "told of " would fail the comparison.
    /// </summary>
    void INativeInterfaceOutput.SendEvent(Dictionary<string, object?> nativeEvent) =>
        _done.Add("told of " + Regex.Match(JsonSerializer.Serialize(nativeEvent), @"next_game_id"":""(\d+)").Groups[1]);

    void INativeInterfaceOutput.SendEvent(NativeInterfaceOutput nativeInterfaceOutput) => throw new NotSupportedException();

    void INativeInterfaceOutput.SendEvent(NativeInterfaceOutput nativeInterfaceOutput, object param) => throw new NotSupportedException();

    void INativeInterfaceOutput.SendTexture(TextureEventOutput output) => throw new NotSupportedException();

    void IWorldGameContext.SetCollabHelper(CollabHelper? collabHelper) => throw new NotSupportedException();

    void IWorldGameContext.SetGiftManager(GiftManager? giftManager) => throw new NotSupportedException();

    void IWorldGameContext.SetAvatarStageController(AvatarStageController? avatarStageController) => throw new NotSupportedException();

    SceneObject IWorldGameContext.InstantiatePrefab(ObjectTemplate template) => throw new NotSupportedException();

    /// <summary>
    /// xUnit disposes a test class that is IDisposable, so this must not throw like its neighbours.
    /// </summary>
    void IDisposable.Dispose() { }
}
