/*
 * Starts the media a world's configuration asks for and reports their use to the host.
 * Installation registers the managers, the media class and the log with the container; a later
 * setup call hands the managers the game's service name and the scene. The log shares no state
 * with that setup: it reads the game and the live broadcast anew for each event.
 */
namespace Tesmira.Worlds;

/// <summary>The screens, images and web pages of a world, as far as its configuration enables them.</summary>
public sealed class WorldMedia(
    WorldScreenManager screens,
    WorldLiteVideoManager watchParty,
    WorldUrlTextureManager textures,
    WorldWebViewManager webViews,
    WorldPathUtil pathUtil,
    WorldSettings settings
)
{
    public static void Install(Container container)
    {
        container.BindService<WorldScreenManager>();
        container.BindService<WorldLiteVideoManager>();
        container.BindService<WorldUrlTextureManager>();
        container.BindService<WorldWebViewManager>();
        container.Bind<WorldMediaLog>().Single();
        container.Bind<WorldMedia>().Single();
    }

    /// <summary>
    /// Returns before the screens are ready, because their setup runs on unawaited. Cancelling the
    /// token ends the volume subscription and is also passed to that setup.
    /// </summary>
    public void Setup(LiveGame game, WorldConfig config, SceneObject stage, CancellationToken cancel)
    {
        var isWatchParty = config.WorldScreenImplementType == WorldScreenImplementType.WorldLiteScreen;
        // The volume goes to just one of the two managers, chosen by the same flag as the setup
        // below, so both choices must stay in step.
        settings.MediaVolume.Subscribe(isWatchParty ? watchParty.SetAudioVolume : screens.SetAudioVolume).RegisterTo(cancel);
        // For a watch party the file name serves only as a switch: if it isn't empty, the stage is
        // set up, but the name itself isn't passed on. An empty name sets up neither kind of
        // screen.
        if (config.ScreenSettingJsonFileName != "" && isWatchParty)
            watchParty.Setup(game.ServiceName, stage);
        else if (config.ScreenSettingJsonFileName != "")
            screens.SetupAsync(pathUtil.GetSettingsPath(game.ServiceName, config.ScreenSettingJsonFileName), game.ServiceName, cancel).Forget();
        textures.Setup(game.ServiceName, game.GameId, stage, config.UseUrlTextureApiSever);
        if (config.EnabledWebView)
            webViews.Setup(game.ServiceName);
    }
}

/// <summary>Reports videos and web pages to the host's analytics.</summary>
public sealed class WorldMediaLog(INativeInterfaceOutput host, WorldGameContextHolder contextHolder, IWorldLiveService live)
{
    /// <summary>
    /// Looked up on each use, so the log can be constructed before a game is known, but an event
    /// can be reported only once the context holds one.
    /// </summary>
    private int GameId => contextHolder.GameContext.LiveGame.GameId;

    public void Video(int videoMediaId, WorldMatchMemberRole? role, bool isPlay) =>
        host.SendEvent(
            isPlay
                ? NativeEventWorldEventLog.MakeWorldVideoEventPlay(GameId, live.MediaId, live.ViewCount.CurrentValue, videoMediaId, role)
                : NativeEventWorldEventLog.MakeWorldVideoEventStop(GameId, live.MediaId, live.ViewCount.CurrentValue, videoMediaId, role)
        );

    public void Page(string gimmickId, WorldMatchMemberRole? role, bool isInWorld, string url, bool isOn) =>
        host.SendEvent(
            isOn
                ? NativeEventWorldEventLog.MakeWorldWebViewEventEnter(
                    GameId,
                    live.MediaId,
                    gimmickId,
                    live.ViewCount.CurrentValue,
                    role,
                    isInWorld,
                    url
                )
                : NativeEventWorldEventLog.MakeWorldWebViewEventExit(
                    GameId,
                    live.MediaId,
                    gimmickId,
                    live.ViewCount.CurrentValue,
                    role,
                    isInWorld,
                    url
                )
        );
}
