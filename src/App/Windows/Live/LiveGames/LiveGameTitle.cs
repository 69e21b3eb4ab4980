namespace Tesmira.Features;

/// <summary>A live that was started with a game is named after it. When the owner leaves that game, the live gets the usual title.</summary>
public sealed class LiveGameTitle(LiveService liveService, LiveEdits liveEdits, SarnetMotionSyncService stream, IConfiguration configuration)
{
    public void Initialize(CancellationToken cancellationToken) =>
        liveService
            .PlayingLiveGame.Pairwise()
            .Where(games => games.Previous is { } left && left.GameId != liveService.PlayingLiveGameId && IsNamedAfter(left))
            .Subscribe(_ => Rename())
            .RegisterTo(cancellationToken);

    /// <summary>French has a no-break space before "!", which the servers replace with a plain one.</summary>
    private bool IsNamedAfter(LiveGame game) =>
        !stream.IsViewer && liveService.Title.Value == Localizer.GetFormattedString(Label.AvatarHomeLiveGameTitle, game.Name).Replace('\u00A0', ' ');

    private void Rename()
    {
        if (liveService.OnAirMedia is not { } media)
            return;
        var title = Localizer.GetFormattedString(Label.LivePrepareTitleDefault, media.OwnerStreamer.Nickname);
        var edit = new MediaEditPost(media.MediaId, title)
        {
            Thumbnail = media.Thumbnail,
            StreamingType = liveService.StreamingType ?? configuration.StreamingType,
            IsCollab = liveService.CollabAvailable.Value,
            GuestsLimit = liveService.CollabSettingNum.Value,
            CollabAcceptanceType = liveService.CollabAcceptanceType.Value,
            IsCustomRtmp = liveService.CustomRtmp.Value,
            BroadcastingMethod = liveService.IsClientRendering.Value ? Media.BroadcastingMethodCr : Media.BroadcastingMethodRtmp,
            LiveTopicId = liveService.LiveTopicId.Value,
        };
        liveEdits.SaveAsync(edit).Forget();
    }
}
