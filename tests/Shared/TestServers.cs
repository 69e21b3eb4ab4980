using Tesmira.Core;

namespace Tesmira.LocalServers;

/// <summary>Real servers with the real tables, for tests that need no whole program.</summary>
internal sealed class TestServers : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("tesmira-servers-").FullName;
    private Servers _servers = null!;

    public TestServers()
    {
        Directory.CreateDirectory(Path.Combine(_folder, "servers"));
        Start();
    }

    public string Address => _servers.Address;

    public T Get<T>()
        where T : notnull => _servers.Get<T>();

    /// <summary>Signs the user in, and returns the data that the host then has.</summary>
    /// <param name="launchOption">What it opens the program with.</param>
    public TestHostData SignIn(string name, bool isDebug = false, LaunchOption? launchOption = null)
    {
        var user = Get<Users>().FindOrMake(name);
        return new TestHostData(
            new
            {
                Session = new { pumloId = user.Id, SessionToken = Get<Sessions>().Begin(user, isDebug) },
                Configuration = new { ServerUrl = Address },
                LaunchOption = launchOption,
            }
        );
    }

    /// <summary>As "stop" or "coins 500".</summary>
    public void Command(string line, User? by = null) => Task.Run(() => Get<Commands>().RunAsync(line, by)).Wait();

    /// <summary>Restarts them as after a kill: they save nothing before they end.</summary>
    public void Restart()
    {
        Stop();
        Start();
    }

    public void Dispose()
    {
        Stop();
        Microsoft.Data.Sqlite.SqliteConnection.ClearAllPools();
        Directory.Delete(_folder, recursive: true);
    }

    private void Start()
    {
        _servers = Servers.Build(
            new ServerOptions
            {
                DataFolder = _folder,
                ContentFolder = AppSetup.ContentFolder,
                Alone = true,
                Seed = 7,
            }
        );
        Task.Run(_servers.StartAsync).Wait();
    }

    private void Stop() => Task.Run(async () => await _servers.DisposeAsync()).Wait();
}
