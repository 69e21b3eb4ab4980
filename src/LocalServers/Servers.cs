using System.Diagnostics;
using System.Net;
using Microsoft.AspNetCore.Server.Kestrel.Core;

namespace Tesmira.LocalServers;

/// <summary>All servers that the program talks to, in one process that only this machine can reach.</summary>
public sealed class Servers : IAsyncDisposable
{
    /// <summary>Requests that still run after this time are aborted.</summary>
    private static readonly TimeSpan ShutdownTimeout = TimeSpan.FromSeconds(2);

    /// <summary>A socket that shows no life for this long is lost.</summary>
    private static readonly TimeSpan SocketTimeout = TimeSpan.FromSeconds(20);

    private readonly WebApplication _app;
    private int _requests;

    private Servers(WebApplication app) => _app = app;

    public string Address => _app.Urls.First() + "/";

    /// <summary>What a program must send along to get a session or to change the servers' behaviour.</summary>
    public string Key => Get<HostKey>().Text;

    /// <summary>Every route that a feature has mapped.</summary>
    internal IEnumerable<RouteEndpoint> Endpoints => Get<EndpointDataSource>().Endpoints.OfType<RouteEndpoint>();

    public static Servers Build(ServerOptions options, DamagedFiles? damaged = null)
    {
        var builder = WebApplication.CreateSlimBuilder();
        builder.Logging.ClearProviders();
        builder.WebHost.ConfigureKestrel(kestrel =>
        {
            kestrel.Listen(IPAddress.Loopback, options.Port, listen => listen.Protocols = HttpProtocols.Http1);
            // No limit here: at its own limit Kestrel closes the connection, and the response is lost.
            kestrel.Limits.MaxRequestBodySize = null;
        });
        builder.Services.Configure<HostOptions>(host => host.ShutdownTimeout = ShutdownTimeout);
        builder.Services.AddSingleton(damaged ?? new DamagedFiles());
        AddServices(builder.Services, options);
        var servers = new Servers(builder.Build());
        servers.Map(options);
        return servers;
    }

    /// <summary>Returns the single instance of a service.</summary>
    internal T Get<T>()
        where T : notnull => _app.Services.GetRequiredService<T>();

    public Task StartAsync() => _app.StartAsync();

    public Task WaitForEndAsync() => _app.WaitForShutdownAsync();

    public void End() => Get<IHostApplicationLifetime>().StopApplication();

    /// <summary>
    /// Afterwards the data folder is free: this also waits for aborted requests and background work, which take a moment on a busy machine.
    /// </summary>
    public async ValueTask DisposeAsync()
    {
        Task[] work =
        [
            .. _app.Services.GetServices<IHostedService>().OfType<BackgroundService>().Select(static service => service.ExecuteTask).OfType<Task>(),
        ];
        await _app.DisposeAsync();
        var end = Stopwatch.StartNew();
        while ((Volatile.Read(ref _requests) > 0 || !Array.TrueForAll(work, static task => task.IsCompleted)) && end.Elapsed < ShutdownTimeout)
            await Task.Delay(5);
    }

    private async Task CountAsync(HttpContext context, RequestDelegate next)
    {
        Interlocked.Increment(ref _requests);
        try
        {
            await next(context);
        }
        finally
        {
            Interlocked.Decrement(ref _requests);
        }
    }

    /// <summary>Refuses DNS rebinding: a web page whose domain points at this machine can reach the port, but only under that domain.</summary>
    private static Task CheckHostAsync(HttpContext context, RequestDelegate next) =>
        context.Request.Host.Host is "127.0.0.1" or "localhost"
            ? next(context)
            : Gateway.Error(StatusCodes.Status400BadRequest, ErrorCode.NotUnderstood, "These servers have another name.").ExecuteAsync(context);

    private static Task RespondNotFoundAsync(HttpContext context) =>
        Gateway.Error(StatusCodes.Status404NotFound, ErrorCode.NotFound, "There is no such call.").ExecuteAsync(context);

    private static void AddServices(IServiceCollection services, ServerOptions options)
    {
        services.AddSingleton(options);
        services.AddSingleton<RequestLog>();
        services.AddSingleton<TimeProvider>(provider => provider.GetRequiredService<ServerClock>());
        services.AddSingleton(provider => new Database(
            Path.Combine(options.DataFolder, "servers", "state.db"),
            provider.GetRequiredService<DamagedFiles>()
        ));
        services.AddSingleton(_ => Catalogue.Read(Path.Combine(options.ContentFolder, "master")));
        services.AddSingleton(_ => new Texts(options));
        services.AddWithCollaborators(typeof(Gateway));
        services.AddWithCollaborators(typeof(HostKey));
        services.AddWithCollaborators(typeof(RequestBodies));
        services.AddWithCollaborators(typeof(DatabaseBackups));
        services.AddWithCollaborators(typeof(EndedLivesCleanup));
        services.AddFeatures();
    }

    private void Map(ServerOptions options)
    {
        var faults = Get<FaultInjection>();
        foreach (var command in options.FaultCommands)
            faults.Run(command);
        _app.Use(CountAsync);
        // The log comes first, so that it also records what the next steps refuse.
        _app.Use(Get<RequestLog>().WriteAsync);
        _app.Use(CheckHostAsync);
        _app.Use(faults.ApplyAsync);
        DownloadRoutes.ServeFiles(_app, options.ContentFolder);
        // A ping goes out after half of the timeout, and its reply may take the other half.
        _app.UseWebSockets(new WebSocketOptions { KeepAliveInterval = SocketTimeout / 2, KeepAliveTimeout = SocketTimeout / 2 });
        // After the files, or the response to unknown paths would hide them.
        _app.UseRouting();
        _app.Use(Get<RequestBodies>().LimitAsync);

        var open = _app.MapGroup("").AddEndpointFilter(Get<Gateway>().RespondToRefusalsAsync);
        var signedIn = _app.MapGroup("").AddEndpointFilter(Get<Gateway>().CheckAsync);
        var host = _app.MapGroup("host").AddEndpointFilter(Get<HostKey>().CheckAsync);
        var routes = new Routes(open, signedIn, signedIn.MapGroup("gateway/api"), host, Get<Commands>());
        foreach (var feature in Get<IEnumerable<IFeature>>())
            feature.Map(routes);
        _app.MapFallback("{**path}", RespondNotFoundAsync);
    }
}
