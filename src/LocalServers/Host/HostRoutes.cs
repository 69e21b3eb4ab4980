namespace Tesmira.LocalServers;

/// <summary>What only the program's own host may ask: sessions, commands, and the connection by which the servers know that somebody uses them.</summary>
internal sealed class HostRoutes(
    Users users,
    Sessions sessions,
    Wallet wallet,
    CoinSales sales,
    GachaDraws draws,
    Commands commands,
    DamagedFiles damaged,
    HashKeys hashKeys,
    IHostApplicationLifetime lifetime,
    ServerOptions options
) : IFeature
{
    /// <summary>How long the servers go on without any program, so that one that is restarted at once still finds them.</summary>
    private static readonly TimeSpan GracePeriod = TimeSpan.FromSeconds(1);

    /// <summary>
    /// Servers that nobody ever used end too. But a busy machine may take long to start their first program, and that may give up and try again
    /// before it has signed in: servers that ended meanwhile would take as long again, and nobody would learn which damaged files they found.
    /// </summary>
    private static readonly TimeSpan StartupGracePeriod = TimeSpan.FromMinutes(2);
    private int _programs;
    private volatile bool _wereUsed;

    public void Map(Routes routes)
    {
        routes.Host.MapPost("session/{name}", SignIn);
        routes.Host.MapGet(
            "users",
            () =>
                Results.Ok(
                    users
                        .All()
                        .Select(user => new
                        {
                            user.Id,
                            user.Name,
                            user.IconUrl,
                        })
                )
        );
        routes.Host.MapGet("users/{id}", (string id) => Profile(users.Get(id)));
        routes.Host.MapPost("behave", RunCommandAsync);
        routes.Host.MapGet("process", () => Environment.ProcessId);
        routes.Host.MapGet("memory", () => GC.GetTotalMemory(forceFullCollection: true));
        routes.Host.MapGet("alive", HoldOpenAsync);
        if (!options.Alone)
            lifetime.ApplicationStarted.Register(() => _ = EndWhenUnusedAsync(StartupGracePeriod));
    }

    /// <param name="coin">The user's new balance; null leaves it as it is.</param>
    /// <param name="choosesAvatar">Whether a new user chooses an avatar before anything else.</param>
    private IResult SignIn(string name, int? coin, bool debug = false, bool choosesAvatar = false)
    {
        _wereUsed = true;
        var user = users.FindOrMake(name, choosesAvatar);
        sales.BeginFirstSale(user.Id);
        if (coin is { } amount)
            wallet.Set(user.Id, amount);
        var token = sessions.Begin(user, debug);
        return Results.Json(
            new Session(Guid.NewGuid().ToString("N"), token, user.Id, user.Number.ToString(), user.DeviceKey, damaged.NewFor(user.Id), hashKeys.Keys)
        );
    }

    private IResult Profile(User user) =>
        Results.Json(
            new
            {
                user.Name,
                user.IconUrl,
                Coin = wallet.Balance(user.Id),
                Sale = sales.For(user.Id),
                HasDrawn = draws.HasDrawn(user.Id),
            }
        );

    /// <param name="user">The login of the user who gives the command.</param>
    private async Task<IResult> RunCommandAsync(HttpContext context, string? user)
    {
        var line = await new StreamReader(context.Request.Body).ReadToEndAsync(context.RequestAborted);
        await commands.RunAsync(line, user is null ? null : users.FindOrMake(user));
        return Results.Ok();
    }

    /// <summary>Keeps the response open until the program disconnects. For a killed program the system does that.</summary>
    private async Task HoldOpenAsync(HttpContext context)
    {
        Interlocked.Increment(ref _programs);
        try
        {
            await context.Response.Body.FlushAsync(context.RequestAborted);
            using var end = CancellationTokenSource.CreateLinkedTokenSource(context.RequestAborted, lifetime.ApplicationStopping);
            await Task.Delay(Timeout.Infinite, end.Token).ContinueWith(_ => { }, TaskScheduler.Default);
        }
        finally
        {
            if (Interlocked.Decrement(ref _programs) == 0 && !options.Alone)
                _ = EndWhenUnusedAsync(_wereUsed ? GracePeriod : StartupGracePeriod);
        }
    }

    private async Task EndWhenUnusedAsync(TimeSpan grace)
    {
        await Task.Delay(grace);
        if (Volatile.Read(ref _programs) == 0)
            lifetime.StopApplication();
    }
}

/// <summary>What the host needs to act for a user.</summary>
/// <param name="SetAside">Damaged files that the user should be told of.</param>
public sealed record Session(
    string SessionId,
    string SessionToken,
    string PumloId,
    string Xuid,
    string DeviceKey,
    string[] SetAside,
    AvatarImageHashKeys HashKeys
);
