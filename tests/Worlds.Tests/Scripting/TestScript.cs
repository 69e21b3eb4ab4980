/*
 * Lets a test write a script as XML, run its actions and read its variables without a whole world.
 * The constructor puts the objects into a temporary template, starts an app whose assets come from
 * that folder and instantiates the template with the few services bound here. Tests then reach
 * objects by name, and each read, write or run takes its own scope from the one shared context.
 * Joining and leaving players are pushed into the two subjects from which that context was made.
 */
namespace Tesmira.Worlds;

/// <summary>A template of scripts that runs by itself, with players who come and go as the test says.</summary>
internal sealed class TestScript : IDisposable
{
    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("script");
    private readonly Subject<WorldPlayer> _added = new();
    private readonly Subject<WorldPlayer> _leaving = new();

    public TestScript(string objects)
    {
        // The file has to exist before the template is loaded below. The text is inserted as it
        // stands, so it must be well-formed XML.
        File.WriteAllText(Path.Combine(_folder.FullName, "Script.xml"), $"<Object name='Script'>{objects}</Object>");
        App = TestApp.Start(new() { AssetRoots = [_folder.FullName], ComponentAssemblies = [typeof(WorldAction).Assembly, GetType().Assembly] });
        Context = new(_added, _leaving);
        var container = new Container();
        container.Bind<WorldActionContext>().ToInstance(Context);
        container.Bind<WorldGestureAdapterManager>().Single();
        // Rides is declared further down but already set, because property initialisers run before
        // the constructor's body.
        container.Bind<WorldRidableItemManager>().ToInstance(Rides);
        container.Bind<WorldCameraManager>().ToInstance(new WorldCameraManager(null!, null!));
        Root = container.Instantiate(Engine.App.Assets.Load<ObjectTemplate>("Script")!);
    }

    public TestApp App { get; }
    public SceneObject Root { get; }
    public WorldActionContext Context { get; }
    public WorldRidableItemManager Rides { get; } = new();

    public SceneObject this[string name] => Root.Find(name)!;

    /// <summary>The value on the object of that name, as a text; lists with spaces between their items.</summary>
    public string Read(string name)
    {
        using var scope = Context.CreateScope();
        return Show(this[name].Require<WorldValueSourceProvider>().GetBoxedValue(scope.Context)?.GetValueAsObject());
    }

    public void Write<T>(string name, T value)
    {
        using var scope = Context.CreateScope();
        this[name].Require<WorldVariableBase<T>>().SetValue(scope.Context, value);
    }

    /// <summary>Runs the chain on that object, if it can run.</summary>
    public void Run(string name)
    {
        // Every run starts from a fresh scope, so values that are kept between runs must live in
        // the context or in the objects.
        using var scope = Context.CreateScope();
        new WorldActionDispatcherCore(this[name].Require<WorldAction>(), Context, WorldActionPlayerRole.All).Dispatch(
            this[name].Require<WorldAction>(),
            scope.Context
        );
    }

    /// <summary>
    /// The player is set up before being announced, so that listeners already find the member id
    /// and role.
    /// </summary>
    public WorldPlayer Join(int memberId, WorldMatchMemberRole role, bool isMine = false)
    {
        var player = new SceneObject($"Player{memberId}").Add<WorldPlayer>();
        player.SetupWorldPlayer(new($"user{memberId}", memberId, role), isMine);
        _added.OnNext(player);
        return player;
    }

    public void Leave(WorldPlayer player)
    {
        // Listeners hear of the leaving while the player still exists; the object is destroyed
        // only afterwards.
        _leaving.OnNext(player);
        player.Owner.DestroyNow();
    }

    public void Dispose()
    {
        _folder.Delete(recursive: true);
        App.Dispose();
    }

    /// <summary>
    /// Nested values come back through this method, so a vector (1, 2.5, 0) reads "1 2.5 0". Text
    /// has to be matched before the general sequence, since a string is a sequence too and would
    /// otherwise be split into its letters.
    /// </summary>
    private static string Show(object? value) =>
        value switch
        {
            null => "nothing",
            float number => FormattableString.Invariant($"{MathF.Round(number, 2) + 0}"),
            Vector3 vector => Show(new[] { vector.X, vector.Y, vector.Z }),
            Quaternion rotation => Show(new[] { rotation.X, rotation.Y, rotation.Z, rotation.W }),
            EngineObject thing => thing.Name,
            string text => text,
            System.Collections.IEnumerable items => string.Join(' ', items.Cast<object>().Select(Show)),
            _ => value.ToString()!,
        };
}
