/*
 * Declares the calls that lead through a match, from choosing an area to reporting the result. Ids
 * link them: the unit call returns the UnitId that the room calls take, a room's details are read
 * by RoomId, and the match calls share a MatchId. Most API classes only pair a request with its
 * response through FishingApi; two implement IApi themselves because their replies aren't ordinary
 * response objects. Where the flow needs data in mock mode, GetMockResponse supplies a sample.
 */
using System.Text.Json.Nodes;

namespace Tesmira.Fishing;

/// <summary>
/// The language may be null here and in MatchFishRequest; neither record fills in a default.
/// </summary>
public sealed record AreaListRequest(string? Lang) : GetRequest("area/list");

public sealed class AreaListApi : FishingApi<AreaListRequest, AreaListResponse>
{
    public override AreaListResponse GetMockResponse() => Samples.Areas();
}

public sealed record AreaLocationListRequest(string HostUserId, int AreaId) : GetRequest("area/location/list");

public sealed class AreaLocationListApi : FishingApi<AreaLocationListRequest, AreaLocationListResponse>
{
    public override AreaLocationListResponse GetMockResponse() => Samples.Locations();
}

public sealed record LocationFishListRequest(int LocationId) : GetRequest("location/fish/list");

/// <summary>
/// Lists the fish of one location, as its request shows, not the locations; those come from
/// AreaLocationListApi.
/// </summary>
public sealed class LocationListApi : FishingApi<LocationFishListRequest, LocationFishListResponse>;

public sealed record DedicatedGameServerAllocateRequest() : PostRequest("dedicatedgameserver/allocate");

public sealed class DedicatedGameServerAllocateApi : FishingApi<DedicatedGameServerAllocateRequest, DedicatedGameServerAllocateResponse>
{
    /// <summary>
    /// Mock mode expects a game server on the same machine at this port.
    /// </summary>
    public override DedicatedGameServerAllocateResponse GetMockResponse() => new() { Address = "localhost", Port = 7049 };
}

public sealed record UserTokenCreateRequest(string MatchId) : PostRequest("user/token/create");

public sealed class UserTokenCreateApi : FishingApi<UserTokenCreateRequest, UserTokenCreateResponse>
{
    /// <summary>
    /// A fixed pair, the same for every match, so mock clients all appear as one user.
    /// </summary>
    public override UserTokenCreateResponse GetMockResponse() =>
        new() { UserId = "sampleuser0123456789abcdef", AuthToken = "SampleToken0123456789abcdef" };
}

/// <summary>
/// The member list may be null, here and in MatchMemberUpdateRequest, whereas
/// MatchingUnitCreateRequest requires one.
/// </summary>
public sealed record MatchCreateRequest(string MatchId, int LocationId, IReadOnlyList<string>? MemberIdList) : PostRequest("match/create");

public sealed class MatchCreateApi : FishingApi<MatchCreateRequest, MatchCreateResponse>
{
    public override MatchCreateResponse GetMockResponse() => Samples.MatchCreated();
}

public sealed record MatchMemberUpdateRequest(string MatchId, IReadOnlyList<string>? MemberIdList) : PostRequest("match/member/update");

/// <summary>
/// Its reply is raw JSON that may be null, so it implements IApi directly and declares Request
/// itself. Callers must accept null, which is what the mock returns.
/// </summary>
public sealed class MatchMemberUpdateApi : IApi<MatchMemberUpdateRequest, JsonObject?>
{
    public required MatchMemberUpdateRequest Request { get; init; }

    public JsonObject? GetMockResponse() => null;
}

public sealed record MatchLocationPhaseListRequest(string MatchId) : GetRequest("match/location/phase/list");

/// <summary>
/// Without a mock of its own it returns the base's empty success, so mock mode gets no phases from
/// here unless the response type fills them in itself.
/// </summary>
public sealed class MatchLocationPhaseListApi : FishingApi<MatchLocationPhaseListRequest, MatchLocationPhaseListResponse>;

public sealed record MatchGetRequest(string MatchId) : GetRequest("match/get");

public sealed class MatchGetApi : FishingApi<MatchGetRequest, MatchGetResponse>
{
    public override MatchGetResponse GetMockResponse() => Samples.Match();
}

public sealed record MatchUpdateRequest(string MatchId, int LocationId, int LocationPhaseId) : PostRequest("match/update");

public sealed class MatchUpdateApi : FishingApi<MatchUpdateRequest, MatchUpdateResponse>
{
    public override MatchUpdateResponse GetMockResponse() => Samples.MatchUpdated();
}

public sealed record MatchFishRequest(string MatchId, int FishShadowId, string? Lang, int FishId) : PostRequest("match/fish");

public sealed class MatchFishApi : FishingApi<MatchFishRequest, MatchFishResponse>
{
    public override MatchFishResponse GetMockResponse() => Samples.CatchOrMiss();
}

public sealed record MatchingUnitCreateRequest(string HostUserId, IReadOnlyList<string> MemberUserIdList) : PostRequest("matching/unit/create");

public sealed class MatchingUnitCreateApi : FishingApi<MatchingUnitCreateRequest, MatchingUnitCreateResponse>
{
    /// <summary>
    /// The id that mock mode then passes to the room calls.
    /// </summary>
    public override MatchingUnitCreateResponse GetMockResponse() => new() { UnitId = "sample_unit_id" };
}

public sealed record MatchingRoomListRequest(string UnitId) : GetRequest("matching/room/list");

public sealed class MatchingRoomListApi : FishingApi<MatchingRoomListRequest, MatchingRoomListResponse>;

public sealed record MatchingRoomCreateRequest(string UnitId, int TotalLevel) : PostRequest("matching/room/create");

public sealed class MatchingRoomCreateApi : FishingApi<MatchingRoomCreateRequest, MatchingRoomCreateResponse>;

public sealed record MatchingRoomFullInformationRequest(string RoomId) : GetRequest("matching/room/fullinformation");

public sealed class MatchingRoomFullInformationApi : FishingApi<MatchingRoomFullInformationRequest, MatchingRoomFullInformationResponse>;

public sealed record MatchResultRequest(string MatchId, int EndState) : PostRequest("match/result");

/// <summary>
/// The reply is plain text. A string has no parameterless constructor and so can't meet
/// FishingApi's new() constraint, which is why this class implements IApi directly.
/// </summary>
public sealed class MatchResultApi : IApi<MatchResultRequest, string>
{
    public required MatchResultRequest Request { get; init; }

    public string GetMockResponse() => "";
}
