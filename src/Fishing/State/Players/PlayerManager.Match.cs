namespace Tesmira.Fishing;

// Moves the players between the harbour and a match.
public sealed partial class PlayerManager
{
    private List<string> _fishingPlayersRecognizedByServer = [];
    private int _teamBattleAreaId;
    private CancellationTokenSource? _memberUpdate;

    /// <summary>The id by which the fishing server knows the match.</summary>
    public string GetGameIdentifier() => GameIdentifier(_player?.DGSPort ?? 0);

    /// <summary>Sends everybody in the harbour out to fish. Nobody leaves unless the server has made the match.</summary>
    public async Task<MatchCreateResponse> StartFishing(string hostname, int port, LocationEntity location)
    {
        var members = IdsOf(_players.FindAll(player => player.MatchStatus is MatchStatus.None or MatchStatus.Exist));
        var match = await apiAdapter.PostMatchCreate(GameIdentifier(port), location.LocationId, members, _lifetime.Token);
        foreach (var player in _players)
        {
            player.PhaseCategory = match.CurrentLocationPhase.GetPhaseCategory();
            if (player.MatchStatus != MatchStatus.None || !members.Contains(player.PumloId))
                continue;
            player.MatchStatus = MatchStatus.Exist;
            player.DGSHostname = hostname;
            player.DGSPort = port;
            player.AreaId = location.AreaId;
            player.LocationId = location.LocationId;
            player.LocationIndex = location.AreaLocationIndex;
        }
        PublishPlayers();
        _fishingPlayersRecognizedByServer = members;
        return match;
    }

    public void StartTeamBattle(RoomInfo roomInfo, IReadOnlyList<string> approvedPlayers)
    {
        // A guest may have left during the battle's count-down.
        foreach (var player in GetExistingPlayers().Where(player => approvedPlayers.Contains(player.PumloId)))
        {
            player.MatchStatus = MatchStatus.TeamBattleExist;
            player.DGSHostname = roomInfo.DgsAddress;
            player.DGSPort = roomInfo.DgsPort;
            player.PhaseCategory = PhaseCategory.FirstHalf;
            player.AreaId = _teamBattleAreaId;
        }
        PublishPlayers();
    }

    public void EndFishing()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _memberUpdate);
        foreach (var player in GetExistingPlayers())
        {
            player.MatchStatus = MatchStatus.None;
            player.DGSHostname = "";
            player.DGSPort = 0;
        }
        PublishPlayers();
    }

    /// <summary>The owner's device also shares it with the others, so that whoever joins late enters the right phase.</summary>
    public void SetMonitorPhase(PhaseCategory phase)
    {
        GetMonitorPlayer()?.PhaseCategory = phase;
        if (!IsOwner)
            return;
        foreach (var player in GetFishingPlayers())
            player.PhaseCategory = phase;
        PublishPlayers();
    }

    /// <summary>Tells the server when a player has left a running match. A newer list of members replaces one that is still being sent.</summary>
    public async Task UpdateFishingMemberForServer()
    {
        var cancel = CancellationTokenSourceHelper.Recreate(ref _memberUpdate);
        var members = IdsOf(GetCampaignPlayers());
        if (_player?.MatchStatus != MatchStatus.Exist || _fishingPlayersRecognizedByServer.TrueForAll(members.Contains))
            return;
        await apiAdapter.Quietly.PostMatchMemberUpdate(GetGameIdentifier(), members, cancel);
        _fishingPlayersRecognizedByServer = members;
    }

    /// <summary>Requests a new token each time, because restarted servers don't know the old one.</summary>
    public Task<UserTokenCreateResponse> GetUserTokenAsync(CancellationToken cancel) => apiAdapter.PostUserTokenCreate(GetGameIdentifier(), cancel);

    private string GameIdentifier(int port) => $"{communicator.GetMatchId()}{port}";
}
