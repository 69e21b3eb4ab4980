namespace Tesmira.LocalServers;

/// <summary>The calls that lead a unit to a room. Only a live's owner can create a unit, and only with the guests on its stage.</summary>
internal sealed class MatchingRoutes(FishingCalls calls, FishingGameServer gameServer, Matchmaker matchmaker, MatchRooms rooms, Lives lives)
    : IFeature
{
    public void Map(Routes routes)
    {
        var api = calls.On(routes);
        api.Post<NewUnit>("matching/unit/create", Register);
        api.Get(
            "matching/room/list",
            call => new { room_list = matchmaker.RoomsFor(call.User.Id).ConvertAll(room => new { room_id = room.Id, tier = room.Tier }) }
        );
        api.Post<NewRoom>(
            "matching/room/create",
            (call, request) => Describe(matchmaker.MakeRoom(call.User.Id, request.UnitId, isForAnybody: request.TotalLevel == 0))
        );
        // Whether the room is still there is for the game server to say: a refusal here would end the caller's game.
        api.Get("matching/room/fullinformation", call => new { my_room = Describe(call.Text("room_id")) });
        routes.Commands.Add("battle-time", (User host, int seconds) => matchmaker.SetPlayTime(host.Id, seconds));
        routes.Commands.Add("battle-left", (User host, int seconds) => Skip(host, seconds));
    }

    private object Register(FishingCall call, NewUnit request)
    {
        var live = lives.FindOwn(call.Live, call.User.Id);
        var unit = matchmaker.Register(live, rooms.MembersOnStage(live.Id, live.Owner, request.MemberUserIdList));
        return new { unit_id = unit.Id, tier = unit.Tier };
    }

    private object Describe(string room)
    {
        var endpoint = gameServer.Allocate();
        return new
        {
            room_id = room,
            enemy_room_id = "",
            dgs_address = endpoint.Address.ToString(),
            dgs_port = endpoint.Port,
        };
    }

    private void Skip(User host, int left)
    {
        if (rooms.FindByHost(host.Id)?.Use(match => match.Team?.Battle.TrySkip(left)) != true)
            throw new RefusedException(ErrorCode.NotUnderstood, "No battle runs with that much time left.");
    }

    private sealed record NewUnit(List<string>? MemberUserIdList = null);

    private sealed record NewRoom(string UnitId, int TotalLevel);
}
