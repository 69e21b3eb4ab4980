/*
 * Answers calls that list games, look one up, set or clear the game of a live, and tell what is
 * being played. Start and End both go through Lives.FindOwn, so the live must be on air and the
 * caller's, then through SetGame, whose result Answer describes. The choice is stored with the
 * live, not here.
 */
using System.Text.Json;
using System.Text.Json.Nodes;
using Google.Protobuf;

namespace Tesmira.LocalServers;

/// <summary>Which game a live plays. Only its owner begins and ends one.</summary>
internal sealed class LiveGameRoutes(Lives lives, LiveResponses responses, GameCatalogue games, GameRelayRoutes relays, Texts texts) : IFeature
{
    public void Map(Routes routes)
    {
        routes.Gateway.MapCall<LiveRequest>("v1/game/list", (user, _) => List(user));
        routes.Gateway.MapMessage<Api.GameGetFromServiceNameRequest>(
            "v2/game/get_from_service_name",
            (user, request) => LookUp(request.ServiceName, user)
        );
        routes.Gateway.MapCall<GameRequest>("v1/live_gaming/game/start", Start);
        routes.Gateway.MapCall<LiveRequest>("v1/live_gaming/game/end", (owner, request) => End(owner, request));
        routes.Gateway.MapPost("v1/live_gaming/game/status/get", Status);
    }

    /// <summary>All games, and the ids of those that speak English to a user of another language.</summary>
    private IResult List(User user)
    {
        var listed = games.All.Where(static game => game.IsListed).ToList();
        // Users of "en" or "ja" get an empty inEnglish list; for others it holds the listed games
        // with IsInTwoLanguages.
        var isForeign = texts.LanguageOf(user) is not ("en" or "ja");
        return Gateway.Answer(
            new JsonObject
            {
                ["liveGames"] = new JsonArray([.. listed.Select(game => ToJson(game, null, user))]),
                ["inEnglish"] = new JsonArray([.. listed.Where(game => isForeign && game.IsInTwoLanguages).Select(game => (JsonNode)game.Id)]),
            }
        );
    }

    private IResult LookUp(string serviceName, User user)
    {
        // The two messages have the same fields.
        var found = games.All.Where(game => game.ServiceName == serviceName).Select(game => games.ToMessage(game, null, user)).FirstOrDefault();
        // Parsing the bytes of one message as the other works only while their field numbers and
        // types agree. An unknown name leaves Game unset.
        return Gateway.Answer(
            new Api.GameGetFromServiceNameResponse { Game = found is null ? null : Api.Game.Parser.ParseFrom(found.ToByteString()) }
        );
    }

    private IResult Start(User owner, GameRequest request)
    {
        var live = lives.FindOwn(request.MediaId, owner.Id);
        var game = games.Find(request.GameId) ?? throw new RefusedException(ErrorCode.NotFound, "There is no such game.");
        return Answer(lives.SetGame(live, game.Id), owner);
    }

    private IResult End(User owner, LiveRequest request)
    {
        var live = lives.FindOwn(request.MediaId, owner.Id);
        // Gets the live as it was read before SetGame clears the game, so its GameId still names
        // the game being ended.
        relays.EndMatch(live);
        return Answer(lives.SetGame(live, 0), owner);
    }

    private IResult Status(HttpContext context)
    {
        var user = Gateway.CurrentUser(context);
        // A missing or unreadable header becomes id 0, which no live has since ids count from 1,
        // so FindOnAir refuses the call.
        return Answer(lives.FindOnAir(int.TryParse(context.Request.Headers["X-PUMLO-MEDIA-ID"], out var id) ? id : 0, user), user);
    }

    /// <summary>
    /// The game is looked up by live.GameId, so callers must pass the live that SetGame returned,
    /// not the one read before it.
    /// </summary>
    private IResult Answer(Live live, User user) =>
        Gateway.Answer(new JsonObject { ["media"] = responses.ToJson(live, user), ["liveGame"] = ToJson(games.Find(live.GameId), live, user) });

    /// <summary>
    /// Without a game this gives the default fields of an empty message, not null.
    /// </summary>
    private JsonNode ToJson(CatalogueGame? game, Live? live, User user) =>
        JsonSerializer.SerializeToNode(game is null ? new() : games.ToMessage(game, live, user), JsonSerializerOptions.Web)!;

    [CamelCase]
    private sealed record GameRequest(int MediaId, int GameId);
}
