/*
 * Turns a saving and the charge taken from it into a height for the water. SetWaterVolume checks
 * and stores the values, picks one of two scales and passes the height to MoveTo, which fixes a
 * goal and a constant speed. OnUpdate then carries the water there unless it is paused or held.
 * SetSavingMax has to come first, because a saving above the maximum is refused.
 */
namespace Tesmira.Fishing;

public enum GaugeSetResult
{
    InProgress,
    Max,
    AlreadyOver,
}

/// <summary>A gauge in which water rises.</summary>
public sealed class GaugeWave : Component
{
    private int _savingValue;
    private int _savingMaxValue;
    private int _chargeValue;
    private float _goal;
    private float _speed;
    private bool _isPaused;

    [Authored]
    private readonly SceneObject? _water;

    [Authored]
    private readonly float _limitUpper;

    [Authored]
    private readonly float _limitLower;

    /// <summary>A saving below this share of its maximum is drawn as if it had reached that share.</summary>
    [Authored]
    private readonly float _borderIncreaseWaterVolume = 0.75f;

    /// <summary>Seconds that a move of the water takes.</summary>
    [Authored]
    private readonly float _waterChargeSpeed = 0.5f;

    public float GaugeGap => _limitUpper - _limitLower;
    public int RemainingValue => _savingValue - _chargeValue;
    /// <summary>
    /// A maximum of 0 with a saving of 0 gives NaN, which compares as false, so CalculateLie is
    /// used and returns 0.
    /// </summary>
    public bool IsReachBorder => _borderIncreaseWaterVolume <= (float)_savingValue / _savingMaxValue;

    /// <summary>How full it looks now, from 0 to 1.</summary>
    public float Level => (Height - _limitLower) / GaugeGap;

    /// <summary>Stops the water too, independently of <see cref="PauseWaterVolume"/>.</summary>
    public bool IsHeld { get; set; }

    private AnchoredRect Water => (_water != null ? _water : Owner).Rect;

    private float Height
    {
        get => Water.Position.Y;
        set => Water.Position = Water.Position with { Y = value };
    }

    /// <summary>
    /// Does not move the water; the next SetWaterVolume uses it.
    /// </summary>
    public void SetSavingMax(int volume) => _savingMaxValue = volume;

    public GaugeSetResult SetWaterVolume(int charge, int saving, bool immediate)
    {
        // Refused values leave both the stored numbers and the water as they were.
        if (saving > _savingMaxValue || charge > saving)
            return GaugeSetResult.AlreadyOver;
        _chargeValue = charge;
        _savingValue = saving;
        MoveTo(_limitLower + (IsReachBorder ? CalculateNormal() : CalculateLie()), immediate ? 0 : _waterChargeSpeed);
        return saving >= _savingMaxValue ? GaugeSetResult.Max : GaugeSetResult.InProgress;
    }

    public void SetWaterVolumeEmptyTimer(float emptySecond) => MoveTo(_limitLower, emptySecond);

    public void PauseWaterVolume() => _isPaused = true;

    public void PlayWaterVolume() => _isPaused = false;

    /// <summary>
    /// With a gap of 100, a maximum of 100, a saving of 80 and a charge of 20, the height is 60.
    /// </summary>
    public float CalculateNormal() => _savingMaxValue == 0 ? 0 : GaugeGap * RemainingValue / _savingMaxValue;

    /// <summary>
    /// Measures against the saving instead of the maximum: with a gap of 100, a border of 0.75, a
    /// saving of 40 and a charge of 10, the height is 56.25. At the border both scales agree, so
    /// the water does not jump there.
    /// </summary>
    public float CalculateLie() => _savingValue == 0 ? 0 : GaugeGap * _borderIncreaseWaterVolume * RemainingValue / _savingValue;

    protected override void OnUpdate()
    {
        if (_speed == 0 || _isPaused || IsHeld)
            return;
        var step = _speed * App.Time.Delta;
        // The clamp keeps the last step from overshooting; at the goal it adds 0.
        Height += Math.Clamp(_goal - Height, -step, step);
    }

    private void MoveTo(float goal, float seconds)
    {
        _goal = goal;
        _speed = seconds > 0 ? Math.Abs(goal - Height) / seconds : 0;
        if (seconds <= 0)
            Height = goal;
    }
}
