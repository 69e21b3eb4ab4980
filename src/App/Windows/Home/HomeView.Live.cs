/*
 * Brings Home to a live. OnStart ends with FollowLive, which subscribes to the model and starts
 * the check for a live still on air; that check resumes, stops or directly starts one. Its steps
 * pass an APIResponse upwards, and the first failure ends the chain in CheckPendingLiveAsync. The
 * Live window opens when OnAir turns true; other ways out go through _onClick.
 */
namespace Tesmira.Features;

// The ways from Home to a live: the button, a live that an earlier run left on air, and a direct start.
public sealed partial class HomeView
{
    [Inject]
    private readonly HomeViewModel _model;

    [Inject]
    private readonly ModerationService _moderationService;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly ProfileService _profileService;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly CollabConfig _collabConfig;

    [Inject]
    private readonly Preference _preference;

    /// <summary>
    /// Leave runs PrepareLiveAsync under this lock, so that two quick presses do not prepare side
    /// by side.
    /// </summary>
    private readonly AsyncLock _preparing = new();

    /// <summary>
    /// Already complete at first, so it can be awaited at any time; FollowLive puts the running
    /// check here.
    /// </summary>
    private Task _pendingLiveCheck = Task.CompletedTask;

    /// <summary>Whether the servers have told what the user has on air. Until then the buttons take presses.</summary>
    private bool _isPendingLiveKnown;

    private LaunchOption Option => _appDataHolder.LaunchOption;

    private bool IsDirectStart => DirectStartLiveLaunchOptions.MatchType(Option);

    private void FollowLive()
    {
        _moderationService.Load();
        // Subscribed before the check starts, because that runs synchronously up to its first real
        // wait and may already set Loading or raise an error.
        _model.Error.Subscribe(entry => HandleErrorAsync(entry).Forget()).AddTo(this);
        // The flag is read when a cover is made: during the first check presses pass through,
        // during later calls the cover takes them.
        _model.Loading.HoldWhile(() => _loadingCover.Hold(takesTouches: IsDirectStart || _isPendingLiveKnown)).AddTo(this);
        _pendingLiveCheck = CheckPendingLiveAsync();
        _pendingLiveCheck.Forget();
        // Starting and resuming only change the on-air state; this turns the first change into the
        // window.
        _model.OnAir.Where(static isOnAir => isOnAir).Take(1).Subscribe(_ => RootNavigator.GetRouter().Transition(WindowType.Live)).AddTo(this);
    }

    /// <summary>Leaves the view if a direct start has failed. The start may still succeed, if the error came from something else.</summary>
    private async Task HandleErrorAsync(ErrorHandleEntry entry)
    {
        if (entry.Error is { ShowType: ShowType.LogOnly, ActionType: ActionType.None })
            return;
        // StartLiveAsync and ResumeLiveAsync leave the flag on for the next window. After an error
        // none may come, and the cover would stay.
        _model.Loading.Value = false;
        if (!IsDirectStart || await entry.WaitAsync(Lifetime) != ErrorHandleResult.CanRecover)
            return;
        // WhenAny ends when the check does, without rethrowing its exception. Only then does OnAir
        // tell whether the start succeeded.
        await Task.WhenAny(_pendingLiveCheck).WaitAsync(Lifetime);
        if (!_model.OnAir.CurrentValue)
            _onClick.OnNext(WindowType.None);
    }

    /// <summary>A press that comes before the check of a pending live has ended counts when it has.</summary>
    private async Task PrepareLiveAsync(CancellationToken cancellationToken)
    {
        await _pendingLiveCheck.WaitAsync(cancellationToken);
        // The check has resumed a live, so the Live window is already on its way.
        if (_model.OnAir.CurrentValue)
            return;
        var response = await _model.PrepareLiveAsync(isDirectStart: false, cancellationToken);
        if (_errorHandler.Accepts(response))
            _onClick.OnNext(WindowType.LivePrepare);
    }

    /// <summary>After a failure, which is shown, all steps are repeated from the server's current state. A direct start is not repeated.</summary>
    private async Task CheckPendingLiveAsync()
    {
        var settled = IsDirectStart
            ? await SettlePendingLiveAsync(Lifetime)
            : await NetworkUtil.RetryAsync(SettlePendingLiveAsync, _errorHandler, Lifetime);
        // Marked only after success, so a failed check does not count as done.
        if (settled.Ok)
            _model.MarkAsPendingLiveChecked();
        else if (IsDirectStart)
            _errorHandler.ThrowError(settled);
    }

    private async Task<APIResponse> SettlePendingLiveAsync(CancellationToken cancellationToken)
    {
        var pending = await _model.CheckPendingLiveAsync(cancellationToken);
        // Set before the result is examined, so it also holds after a failed call.
        _isPendingLiveKnown = true;
        if (!pending.Ok)
            return pending;
        if (pending.Result is not { } media)
            return IsDirectStart ? await DirectStartLiveAsync(cancellationToken) : APIResponse.Success;
        // A direct start resumes without asking. Otherwise the answer decides, and a no ends the
        // live on the server.
        return IsDirectStart || await AskToResumeAsync(cancellationToken)
            ? await ResumeLiveAsync(media, cancellationToken)
            : await _model.StopLiveAsync(media.MediaId, cancellationToken);
    }

    private async Task<bool> AskToResumeAsync(CancellationToken cancellationToken)
    {
        var dialog = await _dialogFactory.MakeConfirmDialogAsync(cancellationToken);
        dialog.SetupButton(Localizer.GetString(Label.AvatarHomeLiveRestart), Localizer.GetString(Label.CommonEnd));
        dialog.IsOkHarmless = true;
        return await dialog.ShowDialogAsync(Localizer.GetString(Label.AvatarHomeConfirmLiveRestart), forbidClose: false, cancellationToken);
    }

    private async Task<APIResponse> DirectStartLiveAsync(CancellationToken cancellationToken)
    {
        // Must come first: it refreshes the profile and the April Fool flag, which
        // CreateMediaAsync reads for the post.
        var prepared = await _model.PrepareLiveAsync(isDirectStart: true, cancellationToken);
        return prepared.Ok ? await CreateMediaAsync(cancellationToken) : prepared;
    }

    private async Task<APIResponse> CreateMediaAsync(CancellationToken cancellationToken)
    {
        var post = DirectStartLiveLaunchOptions.CreateMediaCreatePost(
            Option,
            _profileService.StreamerUser.Nickname,
            _collabConfig,
            _liveService.IsAvailableAprilFool.Value,
            _preference.GetBool(PreferenceKey.LivePrepareAgeRestricted)
        );
        // An unusable launch option becomes an ordinary failed response, so it is reported like a
        // server error.
        if (post is null)
            return APIResponse.FromError(ErrorHandler.MakePumloError(ClientErrorCode.JsonParseError, debugLog: "Invalid launchOption"));
        // Requests the permission before the start, because the start's loading indicator would blink behind the request.
        if (!await _model.CheckRecordPermissionAsync(cancellationToken))
        {
            _onClick.OnNext(WindowType.None);
            // A refusal counts as settled, so the caller neither repeats the steps nor shows an
            // error.
            return APIResponse.Success;
        }
        // Success here means only that the attempt has ended; LivePlayController reports its own
        // errors, and OnAir tells whether the live runs.
        return await _model.StartLiveAsync(
            post,
            DirectStartLiveLaunchOptions.GetLiveFromLabel(Option),
            DirectStartLiveLaunchOptions.GetLiveGame(Option),
            cancellationToken
        );
    }

    /// <summary>A live cannot go on without the microphone's permission.</summary>
    private async Task<APIResponse> ResumeLiveAsync(Media media, CancellationToken cancellationToken)
    {
        var prepared = await _model.PrepareLiveAsync(isDirectStart: false, cancellationToken);
        if (!prepared.Ok)
            return prepared;
        if (await _model.CheckRecordPermissionAsync(cancellationToken))
        {
            // The preparation switched the flag off when it ended; this brings the cover back.
            _model.Loading.Value = true;
            _model.ResetCollabSettings();
            return await ResumeMediaAsync(media, cancellationToken);
        }
        var stopped = await _model.StopLiveAsync(media.MediaId, cancellationToken);
        // Only a direct start leaves the view; otherwise the user stays on Home without a live.
        if (stopped.Ok && IsDirectStart)
            _onClick.OnNext(WindowType.None);
        return stopped;
    }

    private async Task<APIResponse> ResumeMediaAsync(Media media, CancellationToken cancellationToken)
    {
        // The old live is stopped before a new one is created; if stopping fails, nothing is
        // created.
        if (DirectStartLiveLaunchOptions.ShouldChangeMedia(Option, media))
        {
            var stopped = await _model.StopLiveAsync(media.MediaId, cancellationToken);
            return stopped.Ok ? await CreateMediaAsync(cancellationToken) : stopped;
        }
        // With a game id of 0 the call is skipped. Otherwise the game's state must be stored
        // before ResumeLive, which sets off the change of window.
        if (media.PlayingGameId > 0 && await _model.ResumeGameAsync(media.MediaId, media.PlayingGameId, cancellationToken) is { Ok: false } failure)
            return failure;
        _model.ResumeLive(media);
        return APIResponse.Success;
    }
}
