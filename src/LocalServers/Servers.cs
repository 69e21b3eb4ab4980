using System.Net;
using System.Security.Cryptography;
using Microsoft.AspNetCore.Server.Kestrel.Core;

namespace Tesmira.LocalServers;

/// <summary>All servers that the program talks to, in one process that only this machine can reach.</summary>
public sealed class Servers : IAsyncDisposable
{
    /// <summary>Requests that still wait then are broken off.</summary>
    private static readonly TimeSpan MostTimeToEnd = TimeSpan.FromSeconds(2);

    /// <summary>A socket that shows no life for this long is lost.</summary>
    private static readonly TimeSpan MostSilence = TimeSpan.FromSeconds(20);

    private readonly WebApplication _app;
    private readonly HostRoutes _host;

    private Servers(WebApplication app, HostRoutes host) => (_app, _host) = (app, host);

    public string Address => _app.Urls.First() + "/";

    /// <summary>What a program shows to ask for a session or to change the servers' behaviour.</summary>
    public string Key => _host.Key;

    public static Servers Build(ServerOptions options)
    {
        var builder = WebApplication.CreateSlimBuilder();
        builder.Logging.ClearProviders();
        builder.WebHost.ConfigureKestrel(kestrel =>
        {
            kestrel.Listen(IPAddress.Loopback, options.Port, listen => listen.Protocols = HttpProtocols.Http1);
            kestrel.Limits.MaxRequestBodySize = 16 << 20;
        });
        builder.Services.Configure<HostOptions>(host => host.ShutdownTimeout = MostTimeToEnd);
        var app = builder.Build();

        var behaviour = new Behaviour();
        foreach (var command in options.Behaviour)
            behaviour.TryObey(command, out _);
        var catalogue = Catalogue.Read(Path.Combine(options.ContentFolder, "master"));
        var state = new Database(Path.Combine(options.DataFolder, "servers", "state.db"));
        var users = new Users(state, catalogue, () => app.Urls.First() + "/");
        var lives = new Lives(state);
        var host = new HostRoutes(
            users,
            lives,
            behaviour,
            app.Lifetime,
            endsAlone: !options.Alone,
            RandomNumberGenerator.GetHexString(32, lowercase: true)
        );

        app.Use(RequestLog.WriteAsync);
        app.Use(behaviour.ApplyAsync);
        DownloadRoutes.ServeFiles(app, options.ContentFolder);
        app.UseWebSockets(new WebSocketOptions { KeepAliveInterval = MostSilence / 2, KeepAliveTimeout = MostSilence / 2 });
        app.UseRouting(); // after the files, else the answer to unknown paths would hide them
        host.Map(app.MapGroup("host"));
        var texts = new Texts(Path.Combine(options.ContentFolder, "built-in", "Tesmira", "Localize"));
        var signedIn = app.MapGroup("").AddEndpointFilter(new Gateway(users, texts).CheckAsync);
        var gateway = signedIn.MapGroup("gateway/api");
        new ClosetRoutes(new Looks(state, catalogue), catalogue).Map(gateway);
        new LiveRoutes(lives, users, () => app.Urls.First().Replace("http:", "ws:") + "/").Map(gateway);
        new StreamRoutes(lives).Map(signedIn);
        new ChatRoutes(lives, texts).Map(signedIn, gateway);
        new PeopleRoutes(users, new Portraits(state)).Map(app, gateway);
        DownloadRoutes.Map(gateway, options.ContentFolder);
        app.MapFallback("{**path}", () => Gateway.Error(StatusCodes.Status404NotFound, ErrorCode.NotFound, "There is no such call."));
        return new Servers(app, host);
    }

    public Task StartAsync() => _app.StartAsync();

    public Task WaitForEndAsync() => _app.WaitForShutdownAsync();

    public ValueTask DisposeAsync() => _app.DisposeAsync();
}
