/*
 * Plays one sequence per call of Initialize: it sets the texts and the old amount, fades the panel
 * in, runs the gauge to the new amount, celebrates if that reaches the unlock rate, and fades out
 * again. The delays, the fades and the gauge's run are awaited in turn, so the order of the lines
 * is the order on the screen. These waits are tied to Lifetime.
 */
namespace Tesmira.Fishing;

/// <summary>Pops up after a new kind of fish, and shows how complete the area's picture book is.</summary>
public sealed class PictureBookProgressGaugeView : Component
{
    private const float UnlockLocationRate = 0.8f;

    [Authored]
    private readonly CommonGaugeUIView _gaugeUIView;

    [Authored]
    private readonly SceneObject _maxPowerUp;

    [Authored]
    private readonly SceneObject _maxPowerUpPointArrow;

    [Authored]
    private readonly TextGraphic _locationNameText;

    [Authored]
    private readonly TextGraphic _categoryNameText;

    [Authored]
    private readonly float _delaySeconds = 0.2f;

    [Authored]
    private readonly float _fadeSeconds = 0.2f;

    [Authored]
    private readonly float _keepSeconds = 1.2f;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly MarinaDataRepository _marinaData;

    /// <summary>Amounts are fractions of the book. Completes when the panel has faded out.</summary>
    public async Task Initialize(float beginAmount, float endAmount, bool isExistMaxPowerUp)
    {
        var panel = Owner.Require<CanvasGroup>();
        // Set before the fade, so that the panel doesn't appear with the amount of an earlier
        // call.
        _gaugeUIView.ChangeAmountImmediate(beginAmount);
        _categoryNameText.Text = GameLocalizer.GetString("common_label_picture_book");
        _maxPowerUpPointArrow.Active = isExistMaxPowerUp;
        _locationNameText.Text = _marinaData.CurrentArea.CurrentValue?.AreaName ?? "";
        await App.Frame.Delay(_delaySeconds, Lifetime);
        _soundManager.PlaySE(VodoSoundNames.SePopupWindow02);
        await panel.FadeTo(1, _fadeSeconds).Finished(Lifetime);
        _soundManager.PlaySE(VodoSoundNames.SeGaugeProgress01);
        await _gaugeUIView.ChangeAmountTween(endAmount).WaitAsync(Lifetime);
        // Looks at the end amount alone: going from 0.85 to 0.9 triggers "80" although the rate
        // was passed before, and an end of 1 triggers "100".
        if (endAmount >= UnlockLocationRate)
        {
            _soundManager.PlaySE(VodoSoundNames.SeGaugeUnlock01);
            Owner.Require<Animator>().Trigger(endAmount >= 1 ? "100" : "80");
        }
        // Needs the rate to be crossed in this very call: 0.75 to 0.85 shows it, 0.85 to 0.9
        // doesn't.
        _maxPowerUp.Active = isExistMaxPowerUp && beginAmount < UnlockLocationRate && endAmount >= UnlockLocationRate;
        if (_maxPowerUp.Active)
            _soundManager.PlaySE(VodoSoundNames.SeGaugeUnlock02);
        await App.Frame.Delay(_keepSeconds, Lifetime);
        _maxPowerUp.Active = false;
        await panel.FadeTo(0, _fadeSeconds).Finished(Lifetime);
    }
}
