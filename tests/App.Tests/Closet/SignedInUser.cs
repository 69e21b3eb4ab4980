/*
 * Builds the app's avatar services by hand around servers that keep their data in a temporary
 * folder. The constructor's order matters: the servers must run before SignIn can ask them for a
 * session, and session and address make up HostData, on which Holder, the gateway and the
 * repositories rest. Tests then use the ready services through the properties, or reach the
 * servers as their host through AskAsHostAsync. Dispose takes things down from the app to the
 * folder.
 */
using System.Net.Http.Headers;
using System.Net.Http.Json;
using System.Text.Json;
using Engine;
using Tesmira.LocalServers;

namespace Tesmira.Features;

/// <summary>An app with the real content whose user is signed in at servers of their own.</summary>
internal sealed class SignedInUser : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("tesmira-user").FullName;
    private readonly Servers _servers;

    public SignedInUser(bool debug = false)
    {
        Directory.CreateDirectory(Path.Combine(_folder, "servers"));
        _servers = Servers.Build(
            new ServerOptions
            {
                DataFolder = _folder,
                ContentFolder = AppSetup.ContentFolder,
                Alone = true,
            }
        );
        // Task.Run starts the asynchronous work on the thread pool, so that its continuations do
        // not need the thread that is blocked in Wait.
        Task.Run(_servers.StartAsync).Wait();
        // SignIn appends the name to the call's path unescaped, so the debug flag travels as a
        // query behind it.
        var session = SignIn(debug ? "anna?debug=true" : "anna");
        App = TestApp.Start(AppSetup.MakeOptions(typeof(CharacterView).Assembly, typeof(PartsMaster).Assembly));
        var configuration = new ConfigurationAdapter();
        HostData = new Data(session, _servers.Address + "gateway/", new LaunchOption());
        Holder = new AppDataHolder(HostData, configuration);
        var gateway = new AppGatewayServer(
            new Header(new TimeHelper(), Holder, configuration),
            new ErrorHandler(),
            new Core.HttpClient(),
            configuration
        );
        Avatars = new AvatarRepository(gateway, new GoogleCloudStorageServer(new Core.HttpClient()));
        var images = new NetworkImageFileCacheService(new NetworkImageRepository(new Core.HttpClient()), Path.Combine(_folder, "images"));
        var container = new Container();
        container.Bind<CreatorItems>().ToInstance(new CreatorItems(images, configuration));
        container.Bind<UploadedDynamics>().ToInstance(new UploadedDynamics(new Core.HttpClient(), configuration, new AvatarLoadConfig(Holder)));
        Characters = container.Construct<CharacterViewFactory>(new DebugPerformanceConfig());
        PartsMaster = new PartsMasterService(Avatars, new ErrorHandler(), configuration);
        Looks = new UserAvatarService(Avatars, PartsMaster, new ErrorHandler(), new TestHost());
        // The last argument of the bundle source is the name of the first directory found here.
        // Without such a directory the index 0 throws.
        var lists = Path.Combine(AppSetup.ContentFolder, "bundles", "main_assets", "Android");
        Engine.App.Bundles.Source = new BundleSource(
            "main_assets",
            new Uri(Path.Combine(AppSetup.ContentFolder, "bundles")),
            Path.GetFileName(Directory.GetDirectories(lists)[0])
        );
        // The list is loaded before the constructor returns, so a test can ask for bundles at
        // once.
        App.Finish(Engine.App.Bundles.UpdateListAsync());
    }

    public TestApp App { get; }
    public IAppDataAdapter HostData { get; }
    public AppDataHolder Holder { get; }
    public AvatarRepository Avatars { get; }
    public CharacterViewFactory Characters { get; }
    public PartsMasterService PartsMaster { get; }
    public UserAvatarService Looks { get; }

    /// <summary>Makes the servers misbehave, as "stop".</summary>
    public void Behave(string command) => Task.Run(async () => (await AskAsHostAsync("behave", new StringContent(command))).Dispose()).Wait();

    /// <summary>Somebody else at the same servers, for whom the host opens this.</summary>
    public IAppDataAdapter Meet(string user, LaunchOption launchOption) => new Data(SignIn(user), _servers.Address + "gateway/", launchOption);

    public void Dispose()
    {
        App.Dispose();
        Task.Run(async () => await _servers.DisposeAsync()).Wait();
        // Pooled connections keep the database files open after the servers have stopped, which
        // can make deleting the folder fail.
        Microsoft.Data.Sqlite.SqliteConnection.ClearAllPools();
        Directory.Delete(_folder, recursive: true);
    }

    private NativeSession SignIn(string user) =>
        Task.Run(async () => await (await AskAsHostAsync("session/" + user, null)).Content.ReadFromJsonAsync<NativeSession>()).Result!;

    /// <summary>
    /// Sends the servers' key as bearer token and throws on a status that is no success. The
    /// response belongs to the caller, who has to dispose of it.
    /// </summary>
    public async Task<HttpResponseMessage> AskAsHostAsync(string call, HttpContent? content)
    {
        using var http = new System.Net.Http.HttpClient();
        http.DefaultRequestHeaders.Authorization = new AuthenticationHeaderValue("Bearer", _servers.Key);
        return (await http.PostAsync(_servers.Address + "host/" + call, content)).EnsureSuccessStatusCode();
    }

    /// <summary>
    /// Stands in for the host app: session, gateway and launch option come from the constructor,
    /// the rest from an AppData parsed out of a minimal JSON text.
    /// </summary>
    private sealed class Data(NativeSession session, string gateway, LaunchOption launchOption) : IAppDataAdapter
    {
        /// <summary>
        /// Combining the gateway's address with "/" drops its path, so the server's root is what
        /// remains as ServerUrl.
        /// </summary>
        private readonly AppData _data = AppData.Parse(
            JsonSerializer.Serialize(new { Configuration = new { ServerUrl = new Uri(new Uri(gateway), "/").AbsoluteUri } })
        );

        public NativeSession Session => session;
        public NativeConfiguration Configuration => _data.Configuration;
        public NativeState NativeState => _data.NativeState;
        public LaunchOption LaunchOption => launchOption;
        public ExperimentalSettings ExperimentalSettings => _data.ExperimentalSettings;
        /// <summary>
        /// An initialiser and not an expression body, so each reader gets the same instance with
        /// the same time.
        /// </summary>
        public RemoteConfig RemoteConfig { get; } = new(new Dictionary<string, string>(), DateTime.UtcNow);
    }
}
