/*
 * Brings the user from Home to a live, either through the live button after a check with the
 * server, or by going on with a live that is still on air. FollowLive starts the watching and the
 * check for such a live; that check asks the user, then resumes or stops it. Windows are not
 * opened here but requested through _onClick.
 */
namespace Tesmira.Features;

// The ways from Home to a live.
public sealed partial class HomeView
{
    [Inject]
    private readonly HomeViewModel _model;

    [Inject]
    private readonly ModerationService _moderationService;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    private bool _isCheckingPendingLive;

    private void FollowLive()
    {
        _moderationService.Load();
        _model.Loading.Subscribe(_loadingCover.SetShowStatus).AddTo(this);
        CheckPendingLiveAsync().Forget();
        // Resuming a live only changes the on-air state; this subscription then asks for the live
        // window.
        _model.OnAir.Where(static isOnAir => isOnAir).Subscribe(_ => _onClick.OnNext(WindowType.Live)).AddTo(this);
    }

    private async Task PrepareLiveAsync()
    {
        // While an earlier live is still being settled the button does nothing, so no new one is
        // prepared beside it.
        if (_isCheckingPendingLive)
            return;
        var response = await _model.PrepareLiveAsync(Lifetime);
        if (response.Ok)
            _onClick.OnNext(WindowType.LivePrepare);
        else
            _errorHandler.ThrowError(response);
    }

    /// <summary>Whatever fails on the way is shown, and then begins anew with what the server says.</summary>
    private async Task CheckPendingLiveAsync()
    {
        _isCheckingPendingLive = true;
        try
        {
            // Marked only on success; otherwise the next check asks the server again.
            if ((await NetworkUtil.RetryAsync(SettlePendingLiveAsync, _errorHandler, Lifetime)).Ok)
                _model.MarkAsPendingLiveChecked();
        }
        finally
        {
            // Also reached on failure or cancellation, as the live button would otherwise stay
            // without effect.
            _isCheckingPendingLive = false;
        }
    }

    private async Task<APIResponse<Media?>> SettlePendingLiveAsync(CancellationToken cancellationToken)
    {
        var pending = await _model.CheckPendingLiveAsync(cancellationToken);
        // No pending live is a success with a null result, so it counts as settled.
        if (pending.Result is not { } media)
            return pending;
        var settled = await AskToResumeAsync(cancellationToken)
            ? await ResumeLiveAsync(media, cancellationToken)
            : await _model.StopLiveAsync(media.MediaId, cancellationToken);
        return settled.Select<Media?>(() => media);
    }

    private async Task<bool> AskToResumeAsync(CancellationToken cancellationToken)
    {
        var dialog = await _dialogFactory.MakeConfirmDialogAsync(cancellationToken);
        dialog.SetupButton(Localizer.GetString(Label.AvatarHomeLiveRestart));
        return await dialog.ShowDialogAsync(Localizer.GetString(Label.AvatarHomeConfirmLiveRestart), forbidClose: false, cancellationToken);
    }

    /// <summary>A live cannot go on without the microphone's permission.</summary>
    private async Task<APIResponse> ResumeLiveAsync(Media media, CancellationToken cancellationToken)
    {
        var prepared = await _model.PrepareLiveAsync(cancellationToken);
        if (!prepared.Ok)
            return prepared;
        // A refused permission is no error in itself: the live is stopped, and the outcome of that
        // call decides whether it is settled.
        if (!await _model.CheckRecordPermissionAsync(cancellationToken))
            return await _model.StopLiveAsync(media.MediaId, cancellationToken);
        _model.ResumeLive(media);
        return APIResponse.Success;
    }
}
