/*
 * When bound, the view records that it has opened, switches off the injected canvas group and
 * chooses one of two messages by the medal reward. Once the backdrop and the popup are both shown,
 * it merges taps, close requests and changes of the hide reasons into one stream, whose first
 * event hides both and closes the view. Destruction switches the canvas group on again, whichever
 * event led to it.
 */
using System.Runtime.CompilerServices;

namespace Tesmira.Fishing;

/// <summary>Shows, once per run of the app, the user's reward for having been invited, or else the reward for inviting others.</summary>
public sealed class InvitationTutorialPresenter : SynchronizedViewBase
{
    private static readonly AppLocal<StrongBox<bool>> Opened = new(() => new StrongBox<bool>());

    [Inject]
    private readonly CanvasGroupController _canvasGroupController;

    [Inject]
    private readonly InvitationManager _invitationManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Inject]
    private readonly HideViewReasonManager _hideReasons;

    [Authored]
    private readonly BlackScreen _outOfView;

    [Authored]
    private readonly FloatingPanel _popup;

    [Authored]
    private readonly TextGraphic _labelMessage;

    [Authored]
    private readonly GameButton _invitationTutorialOk;

    [Authored]
    private readonly GameButton _invitationTutorialClose;

    /// <summary>
    /// Stays true after the view has closed, because nothing here sets the flag back.
    /// </summary>
    public static bool IsOpened => Opened.Value.Value;

    public override async Task InitWithBindData(object? bindData)
    {
        Opened.Value.Value = true;
        _canvasGroupController.SetActive(false, alpha: 1);
        // With 5 medals the first text is filled with 5; with 0 the pattern fails and the other
        // text shows the reward for inviting.
        if (_invitationManager.MedalRewardProvidedByInvited is > 0 and var medals)
            _labelMessage.LocalizeFormatted("invitation_message_received", medals);
        else
            _labelMessage.LocalizeFormatted("common_ui_invitation_modal", _invitationManager.MedalRewardWhenInvite);
        await Task.WhenAll(_outOfView.Show(), _popup.Show());
        var isPlayer = _playerManager.IsPlayer;
        // The sound comes before the later merges, so only taps are heard. Take(1) keeps a second
        // tap during the hiding from closing the view twice.
        Observable
            .Merge(_outOfView.OnPressOutOfView, _invitationTutorialOk.Taps(isPlayer), _invitationTutorialClose.Taps(isPlayer))
            .Do(_ => _soundManager.PlaySE(VodoSoundNames.SeButtonSelect01))
            .Merge(_viewManager.OnCloseRequest)
            .Merge(_hideReasons.OnChanged.Where(_ => _hideReasons.IsActiveIfIgnoreReasons(HideViewReason.OpenTutorial)).AsUnitObservable())
            .Take(1)
            .Subscribe(_ => CloseView().Forget())
            .AddTo(this);
    }

    protected override void OnDestroy() => _canvasGroupController.SetActive(true);

    private async Task CloseView()
    {
        await Task.WhenAll(_outOfView.Hide(), _popup.Hide());
        _viewManager.CloseView(this);
    }
}
