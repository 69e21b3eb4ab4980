/*
 * Opens a match room for a live's owner, keeps its members up to date, tells members the state of
 * the match, takes their catches and closes the room. Create and UpdateMembers start from the
 * caller's own live, while Describe and Catch go through AsMember, which finds the room and the
 * caller's seat. The state of a match is reached through the room's Use, and handlers do their
 * work inside it. A program can get a token before the match exists if its user owns the live;
 * guests need a seat first.
 */
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>Making, joining and ending matches. Only a live's owner hosts one, and only with the guests on its stage.</summary>
internal sealed class MatchRoutes(
    FishingCalls calls,
    FishingGameServer gameServer,
    MatchRooms rooms,
    StoredAnglers anglers,
    FishingTables tables,
    Lives lives
) : IFeature
{
    /// <summary>
    /// The id of a match is chosen by the program that creates it, so Create limits its length
    /// before a room is opened under it.
    /// </summary>
    private const int MaxIdLength = 200;

    public void Map(Routes routes)
    {
        var api = calls.On(routes);
        api.Post("dedicatedgameserver/allocate", _ => Allocate());
        api.Post<NewMatch>("match/create", Create);
        api.Post<NewMembers>("match/member/update", UpdateMembers);
        api.Post<MatchRequest>("user/token/create", (call, _) => Token(call));
        // This address, "match/get" and "match/update" give the same reply.
        api.Get("match/location/phase/list", call => Describe(call, call.Text("match_id")));
        api.Get("match/get", call => Describe(call, call.Text("match_id")));
        // The gauge alone decides the phase, so an update only returns the current state.
        api.Post<MatchRequest>("match/update", (call, request) => Describe(call, request.MatchId));
        api.Post<FishRequest>("match/fish", (call, fish) => AsMember(call, fish.MatchId, (_, match, seat) => Catch(match, seat, fish.FishShadowId)));
        api.Post<MatchRequest>("match/result", End);
        routes.Commands.Add("boss-gauge", (User host, int percent) => SetGauge(host, percent));
    }

    /// <summary>
    /// Passes on the address and port that the game server allocates. No match is needed for it,
    /// and none is created.
    /// </summary>
    private object Allocate()
    {
        var endpoint = gameServer.Allocate();
        return new { address = endpoint.Address.ToString(), port = endpoint.Port };
    }

    /// <summary>
    /// The spot must be open to the host; the guests' progress isn't checked. Both checks come
    /// before the room is opened, so a refused request leaves no room behind. Describe looks up the
    /// room and the caller's seat in it, so it has to come last.
    /// </summary>
    private object Create(FishingCall call, NewMatch request)
    {
        var live = lives.FindOwn(call.Live, call.User.Id);
        var spot = tables.Spots.Get(request.LocationId);
        if (request.MatchId.Length > MaxIdLength || !anglers.Read(call.User.Id).HasOpened(spot))
            throw new RefusedException(ErrorCode.NotUnderstood, "This spot is still locked, or the match's id is too long.");
        rooms.Open(request.MatchId, live, spot, rooms.MembersOnStage(call.Live, call.User.Id, request.MemberIdList));
        return Describe(call, request.MatchId);
    }

    /// <summary>
    /// Replies with the members that MembersOnStage returned, not with the ids requested, so the
    /// program learns who is really in the match. The same list goes into the match.
    /// </summary>
    private object UpdateMembers(FishingCall call, NewMembers request)
    {
        var room = rooms.Find(lives.FindOwn(call.Live, call.User.Id).Id, request.MatchId) ?? throw NoMatch();
        var members = rooms.MembersOnStage(call.Live, call.User.Id, request.MemberIdList);
        room.Use(match => match.SetMembers(members));
        return new { member_id_list = members.ConvertAll(member => member.Id) };
    }

    /// <summary>The owner gets a token even before there is a match, because matchmaking needs one.</summary>
    private object Token(FishingCall call)
    {
        // A token belongs to a live rather than to a match, so the live must exist even for its
        // owner.
        var live = lives.Find(call.Live) ?? throw NoMatch();
        var user = call.User.Id;
        // The result is null both when the owner hosts no match and when the user has no seat in
        // it, and both are refused alike.
        if (live.Owner != user && rooms.FindByHost(live.Owner)?.Use(match => match.SeatOf(user)) is null)
            throw NoMatch();
        return new { user_id = user, auth_token = rooms.TokenFor(live, call.User) };
    }

    /// <summary>Every program calls this when its game ends, even if no match was played.</summary>
    private string End(FishingCall call, MatchRequest request)
    {
        // Closes the room for its host alone. A guest's call, an unknown id or a second call after
        // the room has closed changes nothing and still gets "ok".
        if (rooms.Find(call.Live, request.MatchId) is { } room && room.Host == call.User.Id)
            rooms.Close(room);
        return "ok";
    }

    /// <summary>
    /// The boss boost is that of the calling member, so two members of one match can get different
    /// replies. ToList reads the shadows while Use is still running; a lazy query would read them
    /// when the reply is written, after Use has returned.
    /// </summary>
    private object Describe(FishingCall call, string matchId) =>
        AsMember(
            call,
            matchId,
            (_, match, seat) =>
                new
                {
                    location_id = match.Spot.Id,
                    current_location_phase_id = match.Spot.PhaseId(match.Phase),
                    current_location_phase_category = match.Phase.Category(),
                    location_phase_list = match.Spot.Phases(),
                    boss_gauge_info = match.Gauge,
                    boss_boost_info = new { boss_boost = anglers.Read(seat.Id).BoostAt(match.Spot), diff = 0 },
                    fish_shadow = match
                        .Shadows.Select(shadow => new
                        {
                            fish_shadow_id = shadow.Id,
                            shadow_size = shadow.Shape.Size,
                            shadow_color = shadow.Color.Id,
                            hit_duration = shadow.Rarity.HitDuration,
                            speed = shadow.Shape.Speed,
                        })
                        .ToList(),
                }
        );

    /// <summary>Ends the caller's fight as "fish_catch" on the game server does.</summary>
    private JsonObject Catch(FishingMatch match, Seat seat, int shadow)
    {
        // The catch must come before the reply is built, because the medals and the phase below
        // are read after it and so include what it changed. Without a fish, "caught" is false and
        // "fish_info" is null, but the medals and the phase are still sent.
        var fish = match.Catch(seat, shadow)?.FishInfo;
        return new JsonObject
        {
            ["caught"] = fish is not null,
            ["latest_medal_num"] = anglers.Read(seat.Id).Medals,
            ["location_id"] = match.Spot.Id,
            ["location_phase_id"] = match.Spot.PhaseId(match.Phase),
            ["resultId"] = $"{shadow}",
            ["fish_info"] = fish is null
                ? null
                : new JsonObject
                {
                    ["user_id"] = seat.Id,
                    ["fish_id"] = fish.FishId,
                    ["name_lang_key"] = fish.NameLangKey,
                    ["weight"] = fish.Weight,
                    ["size"] = fish.Size,
                    ["medal_num"] = fish.MedalNum,
                    ["weight_updated"] = fish.WeightUpdated,
                    ["size_updated"] = fish.SizeUpdated,
                    ["medal_num_updated"] = fish.MedalUpdated,
                },
        };
    }

    /// <summary>
    /// Works on the match that the user hosts, without needing a live or a match id. Hosting no
    /// match gives NotFound, while a value that the match doesn't take gives NotUnderstood.
    /// </summary>
    private void SetGauge(User host, int percent)
    {
        if (!(rooms.FindByHost(host.Id) ?? throw NoMatch()).Use(match => match.TrySetGauge(percent)))
            throw new RefusedException(ErrorCode.NotUnderstood, "The gauge takes 0 to 100, and only before the boss.");
    }

    /// <summary>
    /// Finds the seat within the same Use that runs the handler, so the handler gets a seat of the
    /// match as it is then. A missing room and a missing seat throw the same error, and the handler
    /// doesn't run in either case.
    /// </summary>
    private object AsMember(FishingCall call, string matchId, Func<MatchRoom, FishingMatch, Seat, object> handler)
    {
        var room = rooms.Find(call.Live, matchId) ?? throw NoMatch();
        return room.Use(match => handler(room, match, match.SeatOf(call.User.Id) ?? throw NoMatch()));
    }

    private static RefusedException NoMatch() => new(ErrorCode.NotFound, "You are in no such match.");

    private sealed record MatchRequest(string MatchId);

    /// <summary>
    /// The member list may be left out; it then reaches MembersOnStage as null.
    /// </summary>
    private sealed record NewMatch(string MatchId, int LocationId, List<string>? MemberIdList = null);

    private sealed record NewMembers(string MatchId, List<string>? MemberIdList = null);

    private sealed record FishRequest(string MatchId, int FishShadowId);
}
