/*
 * Turns calls about areas, matches and matching rooms into api objects and sends them along one of
 * two paths. Most go through RequestWithErrorHandle, which may ask the user to try again.
 * GetLocationFishList and SendMatchResult call the ApiManager directly, so a failure there reaches
 * neither the user nor the maintenance model. GetAreaLocationList also holds a lock during its
 * request.
 */
using System.Text.Json.Nodes;

namespace Tesmira.Fishing;

// Areas, spots, matches and the matching of team battles.
public sealed partial class VodoAPIAdapter
{
    public Task<AreaListResponse> GetAreaList(CancellationToken token) =>
        RequestWithErrorHandle(new AreaListApi { Request = new(Lang: null) }, token);

    /// <summary>
    /// Takes no token, so the caller cannot cancel it, not even while the user is being asked about
    /// a retry.
    /// </summary>
    public Task<DedicatedGameServerAllocateResponse> PostDedicatedGameServerAllocate() =>
        RequestWithErrorHandle(new DedicatedGameServerAllocateApi { Request = new() });

    public Task<UserTokenCreateResponse> PostUserTokenCreate(string matchId, CancellationToken token = default) =>
        RequestWithErrorHandle(new UserTokenCreateApi { Request = new(matchId) }, token);

    public Task<MatchCreateResponse> PostMatchCreate(string matchId, int locationId, IReadOnlyList<string>? memberIdList, CancellationToken token) =>
        RequestWithErrorHandle(new MatchCreateApi { Request = new(matchId, locationId, memberIdList) }, token);

    public Task<JsonObject?> PostMatchMemberUpdate(string matchId, IReadOnlyList<string>? memberIdList, CancellationToken token) =>
        RequestWithErrorHandle(new MatchMemberUpdateApi { Request = new(matchId, memberIdList) }, token);

    public Task<MatchLocationPhaseListResponse> GetMatchLocationPhaseList(string matchId, CancellationToken token) =>
        RequestWithErrorHandle(new MatchLocationPhaseListApi { Request = new(matchId) }, token);

    public Task<MatchingUnitCreateResponse> CreateMatchingUnit(string hostUserId, IReadOnlyList<string> memberUserIdList, CancellationToken token) =>
        RequestWithErrorHandle(new MatchingUnitCreateApi { Request = new(hostUserId, memberUserIdList) }, token);

    public Task<MatchingRoomListResponse> GetMatchingRoomList(string unitId, CancellationToken token) =>
        RequestWithErrorHandle(new MatchingRoomListApi { Request = new(unitId) }, token);

    public Task<MatchingRoomCreateResponse> CreateMatchingRoom(string unitId, int totalLevel, CancellationToken token) =>
        RequestWithErrorHandle(new MatchingRoomCreateApi { Request = new(unitId, totalLevel) }, token);

    public Task<MatchingRoomFullInformationResponse> GetRoomInformation(string roomId, CancellationToken token) =>
        RequestWithErrorHandle(new MatchingRoomFullInformationApi { Request = new(roomId) }, token);

    public async Task<List<LocationEntity>> GetAreaLocationList(int areaId, string hostUserId, CancellationToken token)
    {
        // The wait stands before the try because a cancelled wait has not taken the lock, and
        // releasing it then would let two requests in at once. The lock belongs to this adapter;
        // the one behind Quietly has its own.
        await _locationListLock.WaitAsync(token);
        try
        {
            var reply = await RequestWithErrorHandle(new AreaLocationListApi { Request = new(hostUserId, areaId) }, token);
            // A reply without a list fails here, after RequestWithErrorHandle has returned, so it
            // is neither retried nor put to the user. An empty list is valid and gives an empty
            // result.
            var locations = reply.Location ?? throw new InvalidDataException($"The reply for area {areaId} lists no spots.");
            // The index is the spot's place in the reply, counted from 0, so sorting or filtering
            // before this step would change the entities.
            return [.. locations.Select((location, index) => LocationEntity.FromListed(location, areaId, index))];
        }
        finally
        {
            _locationListLock.Release();
        }
    }

    /// <summary>Fails at once, without asking the user to retry.</summary>
    public Task<LocationFishListResponse> GetLocationFishList(int locationId) =>
        apiManager.Request(new LocationListApi { Request = new(locationId) });

    /// <summary>Null when it failed: the game is ending anyway.</summary>
    public async Task<string?> SendMatchResult(string matchId, int endState)
    {
        // The await has to stay inside the try: returning the task itself would let a later
        // failure escape to the caller.
        try
        {
            return await apiManager.Request(new MatchResultApi { Request = new(matchId, endState) });
        }
        catch (Exception)
        {
            return null;
        }
    }
}
