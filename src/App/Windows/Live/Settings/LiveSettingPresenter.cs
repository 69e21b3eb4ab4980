/*
 * Connects the settings plate with the running live. Initialize must come first: it stores the
 * plate and subscribes to its links and buttons until the window closes. Open then fills the
 * menus, and clicks lead through ShowMenu. Closing goes through CloseAsync, which for an owner
 * with changes starts EditAsync in the background; that builds one edit from the menus and hands
 * it to liveEdits. The menus themselves hold the unsent choices, so Open leaves collab and topic
 * alone while an edit is under way.
 */
using static Tesmira.Features.LiveSettingsCategory;

namespace Tesmira.Features;

/// <summary>The settings during a live: leads through the menus, and edits the live when the owner closes them with a change.</summary>
public sealed class LiveSettingPresenter(
    LiveService liveService,
    LiveEdits liveEdits,
    ModerationService moderationService,
    CollabConfig collabConfig,
    IConfiguration configuration,
    DialogFactory dialogFactory,
    LoadingManager loadingManager,
    ErrorHandler errorHandler,
    IScreenService screenService,
    Preference preference,
    INativeInterfaceOutput nativeInterfaceOutput
)
{
    /// <summary>A new title is only sent once its forbidden words are masked. If that takes longer than this, the change fails.</summary>
    private const float MaskTimeoutSeconds = 5;

    /// <summary>
    /// Held while an edit is built from the menus. Open looks at it to know that their values are
    /// still needed.
    /// </summary>
    private readonly AsyncLock _editing = new();
    /// <summary>
    /// Covers a close with its confirmation. It is separate from _editing, so that the plate can be
    /// closed again while an earlier edit is still being built.
    /// </summary>
    private readonly AsyncLock _closing = new();
    private LiveSettingsMenuPlateView _plate = null!;
    private CancellationToken _windowLifetime;
    /// <summary>
    /// What Open put into the title field. HasNewTitle compares with this and not with the live's
    /// title, so a title that changes on the live meanwhile doesn't count as the owner's edit.
    /// </summary>
    private string _shownTitle = "";
    private LiveUserStatus _liveUserStatus;

    /// <summary>Emits each new size of the comments.</summary>
    public Observable<int> ShouldRefreshComment => _plate.Get<LiveSettingsMenuCommentSizePresenter>().OnCommentSizeChanged;

    private LiveSettingsMenuStreamerPresenter StreamerMenu => _plate.Get<LiveSettingsMenuStreamerPresenter>();
    private LiveSettingsMenuCollabPresenter CollabMenu => _plate.Get<LiveSettingsMenuCollabPresenter>();
    private LiveSettingsMenuLiveTopicPresenter TopicMenu => _plate.Get<LiveSettingsMenuLiveTopicPresenter>();

    /// <summary>The title that the owner has confirmed, even if the server hasn't received it yet.</summary>
    private string Title => liveEdits.Pending?.Title ?? liveService.Title.Value;
    /// <summary>
    /// A blank field is no change: the edit then carries Title.
    /// </summary>
    private bool HasNewTitle => !string.IsNullOrWhiteSpace(StreamerMenu.LiveTitle) && StreamerMenu.LiveTitle != _shownTitle;

    private bool HasNewTopic => TopicMenu.Model.SelectedLiveTopicId != liveService.LiveTopicId.Value;
    private bool IsDirty => HasNewTitle || HasNewTopic || HasNewCollab;

    /// <summary>
    /// With collab switched off, only a different guests limit counts. With it on, a password that
    /// isn't null is a change by itself: a limit of 3 on both sides and a password give true.
    /// </summary>
    private bool HasNewCollab =>
        CollabMenu.Model.GuestsLimit != liveService.CollabSettingNum.Value
        || (
            CollabMenu.IsEnabled
            && (CollabMenu.Model.AcceptanceType != liveService.CollabAcceptanceType.Value || CollabMenu.Model.CollabPassword is not null)
        );

    /// <param name="cancellationToken">Cancelled when the window closes.</param>
    public void Initialize(LiveSettingsMenuPlateView plate, CancellationToken cancellationToken)
    {
        _plate = plate;
        _windowLifetime = cancellationToken;
        // Fills the plate's Menus, from which Get picks. TopicMenu and ShouldRefreshComment below
        // would throw before it.
        plate.Init();
        Disposable
            .Combine(
                plate
                    .Owner.GetAllBelow<LiveSettingsLink>(inactiveToo: true)
                    .Select(static link => link.Clicked)
                    .ToArray()
                    .Merge()
                    .Subscribe(ShowMenu),
                plate.OnClickBack.Subscribe(_ => ShowMenu(Above(plate.CurrentCategory))),
                TopicMenu.OnNamed.Subscribe(_ => StreamerMenu.SetLiveTopicName(TopicMenu.TopicName)),
                plate.OnClickClose.Subscribe(_ => _closing.TryRunAsync(CloseAsync, cancellationToken).Forget()),
                ShouldRefreshComment.Subscribe(size => nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeStreamSettingsCommentSize(size)))
            )
            .RegisterTo(cancellationToken);
    }

    /// <summary>
    /// Does nothing if the plate is open already, so that what the owner has typed isn't
    /// overwritten.
    /// </summary>
    public void Open(LiveUserStatus status)
    {
        if (!_plate.AnimateOpen())
            return;

        _liveUserStatus = status;
        _plate.Get<LiveSettingsMenuWorldSettingsPresenter>().LiveUserStatus = status;
        screenService.SetCurrentParticularScreen(ParticularScreenType.StreamingSettings, _plate.OnPlateClosed.Merge(_plate.Owner.Destroyed));
        _shownTitle = Title;
        StreamerMenu.SetLiveTitle(_shownTitle);
        // While an edit is being built or is pending, the live may still have the old values.
        // Loading them here would overwrite the choices that EditAsync reads.
        if (!_editing.IsTaken && liveEdits.Pending is null)
        {
            CollabMenu.ShowLive();
            TopicMenu.ShowLive();
        }
        if (status == LiveUserStatus.Owner)
            ShowMenu(Streamer);
        else
            _plate.ShowMenu(LiveSettingsCategory.WorldSettings);
        // Must follow ShowMenu, which sets the title of the shown menu: a viewer's world settings
        // get the streamer menu's title too.
        _plate.SetTitle(Localizer.GetString(StreamerMenu.TitleId));
    }

    /// <summary>
    /// The menu one level up. From the frame rate, back leads to GraphicSettings, and from there to
    /// Streamer, where ShowMenu hides the back button.
    /// </summary>
    private static LiveSettingsCategory Above(LiveSettingsCategory category) =>
        category switch
        {
            LiveSettingsCategory.CommentSize => StreamingSettings,
            GraphicQualitySettings or TargetFrameRateSettings => GraphicSettings,
            _ => Streamer,
        };

    private void ShowMenu(LiveSettingsCategory category)
    {
        StreamerMenu.SetCollabStatus(CollabMenu.IsEnabled);
        StreamerMenu.SetLiveTopicName(TopicMenu.TopicName);
        _plate.ShowMenu(category, hasBack: category != Streamer);
    }

    private async Task CloseAsync(CancellationToken cancellationToken)
    {
        // Decided before the question, since its answer sets the collab switch, on which IsDirty
        // depends.
        var edits = _liveUserStatus == LiveUserStatus.Owner && IsDirty;
        if (!_plate.IsOpen || (edits && !await EditChangeCollabSettingConfirmAsync(cancellationToken)))
            return;

        _plate.AnimateClose();
        if (edits)
            _editing.RunAsync(EditAsync, _windowLifetime).Forget();
        preference.SyncSave();
    }

    /// <summary>Runs in the background: the user can open and close the menus again meanwhile.</summary>
    private async Task EditAsync(CancellationToken cancellationToken)
    {
        // Checked again, because an earlier edit may have brought the live to the same values
        // since the plate was closed.
        if (!IsDirty)
            return;

        // Stored for the next live only if changed: these menus show the running live's values, not the user's stored ones.
        if (HasNewCollab)
            CollabMenu.SaveSettings();
        if (HasNewTopic)
            TopicMenu.SaveSettings();

        var edit = await MakeEditAsync(cancellationToken);
        // A refusal ends here. The save isn't awaited, so _editing doesn't stay taken until the
        // server answers; that is why Open also looks at liveEdits.Pending.
        if (errorHandler.Accepts(edit))
            SaveAsync(edit.Result).Forget();
    }

    private async Task SaveAsync(MediaEditPost edit)
    {
        using var waiting = loadingManager.Hold();
        await liveEdits.SaveAsync(edit);
    }

    /// <summary>Asks for confirmation if the change would remove guests.</summary>
    private async Task<bool> EditChangeCollabSettingConfirmAsync(CancellationToken cancellationToken)
    {
        // With collab on or no guests there is nothing to ask. With two guests, collab off and
        // Cancel, isOk is false: the switch goes back on and CloseAsync leaves the plate open.
        if (CollabMenu.IsEnabled || liveService.CollabUsers.Count == 0)
            return true;

        var question = Localizer.GetString(Label.LiveConfirmCollabOff);
        var outcome = Localizer.GetString(Label.LiveCollabOffConfirmMessage);
        var isOk = await dialogFactory.ConfirmAsync(question, outcome, Label.CommonOk, Label.CommonCancel, cancellationToken, ButtonHighlight.Right);
        CollabMenu.SetEnable(!isOk);
        StreamerMenu.SetCollabStatus(!isOk);
        return isOk;
    }

    private async Task<APIResponse<MediaEditPost>> MakeEditAsync(CancellationToken cancellationToken)
    {
        var collab = CollabMenu.Model;
        var title = new APIResponse<string>(Title);
        if (HasNewTitle)
            title = await Timeouts.AskAsync(MaskTitleAsync, MaskTimeoutSeconds, cancellationToken);
        if (!title.Ok)
            return new(title.Error);
        // Read after the wait for the mask, during which the live may have ended.
        if (liveService.OnAirMedia is not { } media)
            return Refuse(ClientErrorCode.LiveNotOnAir, "EditLiveActualAsync:not OnAir", ShowType.LogOnly);
        if (
            collab.IsEnabled
            && !collabConfig.CheckCollabSettingNum(collab.GuestsLimit, collabConfig.IsAprilFoolCollabNum(liveService.CollabSettingNum.Value))
        )
            return Refuse(ClientErrorCode.LiveInvalidCollabSetting, Localizer.GetString(Label.LiveCollabSettingError), ShowType.Message);
        if (!CollabMenu.IsLiveStartOk)
            return Refuse(ClientErrorCode.LiveInvalidPassword, Localizer.GetString(Label.LivePasswordError), ShowType.Message);

        // The edit carries unchanged values too: what isn't chosen in these menus, such as the
        // thumbnail, is taken over from the live.
        var edit = new MediaEditPost(media.MediaId, title.Result)
        {
            Thumbnail = media.Thumbnail,
            StreamingType = liveService.StreamingType ?? configuration.StreamingType,
            IsCollab = collab.IsEnabled,
            Password = collab.IsEnabled ? collab.CollabPassword : "",
            GuestsLimit = collab.GuestsLimit,
            CollabAcceptanceType = collab.AcceptanceType,
            IsCustomRtmp = liveService.CustomRtmp.Value,
            BroadcastingMethod = liveService.IsClientRendering.Value ? Media.BroadcastingMethodCr : Media.BroadcastingMethodRtmp,
            LiveTopicId = TopicMenu.Model.SelectedLiveTopicId,
        };
        return new(edit);
    }

    private async Task<APIResponse<string>> MaskTitleAsync(CancellationToken cancellationToken) =>
        new(await moderationService.ReplaceNGWordAsync(StreamerMenu.LiveTitle, cancellationToken));

    private static APIResponse<MediaEditPost> Refuse(uint code, string message, ShowType showType) =>
        new(ErrorHandler.MakePumloError(code, message, "", showType));
}
