/*
 * Holds plain data for replies about matching units and rooms, with no logic of its own. Nothing
 * here gives the properties a value, so what a reply leaves out stays null or 0, and a missing
 * port reads the same as port 0.
 */
namespace Tesmira.Fishing;

public sealed class MatchingUnitCreateResponse : IResponse
{
    public string? UnitId { get; set; }
    public int Tier { get; set; }
}

public sealed class MatchingRoomListResponse : IResponse
{
    public List<MatchingRoom>? RoomList { get; set; }
}

public sealed class MatchingRoom
{
    public string? RoomId { get; set; }
    public int Tier { get; set; }
}

public sealed class MatchingRoomCreateResponse : IResponse
{
    public string? RoomId { get; set; }
    public string? EnemyRoomId { get; set; }
    public string? DgsAddress { get; set; }
    public int DgsPort { get; set; }
}

public sealed class MatchingRoomFullInformationResponse : IResponse
{
    public RoomInfo? MyRoom { get; set; }
}

public sealed class RoomInfo
{
    public string? RoomId { get; set; }
    public int MemberNum { get; set; }
    public string? EnemyRoomId { get; set; }
    public string? DgsAddress { get; set; }
    public int DgsPort { get; set; }
}
