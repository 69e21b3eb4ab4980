/*
 * Runs the window in which a live gets its title. Each change of the title is judged anew and
 * decides whether the start button can be pressed. The start itself is left to LivePlayController,
 * and the window changes only when that reports being on air, not when the call returns. Going
 * back leads home instead.
 */
namespace Tesmira.Features;

/// <summary>The last step before a live: the user gives it a title and starts it.</summary>
public sealed class LivePreparePresenter : AbstractPresenter
{
    private const string LiveFromLabel = "avatar_home";
    private const string TypedLiveTitleOnce = "live_prepare_typed_live_title_once";

    /// <summary>In UTF-16 units, as the servers count them.</summary>
    private const int LiveTitleCountMax = 100;

    [Authored]
    private readonly LivePrepareView _view;

    [Inject]
    private readonly IPreference _preference;

    [Inject]
    private readonly LoadingManager _loadingManager;

    [Inject]
    private readonly LoadingCover _loadingCover;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly LivePlayController _livePlayController;

    /// <summary>
    /// True while a start is under way; StartLiveAsync alone sets and clears it.
    /// </summary>
    private bool _isLiveInitiating;

    protected override void OnStart()
    {
        _loadingManager.Loading.Subscribe(_loadingCover.SetShowStatus).AddTo(this);
        // An error ends the loading state, so the cover does not stay over a window that is to be
        // used again.
        _errorHandler.OnError.Subscribe(_ => _loadingManager.SetLoading(false)).AddTo(this);
        _livePlayController.OnAir.Where(static isOnAir => isOnAir).Subscribe(_ => Router.Transition(WindowType.Live)).AddTo(this);
        // Off while this window is open; GoToHome turns it on again.
        _avatarGesture.EnableZoom.Value = false;

        _view.SetLiveTitleTipsBalloonVisible(!_preference.GetBool(TypedLiveTitleOnce));
        // Nothing is typed yet, so the counter begins at 0 and the start button is disabled.
        Judge("");
        _view.LiveTitleField.Changed.Subscribe(OnTyped).AddTo(this);
        _view.OnClickLiveStart.Subscribe(_ => StartLiveAsync().Forget()).AddTo(this);
        _view.OnClickBack.Subscribe(_ => GoToHome()).AddTo(this);
        BackKeyHelper.Subscribe(_view.BackButton, GoToHome);
    }

    private void OnTyped(string title)
    {
        // Kept in the preferences, so the tip stays away on later visits too, whatever was typed.
        _preference.SetBool(TypedLiveTitleOnce, true);
        _view.SetLiveTitleTipsBalloonVisible(false);
        Judge(title);
    }

    private void Judge(string title)
    {
        _view.UpdateLiveTitleCounter(title.Length, LiveTitleCountMax);
        // A title of 100 units passes and one of 101 does not; an emoji outside the basic plane
        // counts as 2. Blank titles are refused however short, but the counter still counts their
        // spaces.
        _view.SetLiveStartInteractable(title.Length <= LiveTitleCountMax && !string.IsNullOrWhiteSpace(title));
    }

    /// <summary>The window goes when the live is on air. Until then it stays as it is, so a start that failed can be tried again.</summary>
    private async Task StartLiveAsync()
    {
        // Drops further clicks while the first start is awaited. No await lies between this check
        // and setting the flag, so two clicks handled one after the other cannot both pass.
        if (_isLiveInitiating)
            return;
        _isLiveInitiating = true;
        try
        {
            await _livePlayController.StartLiveAsync(
                new MediaCreatePost(_view.LiveTitleField.Text) { IsCollab = true, GuestsLimit = CollabConfig.DefaultMaxParticipant },
                autoTweet: false,
                LiveFromLabel,
                enableRoom: false,
                null,
                Lifetime
            );
        }
        finally
        {
            // Cleared even when the start throws or is cancelled; otherwise no later click would
            // get past the check above.
            _isLiveInitiating = false;
        }
    }

    /// <summary>
    /// Shared by the button and the back key, so both restore the zoom before leaving.
    /// </summary>
    private void GoToHome()
    {
        _avatarGesture.EnableZoom.Value = true;
        Router.Transition(WindowType.Home);
    }
}
