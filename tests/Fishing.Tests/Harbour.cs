using Tesmira.LocalServers;

namespace Tesmira.Fishing;

/// <summary>Real servers with the real tables, on which anna is live, and an app for the real clients to run in.</summary>
internal sealed class Harbour : IDisposable
{
    public const string MatchId = "match-1";
    private readonly TestServers _servers = new();
    private readonly List<Client> _clients = [];

    public Harbour()
    {
        var lives = Get<Lives>();
        var owner = Get<Users>().FindOrMake("anna").Id;
        Live = lives.Begin(lives.Create(owner, "Fishing", new LiveRules(GuestsLimit: 3), "").Id, owner).Id;
        App = TestApp.Start(AppSetup.MakeOptions());
    }

    public TestApp App { get; }
    public int Live { get; }

    public T Get<T>()
        where T : notnull => _servers.Get<T>();

    public Client SignIn(string name, bool debug = false, string language = "en")
    {
        _clients.Add(new Client(this, Get<Users>().FindOrMake(name), _servers.SignIn(name, debug), language));
        return _clients[^1];
    }

    public Client Guest(string name)
    {
        var guest = SignIn(name);
        Assert.True(Get<Guests>().TryJoin(Get<Lives>().Find(Live)!, guest.Id, isForced: true));
        return guest;
    }

    public void Command(string line, Client? by = null) => _servers.Command(line, by?.User);

    public void Restart() => _servers.Restart();

    /// <summary>Frames pass slower than real time, so that no client takes a busy machine for a silent server.</summary>
    public void Until(Func<bool> holds)
    {
        var deadline = DateTime.UtcNow.AddMinutes(2);
        for (var frames = 0; !holds(); frames++)
        {
            Assert.True(DateTime.UtcNow < deadline, "What the test waits for does not happen.");
            Thread.Sleep(frames < 5 ? 2 : 20);
            TestApp.YieldToServers();
            App.Frames();
        }
    }

    public T Finish<T>(Task<T> task)
    {
        Finish((Task)task);
        return task.Result;
    }

    public void Finish(Task task)
    {
        Until(() => task.IsCompleted);
        task.GetAwaiter().GetResult();
    }

    public void Dispose()
    {
        // The servers end first: a client that disconnects leaves its match, and they would read the database while its folder is deleted.
        _servers.Dispose();
        _clients.ForEach(client => client.Link.Dispose());
        App.Dispose();
    }

    /// <summary>One user's clients, set up as the game's start does it.</summary>
    internal sealed class Client
    {
        private readonly Harbour _harbour;

        public Client(Harbour harbour, User user, TestHostData host, string language)
        {
            _harbour = harbour;
            User = user;
            var configuration = new ConfigurationAdapter();
            var header = new Header(new TimeHelper(), new AppDataHolder(host, configuration), configuration);
            Gateway = new AppGatewayServer(header, new ErrorHandler(), new Core.HttpClient(), configuration);
            Manager = new ApiManager(header, ServerType.Production, () => host.Configuration.ServerUrl + "fishing/");
            Manager.Initialize(gameId: 1, harbour.Live, language);
            Api = new VodoAPIAdapter(Manager, Maintenance);
            Api.UseTextResponsePreProcessor(new MaintenancePreProcessor(Maintenance));
            Api.SetErrorFactory(ServerErrorHandler.VodoErrorToPumloError);
        }

        public User User { get; }
        public string Id => User.Id;
        public AppGatewayServer Gateway { get; }
        public ApiManager Manager { get; }
        public MaintenanceModel Maintenance { get; } = new();
        public VodoAPIAdapter Api { get; }
        public VodoDedicatedGameService Link { get; } = new(new Preference());
        public GetUserResponse Me => Ask(api => api.GetUserData(default));

        public T Ask<T>(Func<VodoAPIAdapter, Task<T>> call) => _harbour.Finish(call(Api));

        /// <summary>The HTTP status of a call that must fail.</summary>
        public int Refusal(Func<VodoAPIAdapter, Task> call) =>
            ServerErrorHandler
                .VodoErrorToPumloError(Assert.Throws<HttpApiRequestException>(() => _harbour.Finish(call(Api))).RawResponse)
                .HttpStatusCode;
    }
}
