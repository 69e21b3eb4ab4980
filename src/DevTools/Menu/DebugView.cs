/*
 * Builds the debug menu and switches between its main page, its second page and the tool panels.
 * SetupUI has to run first: it sets the language, fills the main list and restores the overlays
 * from preferences. After that ToggleDebugLayer opens and closes the menu, and each entry made in
 * MainEntries shows a panel, refills the second list or runs an action directly. Messages from the
 * actions go to whichever button list is active at that moment.
 */
using Tesmira.MiniGames.ZireZarudi;
using Tesmira.MiniGames.ZoreDuzavuzade;
using static Tesmira.Core.DebugButtonListView;

namespace Tesmira.DevTools;

/// <summary>The debug menu: a main page, a second page, and the panels of the tools. What the entries do is in a partial file for each area.</summary>
public sealed partial class DebugView : Component
{
    [Authored]
    private readonly SceneObject _debugNotice;

    [Authored]
    private readonly TextGraphic _versionText;

    /// <summary>
    /// Whether this list's owner is active is the menu's open state, which ToggleDebugLayer reads;
    /// no separate flag is kept.
    /// </summary>
    [Authored]
    private readonly DebugButtonListView _firstMenuList;

    /// <summary>
    /// One list serves all second-level windows, so its title and buttons are replaced at each
    /// opening.
    /// </summary>
    [Authored]
    private readonly DebugButtonListView _secondButtonListView;

    /// <summary>Holds the second page and the panels, one of which shows at a time.</summary>
    [Authored]
    private readonly SceneObject _secondMenuList;

    [Inject]
    private readonly Container _container;

    [Inject]
    private readonly IConfiguration _config;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly Preference _preference;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    public bool IsConnectingServer { get; set; }
    public CancellationToken TokenOnDestroy => Lifetime;

    /// <summary>Lets only one tool at a time talk to a server.</summary>
    public ConnectionAutoScope ConnectScope(int delayMs = ConnectionAutoScope.DefaultDelayMs) => new(this, delayMs);

    /// <summary>
    /// Evaluated at each message, so an action that finishes after the user has changed pages
    /// reports on the page active by then.
    /// </summary>
    private DebugButtonListView ActiveButtonListView => _secondButtonListView.Owner.Active ? _secondButtonListView : _firstMenuList;

    public void SetupUI()
    {
        Panel<LookDebugUI>().DebugView = this;
        // Must come before the first call of Text, because entries get their text when they are
        // made and not when they are drawn. The version string needs no localizer, but the main
        // list below does.
        DebugViewLocalizer.Setup(_appDataHolder.State.Language);
        _versionText.Text = GetVersionString();
        _firstMenuList.SetupUI(Text("debug_menu"), MainEntries(), ToggleDebugLayer, _nativeInterfaceOutput);
        // The overlays keep their open state between sessions, so they are restored here from the
        // same preference keys that their menu entries pass on.
        Panel<DiagnosticsUI>().Owner.Active = _preference.GetBool(PreferenceKey.DebugDiagnosticsFirstOpen);
        Panel<DebugLogUI>().Owner.Active = _preference.GetBool(PreferenceKey.DebugLogFirstOpen);
        // The view state is stored as an integer and cast back without a range check, so
        // renumbering the enum changes what stored values mean.
        Panel<PerformanceCheckUI>().ChangeViewState((PerformanceCheckUI.ViewState)_preference.GetInt(PreferenceKey.DebugPerformanceCheckUIViewState));
    }

    /// <summary>
    /// Also the handler given to both button lists. With the main page showing, it closes
    /// everything; with the second page or a panel showing, the main list is inactive, so the same
    /// call goes back to the main page.
    /// </summary>
    public void ToggleDebugLayer()
    {
        // Read before HideDebugLayer, which deactivates the list; read afterwards it would be true
        // on every call and the menu could not be closed.
        var opens = !_firstMenuList.Owner.Active;
        HideDebugLayer();
        // Only opening is logged, not closing.
        if (opens)
            _nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeSelectContentDebugMenuSelect("debug_menu"));
        _firstMenuList.Owner.Active = opens;
    }

    /// <summary>
    /// Leaves nothing of the menu showing, which is also the starting point from which
    /// ToggleDebugLayer opens the main page.
    /// </summary>
    public void HideDebugLayer()
    {
        _firstMenuList.Owner.Active = false;
        _debugNotice.Active = false;
        foreach (var panel in _secondMenuList.Children)
            panel.Active = false;
    }

    private static string Text(string key, params object?[] values) => DebugViewLocalizer.GetString(key, values);

    /// <summary>
    /// The text is fixed at this moment in the current language, while the action runs at each
    /// press. The key stays with the button as its identifier, apart from the text.
    /// </summary>
    private static ButtonInfo Entry(string key, Action action, int column = 0) => new(key, Text(key), action, column);

    /// <summary>
    /// Methods that return a Task bind to this overload. The task is started and not awaited, so
    /// the press returns at once and the action has to report its own outcome.
    /// </summary>
    private static ButtonInfo Entry(string key, Func<Task> action, int column = 0) => Entry(key, () => action().Forget(), column);

    /// <summary>One of several entries that share a text with a placeholder.</summary>
    private static ButtonInfo EntryFor(string key, object value, Action action) =>
        new(FormattableString.Invariant($"{key}:{value}"), Text(key, value), action);

    /// <summary>
    /// The last argument of an entry is its column, 0 when left out. Only the first two entries of
    /// the common list use column 0, so they stay apart from the tools.
    /// </summary>
    private List<ButtonInfo> MainEntries()
    {
        // The array is built in every environment, but its entries are spliced into the menu only
        // in development. An entry that must not be offered elsewhere belongs here and not in the
        // list below.
        ButtonInfo[] development =
        [
            Entry("add_published_all_avatar", () => AcquireAllItemsAsync(isAll: false), 1),
            Entry("add_all_avatar", () => AcquireAllItemsAsync(isAll: true), 1),
            Entry("spawn_all_gift", SpawnAllGift, 1),
            Entry("show_gift_Debug_window", ShowGiftDebugWindow, 1),
            Entry("show_creator_debug_window", ShowPanel<CreatorUI>, 1),
            Entry("media_pipe_debug_view_toggle", MediaPipeDebugViewToggle, 1),
            Entry("toggle_hand_tracking", ToggleHandTracking, 1),
            Entry("show_debug_avatar_list_ui", ShowDebugAvatarListUI, 1),
            Entry("show_room_window", ShowRoomWindow, 1),
            Entry("avatar_print_export", ShowPanel<AvatarPrintTextureDebugView>, 1),
            Entry("add_collab_guest", ShowPanel<AddCollabGuestDebugUI>, 2),
        ];
        return
        [
            Entry("show_version", () => ShowInfoMessage(GetVersionString())),
            Entry("close_vantor", CloseVantor),
            .. _config.Env == DeploymentTarget.Development ? development : [],
            Entry("toggle_auto_motion", ToggleAutoMotion, 2),
            Entry("collab_apply", CollabApply, 2),
            Entry("collab_leave", CollabLeave, 2),
            Entry("show_web_socket_debug_window", ShowPanel<WebSocketDebugUI>, 2),
            Entry("show_debug_log_window", () => ToggleOverlay<DebugLogUI>(PreferenceKey.DebugLogFirstOpen), 2),
            Entry("show_screen_shot_debug_window", ShowPanel<ScreenshotDebugUI>, 2),
            Entry("show_pose_list_debug_window", ShowPanel<PoserDebugUI>, 2),
            Entry("show_avatar_look_window", ShowPanel<LookDebugUI>, 2),
            Entry("toggle_market_ui_mode", () => ToggleStored(PreferenceKey.DebugMarketUiMode, "set_market_ui_mode"), 2),
            Entry("log_asset_bundle_stats", UnifiedAssetBundleMemoryUnLoader.Shared.UnloadUnusedAssetsImmediate, 2),
            Entry("show_world_debug_window", ShowPanel<WorldDebugUI>, 2),
            Entry("show_diagnostics_window", () => ToggleOverlay<DiagnosticsUI>(PreferenceKey.DebugDiagnosticsFirstOpen), 2),
            Entry("show_performance_check_ui_light_window", () => TogglePerformanceCheckUIWindow(PerformanceCheckUI.ViewState.Light), 2),
            Entry("show_performance_check_ui_window", () => TogglePerformanceCheckUIWindow(PerformanceCheckUI.ViewState.Full), 2),
            Entry("show_live_result_pose_window", ShowLiveResultsPoseWindow, 2),
            Entry("show_block_window", ShowBlockWindow, 2),
            Entry("show_performance_window", ShowPanel<PerformanceTestUI>, 2),
            Entry("show_vossel_window", ShowVosselWindow, 2),
            Entry("show_vrm_window", ShowVrmWindow, 2),
            Entry("show_tolvane_window", ShowTolvaneWindow, 2),
            Entry("force_gc", ForceGC, 2),
            Entry("vibration_window", VibrationWindow, 2),
            Entry("app_data_show", AppDataShow, 2),
            Entry("clear_cache", ClearCache, 2),
            Entry("show_preference_window", ShowPreferenceWindow, 2),
            Entry("show_avatar_load_config_window", ShowAvatarLoadConfigWindow, 2),
            Entry("show_tracking_method", ShowTrackingMethod, 2),
            Entry("show_avatar_emote_window", ShowAvatarEmoteWindow, 2),
            Entry("show_comment_manage_window", ShowCommentManageWindow, 2),
            Entry("show_high_definition_screen_shot_debug_ui", ShowPanel<HighDefinitionScreenShotDebugUI>, 2),
            Entry("show_movie_capture_window", ShowMovieCaptureWindow, 2),
            Entry("show_light_color_window", ShowLightColorWindow, 2),
            Entry("rank_score", ShowRankScoreUiDebug, 2),
            Entry("copy_session_token", CopySessionToken, 2),
            Entry("show_world_and_room_window", ShowWorldAndRoomDebugWindow, 2),
            Entry("toggle_force_tower_max_fifty", () => ToggleStored(PreferenceKey.DebugForceTowerMaxFifty, "set_force_tower_max_fifty"), 2),
            Entry("show_quiz_forest_debug_window", ShowPanel<ZireZarudiDebugUI>, 3),
            Entry("show_story_party_debug_window", ShowPanel<ZoreDuzavuzadeDebugUI>, 3),
        ];
    }

    /// <summary>The menu reaches into every feature, so it asks for a service only when an entry needs it.</summary>
    private T Service<T>()
        where T : class => _container.Resolve<T>();

    /// <summary>
    /// Panels are usually inactive, so the search has to include inactive objects. The panel must
    /// exist below this owner: the null-forgiving mark only silences the compiler, and a missing
    /// one fails at the caller's first use.
    /// </summary>
    private T Panel<T>()
        where T : Component => Owner.GetBelow<T>(inactiveToo: true)!;

    /// <summary>
    /// The main list is hidden first, so the panel takes its place; ToggleDebugLayer then sees an
    /// inactive main list and leads back to it.
    /// </summary>
    private void ShowPanel<T>()
        where T : DebugPanel
    {
        _firstMenuList.Owner.Active = false;
        Panel<T>().Show();
    }

    /// <summary>
    /// The same steps as for a panel, except that the shared list also gets a new title, new
    /// buttons and ToggleDebugLayer as its handler, which from here returns to the main page.
    /// </summary>
    private void ShowSecondButtonListWindow(string titleKey, params IEnumerable<ButtonInfo> buttons)
    {
        _firstMenuList.Owner.Active = false;
        _secondButtonListView.Show();
        _secondButtonListView.SetupUI(Text(titleKey), buttons, ToggleDebugLayer, _nativeInterfaceOutput);
    }

    private void ShowInfoMessage(string message) => ActiveButtonListView.ShowInfoMessage(message);

    /// <summary>
    /// Takes a localization key and its values, whereas ShowInfoMessage takes text that is ready to
    /// show.
    /// </summary>
    private void Info(string key, params object?[] values) => ShowInfoMessage(Text(key, values));

    private void Error(string key, params object?[] values) => ActiveButtonListView.ShowErrorMessage(Text(key, values));

    /// <summary>
    /// The asset bundle version is read from the request headers, so it is the one that calls to
    /// the server carry. If the header is missing, nothing follows "ab:".
    /// </summary>
    private string GetVersionString() =>
        $"version:{LibraryVersion.ReadDetailVersion()} ab:{Service<Header>().GetHeaders(true).GetValueOrDefault("X-PUMLO-ASSETBUNDLE-VERSION")}";
}
