using System.Security.Cryptography;
using System.Text;

namespace Tesmira.LocalServers;

/// <summary>
/// What only the program's own host may ask, with the key from the address file: sessions, who is on air, changes of behaviour, and the
/// connection by which the servers know that somebody still uses them.
/// </summary>
internal sealed class HostRoutes(Users users, Lives lives, Behaviour behaviour, IHostApplicationLifetime life, bool endsAlone, string key)
{
    /// <summary>A program that starts again at once finds the servers still there.</summary>
    private static readonly TimeSpan Grace = TimeSpan.FromSeconds(1);

    /// <summary>Servers that nobody ever used end too.</summary>
    private static readonly TimeSpan FirstGrace = TimeSpan.FromSeconds(30);
    private int _programs;

    public string Key => key;

    public void Map(RouteGroupBuilder group)
    {
        group.AddEndpointFilter((call, next) => IsHost(call.HttpContext) ? next(call) : new ValueTask<object?>(Results.Unauthorized()));
        group.MapPost("session/{user}", (string user, int? coin) => Results.Json(users.StartSession(user, coin)));
        group.MapGet("lives", () => Results.Json(lives.OnAir().Select(Offer)));
        group.MapGet("lives/{id:int}", (int id) => Results.Json(lives.Find(id)));
        group.MapPost("behave", (Delegate)BehaveAsync);
        group.MapGet("alive", StayAsync);
        if (endsAlone)
            life.ApplicationStarted.Register(() => _ = EndWhenUnusedAsync(FirstGrace));
    }

    /// <summary>A live with the face of who gives it.</summary>
    private object Offer(Live live) =>
        new
        {
            live.Id,
            live.Owner,
            live.OwnerName,
            OwnerIcon = users.Find(live.Owner)!.IconUrl,
            live.Title,
            live.WatchCount,
        };

    private bool IsHost(HttpContext context) =>
        CryptographicOperations.FixedTimeEquals(
            Encoding.UTF8.GetBytes(context.Request.Headers.Authorization.ToString()),
            Encoding.UTF8.GetBytes("Bearer " + key)
        );

    private async Task<IResult> BehaveAsync(HttpContext context)
    {
        var command = await new StreamReader(context.Request.Body).ReadToEndAsync(context.RequestAborted);
        return behaviour.TryObey(command, out var problem) ? Results.Ok() : Results.BadRequest(problem);
    }

    /// <summary>Answers nothing more until the program hangs up, which the system does for a killed one.</summary>
    private async Task StayAsync(HttpContext context)
    {
        Interlocked.Increment(ref _programs);
        try
        {
            await context.Response.Body.FlushAsync(context.RequestAborted);
            using var end = CancellationTokenSource.CreateLinkedTokenSource(context.RequestAborted, life.ApplicationStopping);
            await Task.Delay(Timeout.Infinite, end.Token).ContinueWith(_ => { }, TaskScheduler.Default);
        }
        finally
        {
            if (Interlocked.Decrement(ref _programs) == 0 && endsAlone)
                _ = EndWhenUnusedAsync(Grace);
        }
    }

    private async Task EndWhenUnusedAsync(TimeSpan grace)
    {
        await Task.Delay(grace);
        if (Volatile.Read(ref _programs) == 0)
            life.StopApplication();
    }
}
