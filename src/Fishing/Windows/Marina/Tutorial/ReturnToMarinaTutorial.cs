/*
 * Shows the owner a one-time notice and stores on the device that it was seen. The presenter asks
 * the model whether the notice is due, has the view animate it, and saves once it has been closed.
 * The canvas group controller is switched off when the presenter is set up and is switched on
 * again when there is nothing to show or the presenter is destroyed.
 */
namespace Tesmira.Fishing;

/// <summary>Whether the owner has been told, once on this device, how to get back to the harbour.</summary>
public sealed class ReturnToMarinaTutorialModel(PlayerManager playerManager, Preference preference)
{
    public bool HasOpenedTutorial => preference.GetInt(Defines.VodoReturnToMarinaTutorial) != 0;
    public bool CanOpenTutorial => playerManager.IsOwner && !HasOpenedTutorial;

    /// <summary>
    /// Saving false makes the notice due again for an owner.
    /// </summary>
    public void Save(bool isOpen)
    {
        preference.SetInt(Defines.VodoReturnToMarinaTutorial, isOpen ? 1 : 0);
        preference.SyncSave();
    }
}

[Needs(typeof(ReturnToMarinaTutorialView))]
public sealed class ReturnToMarinaTutorialPresenter : SynchronizedViewBase
{
    [Inject]
    private readonly CanvasGroupController _canvasGroupController;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Inject]
    private readonly ReturnToMarinaTutorialModel _model;

    [Authored]
    private readonly float _appearBlockTime = 0.5f;

    private ReturnToMarinaTutorialView View => Owner.Require<ReturnToMarinaTutorialView>();

    public override Task InitWithBindData(object? bindData)
    {
        // Only the first tap counts, whichever of the buttons it comes from, so the closing can't
        // run twice.
        View.OnBack.Take(1).Subscribe(_ => CloseAsync().Forget()).AddTo(this);
        _canvasGroupController.SetActive(false, alpha: 1);
        return Task.CompletedTask;
    }

    /// <summary>
    /// The blocker goes up before the wait, so it already covers the half second in which the panel
    /// isn't there yet.
    /// </summary>
    public async Task ShowTutorial()
    {
        if (!_model.CanOpenTutorial)
        {
            _canvasGroupController.SetActive(true);
            return;
        }
        View.Block();
        await App.Frame.Delay(_appearBlockTime, Lifetime);
        _soundManager.PlaySE(VodoSoundNames.SeButtonOpen01);
        await View.Show();
    }

    /// <summary>
    /// Also covers a destruction that didn't go through CloseAsync.
    /// </summary>
    protected override void OnDestroy() => _canvasGroupController.SetActive(true);

    /// <summary>
    /// The notice counts as seen only after it has faded out. If the object is destroyed during the
    /// fade, nothing is saved and the notice stays due. Until the save, TutorialModel also holds
    /// back its own help while this view is open.
    /// </summary>
    private async Task CloseAsync()
    {
        _soundManager.PlaySE(VodoSoundNames.SeButtonClose01);
        await View.Hide(isBlurDisable: true);
        _model.Save(true);
        _viewManager.CloseView(this);
    }
}

public sealed class ReturnToMarinaTutorialView : Component
{
    [Inject]
    private readonly VodoUserConfig _config;

    [Authored]
    private readonly CanvasGroup _content;

    [Authored]
    private readonly UIScaleAnimation _panel;

    [Authored]
    private readonly GameButton _tutorialOk;

    [Authored]
    private readonly GameButton _tutorialClose;

    [Authored]
    private readonly GameButton _outOfTutorial;

    [Authored]
    private readonly SceneObject _blocker;

    [Authored]
    private readonly bool _isAbleToHideOnClickBg = true;

    /// <summary>
    /// Taps outside the panel close the notice only if _isAbleToHideOnClickBg is set.
    /// </summary>
    public Observable<Unit> OnBack => Observable.Merge(_tutorialOk.Taps(), _tutorialClose.Taps(), _outOfTutorial.Taps(_isAbleToHideOnClickBg));

    public void Block() => _blocker.Active = true;

    public async Task Show()
    {
        // The fade borrows the panel's duration so that both end together. The content accepts
        // touches only after that.
        await Task.WhenAll(_panel.Show(), _content.FadeTo(1, _panel.InDuration).With(Ease.OutCubic).Finished(Lifetime));
        VodoCameraEffectUtility.SetCameraEffect(_config.AllowsBlur);
        _content.TakesTouches = true;
    }

    /// <summary>
    /// Touches are refused before the animation starts. With isBlurDisable the camera effect ends
    /// whatever the user's setting is; without it, the setting decides.
    /// </summary>
    public async Task Hide(bool isBlurDisable)
    {
        _content.TakesTouches = false;
        await Task.WhenAll(_panel.Hide(), _content.FadeTo(0, _panel.OutDuration).With(Ease.InCubic).Finished(Lifetime));
        VodoCameraEffectUtility.SetCameraEffect(!isBlurDisable && _config.AllowsBlur);
    }
}
