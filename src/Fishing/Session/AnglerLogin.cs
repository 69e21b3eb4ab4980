namespace Tesmira.Fishing;

/// <summary>Logs a player in to the game's servers, and hands the response to the menus.</summary>
public sealed class AnglerLogin(
    VodoAPIAdapter apiAdapter,
    PlayerManager playerManager,
    PlayerStatusManager playerStatusManager,
    LiveGameInviteCodeService inviteCodeService,
    LoginBonusManager loginBonusManager,
    InvitationManager invitationManager,
    InvitationRewardManager invitationRewardManager,
    VodoTesmiraCoinManager coinManager,
    VodoItemManager itemManager,
    SeasonPassManager seasonPassManager,
    Preference preference
)
{
    /// <summary>Null for a viewer.</summary>
    public async Task<UserLoginResponse?> LogIn(CancellationToken game)
    {
        var login = playerManager.IsPlayer ? await apiAdapter.PostUserLogin(inviteCodeService.GetInviteCode(), game) : null;
        // Viewers don't log in, so the season that is stored for their own games stays as it is.
        if (login is not null)
            StoreSeason(login.SeasonInfo?.SeasonId ?? 0);
        inviteCodeService.ClearInviteCode();
        return login;
    }

    /// <summary>What the harbour and the menus need before they first open.</summary>
    public IEnumerable<Task> SetUpMenus(UserLoginResponse? login, CancellationToken game)
    {
        loginBonusManager.LoginBonusRewards = login?.LoginBonusReward;
        invitationRewardManager.InvitationRewardInfo = login?.InvitationRewardInfo;
        coinManager.Initialize(game);
        itemManager.Initialize(game);
        invitationManager.SetMedalRewardProvidedByInvited(login?.ReceivedMedalNum ?? 0);
        invitationManager.SetMedalRewardMedalWhenInvite(login?.MedalRewardWhenInvite ?? 0);
        return [invitationManager.Initialize(game), seasonPassManager.InitializeAsync(game), playerStatusManager.InitializeAsync()];
    }

    private void StoreSeason(int seasonId)
    {
        var storedSeasonId = preference.GetInt(Defines.VodoCurrentSeasonId);
        if (storedSeasonId != 0 && storedSeasonId == seasonId)
            return;
        preference.SetInt(Defines.VodoCurrentSeasonId, seasonId);
        preference.SetInt(Defines.VodoShowInviteRewardUp, 0);
        preference.SyncSave();
    }
}
