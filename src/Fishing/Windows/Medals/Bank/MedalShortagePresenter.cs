/*
 * Opens a panel over the game with two ways out, one to the medal screen and one back.
 * InitWithBindData switches the canvas group off; OnBack switches it on again, whereas the way to
 * the medal screen leaves it off. Both ways hide the panel first and close this view last.
 */
namespace Tesmira.Fishing;

/// <summary>Says that the user has too few medals, and leads to the screen where they can get more.</summary>
public sealed class MedalShortagePresenter : SynchronizedViewBase
{
    [Inject]
    private readonly CanvasGroupController _canvasGroupController;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Authored]
    private readonly FloatingPanel _popup;

    [Authored]
    private readonly GameButton _buttonOpenMedalChargeView;

    [Authored]
    private readonly GameButton _shortageBack;

    public override Task InitWithBindData(object? bindData)
    {
        _buttonOpenMedalChargeView.Taps().Subscribe(_ => OnOpenMedalChargeView().Forget()).AddTo(this);
        _shortageBack.Taps().Subscribe(_ => OnBack().Forget()).AddTo(this);
        _canvasGroupController.SetActive(false, alpha: 1);
        return _popup.Show();
    }

    private async Task OnOpenMedalChargeView()
    {
        var request = new ModalOpenRequest("MedalChargeView", null, VodoSoundNames.SeButtonOpen01);
        // The new view opens while the panel hides, and CloseView waits for both, so this view
        // stays until the next one has been opened.
        await Task.WhenAll(_viewManager.OpenView<ModalsManagePresenter>(request), _popup.Hide(isBlurDisable: false));
        _viewManager.CloseView(this);
    }

    private async Task OnBack()
    {
        _soundManager.PlaySE(VodoSoundNames.SeButtonClose01);
        await _popup.Hide();
        _canvasGroupController.SetActive(true);
        _viewManager.CloseView(this);
    }
}
