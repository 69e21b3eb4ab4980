namespace Tesmira.Fishing;

/// <summary>What a fight brings beside medals: experience and levels, and with them rewards.</summary>
public sealed class AnglerProgress(
    FishingTrip trip,
    PlayerManager playerManager,
    SeasonPassManager seasonPassManager,
    InvitationManager invitationManager,
    Preference preference,
    VodoFooter footer
)
{
    public void Apply(FishCatch result)
    {
        if (result.LevelInfo is not { } level)
            return;
        var isOwn = playerManager.IsOwnSelfVodoPlayerPumloId(result.UserId);
        if (isOwn && level.BeforeLevel != level.Level)
            seasonPassManager.UpdateRewardListAsync(trip.Game).Forget();
        if (isOwn && level.SendInviteRewardMedal >= 1)
        {
            invitationManager.SetMedalRewardMedalWhenInvite(level.SendInviteRewardMedal);
            preference.SetInt(Defines.VodoShowInviteRewardUp, 1);
            preference.SyncSave();
        }
        if (playerManager.IsMonitorPlayerInCampaign)
            playerManager.SetProgress(result.UserId ?? "", level.Level, level.Exp, level.NeedExp, level.NextLevelRewardMedal);
        // The watched player's own level is shown at the end of their result.
        if (playerManager.IsAudience && result.UserId != playerManager.GetMonitorPlayerPumloId())
            footer.UpdateLevelView();
    }
}
