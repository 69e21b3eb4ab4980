/*
 * Plays one full circle per level gained, waiting for each before it raises the number, plays the
 * sound and empties the ring. The rest of the experience is then filled in without waiting, so the
 * task of UpdateGaugeAsync ends while that last move may still run.
 */
namespace Tesmira.Fishing;

/// <summary>The ring of experience around the level. It fills once for each level gained, faster every time.</summary>
public sealed class LevelGauge : Component
{
    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly VodoFooterEffect _footerEffect;

    [Authored]
    private readonly TextGraphic _levelText;

    [Authored]
    private readonly CommonGaugeUIView _gaugeUIView;

    [Authored]
    public Image GaugeImage { get; private set; }

    /// <summary>
    /// Gives 1, 0.8 and 0.64 for the first three circles.
    /// </summary>
    public static float ConsecutiveLevelsTweenDuration(int count) => MathF.Pow(0.8f, count);

    public void InitGauge() => _gaugeUIView.ChangeAmountImmediate(0);

    public void SetLevelTextImmediate(int level) => _levelText.Text = level.ToString();

    public async Task UpdateGaugeAsync(int prevLevel, int currentLevel, float gaugeValue)
    {
        CancellationTokenSource? effect = null;
        // From level 3 to 5 it makes two circles, showing 4 and then 5.
        for (var i = 0; i < currentLevel - prevLevel; i++)
        {
            await _gaugeUIView.GoFullCircleTweenAsync(ConsecutiveLevelsTweenDuration(i));
            SetLevelTextImmediate(prevLevel + i + 1);
            _soundManager.PlayManagementSE(VodoSoundNames.SePlayerlevelUp01);
            if (_footerEffect != null)
                _footerEffect.PlayGaugeLevelUpAsync(CancellationTokenSourceHelper.Recreate(ref effect)).Forget();
            InitGauge();
        }
        // Needed when no level was gained and the loop did not run.
        SetLevelTextImmediate(currentLevel);
        _gaugeUIView.ChangeAmountTween(gaugeValue).Forget();
    }
}
