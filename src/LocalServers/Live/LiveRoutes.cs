using System.Text.Json.Nodes;
using System.Text.Json.Serialization;

namespace Tesmira.LocalServers;

/// <summary>Broadcasts from their making to their end.</summary>
internal sealed class LiveRoutes(Lives lives, Users users, ServerAddress address) : IFeature
{
    /// <summary>The program counts in the same way.</summary>
    private const int LongestTitle = 100;

    public void Map(Routes routes)
    {
        routes.Gateway.MapPost("v1/live/prepare", () => Gateway.Done());
        routes.Gateway.MapCall<NewLive>("v1/media/create", Create);
        routes.Gateway.MapCall<SomeLive>("v1/live/start", (asker, live) => Answer(lives.Begin(live.MediaId, asker.Id)));
        routes.Gateway.MapCall<SomeLive>("v2/live/status/get", Status);
        routes.Gateway.MapCall<SomeLive>("v1/live/finish", (asker, live) => Answer(lives.Finish(live.MediaId, asker.Id)));
        routes.Gateway.MapCall<SomeUser>("v1/media/streamer/list_from_pumloid", ListOf);
        routes.Host.MapGet("lives", () => Results.Json(lives.OnAir().Select(Offer)));
        routes.Host.MapGet("lives/{id:int}", (int id) => Results.Json(lives.Find(id)));
    }

    /// <summary>A live with the face of who gives it.</summary>
    private object Offer(Live live) =>
        new
        {
            live.Id,
            live.Owner,
            live.OwnerName,
            OwnerIcon = IconOf(live),
            live.Title,
            live.WatchCount,
        };

    private IResult Create(User asker, NewLive live)
    {
        if (string.IsNullOrWhiteSpace(live.Title) || live.Title.Length > LongestTitle)
            throw new RefusedException(ErrorCode.NotUnderstood, $"A live needs a title of at most {LongestTitle} characters.");
        return Answer(lives.Create(asker.Id, live.Title));
    }

    private IResult Status(User asker, SomeLive some)
    {
        var live = lives.FindOnAir(some.MediaId);
        return Gateway.Answer(new Api.LiveStatusGetResponse { Media = live.ToMessage(address.Socket, IconOf(live)), Share = new() });
    }

    private IResult ListOf(User asker, SomeUser user)
    {
        var onAir = lives.OnAir().Where(live => live.Owner == user.PumloId).Select(ToJson);
        return Gateway.Answer(new JsonObject { ["medias"] = new JsonArray([.. onAir]) });
    }

    private IResult Answer(Live live) => Gateway.Answer(new JsonObject { ["media"] = ToJson(live) });

    private JsonObject ToJson(Live live) => live.ToJson(address.Socket, IconOf(live));

    private string IconOf(Live live) => users.Find(live.Owner)!.IconUrl;

    private sealed record NewLive(string Title);
}

/// <summary>A call about a live.</summary>
internal sealed record SomeLive([property: JsonPropertyName("mediaId")] int MediaId);
