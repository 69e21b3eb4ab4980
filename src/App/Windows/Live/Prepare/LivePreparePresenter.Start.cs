/*
 * Gathers the chosen settings into a post and hands it to the live controller. StartLiveAsync
 * saves the menus, builds the post with MakePost and then takes one of three ways: a notice if
 * collabs are unavailable to this user, the PC preparation, or a start at the chosen location.
 * None of them changes the window. It moves on only when the controller's OnAir turns true, which
 * OnStart listens for.
 */
namespace Tesmira.Features;

// Starts a live with the chosen settings.
public sealed partial class LivePreparePresenter
{
    private const string LiveFromLabel = "avatar_home";

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly PcLiveSetup _pcLiveSetup;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly EventLogger _eventLogger;

    private bool IsTestLive => _menus.Get<LiveSettingsMenuPcStreamingPresenter>().Model.IsTestLive;

    /// <summary>The window closes when the live is on air. Until then it stays unchanged, so that a failed start can be repeated.</summary>
    private async Task StartLiveAsync(CancellationToken cancellationToken)
    {
        _menus.SaveSettings();
        var post = MakePost();
        var autoTweet = _menus.IsCategoryVisibleAndEnabled(LiveSettingsCategory.Tweet);
        // Checked before the live service is touched, so the user can switch the collab off and
        // tap start again.
        if (post.IsCollab && _profileService.IsUnavailableCollab)
        {
            _dialogFactory.MakeNoticeDialog().ShowDialog(Localizer.GetString(Label.LivePrepareCollabDisallow));
            return;
        }

        // Set on each start that gets this far: an ordinary live writes null and so clears the
        // type that an earlier PC attempt has left.
        _liveService.StreamingType = post.IsCustomRtmp ? post.StreamingType : null;
        if (post.IsCustomRtmp)
        {
            await _livePlayController.PreparePCLiveAsync(post, autoTweet, cancellationToken);
            return;
        }

        // PC streaming has returned above, so the location here equals Place.
        var locationSettings = _menus.Get<LiveSettingsStreamingLocationPresenter>().Model;
        var location = locationSettings.GetCorrectLocation();
        LogStreamingLocation(location);
        // Only the world lobby passes a game. The room gives enableRoom true and a null game, the
        // booth false and null.
        var game = location == LiveSettingsStreamingLocationKind.WorldLobby ? locationSettings.WorldLobbyLiveGame : null;
        await _livePlayController.StartLiveAsync(
            post,
            autoTweet,
            LiveFromLabel,
            enableRoom: location != LiveSettingsStreamingLocationKind.Booth,
            game,
            cancellationToken
        );
    }

    /// <summary>
    /// PC streaming and the age restriction count only if their category is visible, while collab
    /// and topic come straight from their models. A password is sent only with a collab, and a
    /// missing one becomes empty.
    /// </summary>
    private MediaCreatePost MakePost()
    {
        var collab = _menus.Get<LiveSettingsMenuCollabPresenter>().Model;
        var isCustomRtmp = _menus.IsCategoryVisibleAndEnabled(LiveSettingsCategory.PcStreaming);
        var title = _view.LiveTitleField.Text;
        return new MediaCreatePost(string.IsNullOrWhiteSpace(title) ? GetDefaultLiveTitle() : title)
        {
            StreamingType = IsTestLive ? StreamingType.Debug : StreamingType.Public,
            IsCollab = collab.IsEnabled,
            Password = collab.IsEnabled ? collab.CollabPassword ?? "" : "",
            GuestsLimit = collab.GuestsLimit,
            IsCustomRtmp = isCustomRtmp,
            BroadcastingMethod = isCustomRtmp ? Media.BroadcastingMethodRtmp : Media.BroadcastingMethodCr,
            CollabAcceptanceType = collab.AcceptanceType,
            IsAgeRestricted = _menus.IsCategoryVisibleAndEnabled(LiveSettingsCategory.PublicScope),
            LiveTopicId = _menus.Get<LiveSettingsMenuLiveTopicPresenter>().Model.SelectedLiveTopicId,
        };
    }

    private string GetDefaultLiveTitle() =>
        GetBeginnerLiveTitle() + Localizer.GetFormattedString(Label.LivePrepareTitleDefault, _profileService.StreamerUser?.Nickname ?? "");

    /// <summary>
    /// Day 1 has a text of its own and days 2 to 7 name the day. For 0, or from 8 on, the prefix is
    /// empty and the default title stands alone.
    /// </summary>
    private string GetBeginnerLiveTitle() =>
        _profileService.TotalBroadcastStatus.Today switch
        {
            1 => Localizer.GetString(Label.LivePrepareTitleBeginnerFirstDay),
            >= 2 and <= 7 and var day => Localizer.GetFormattedString(Label.LivePrepareTitleBeginnerDays, day),
            _ => "",
        };

    /// <summary>
    /// Log takes only the event, so the location has to be in the environment first. The booth is
    /// logged as "standard".
    /// </summary>
    private void LogStreamingLocation(LiveSettingsStreamingLocationKind location)
    {
        var name = location switch
        {
            LiveSettingsStreamingLocationKind.WorldLobby => "worldlobby",
            LiveSettingsStreamingLocationKind.Room => "room",
            _ => "standard",
        };
        _eventLogger.Environment.SetValue(EventEnvironmentValues.StreamingLocation, name);
        _eventLogger.Log(EventLogs.StreamingLocation);
    }
}
