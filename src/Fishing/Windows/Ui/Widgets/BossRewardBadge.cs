/*
 * Writes a boost's text and picks its background colour through separate calls, so a new value
 * needs both, while MoveToFooter shows the badge, flies it to a target and hides it.
 */
namespace Tesmira.Fishing;

/// <summary>Shows a boss boost, in a colour that rises with it.</summary>
public sealed class BossRewardBadge : Component
{
    [Inject]
    private readonly VodoColorContainer _colors;

    [Authored]
    private readonly TextGraphic _boostText;

    [Authored]
    private readonly Image _boostBackGround;

    [Authored]
    private readonly float _duration = 0.5f;

    [Authored]
    private readonly long[] _colorValues = [20, 50, 100, 500, 1000, 10_000];

    private Tween? _flight;
    private Vector3? _initialPosition;

    public Color CurrentColor => _boostBackGround.Color;

    public void SetValue(long value) => _boostText.Text = VodoMathUtility.GetBoostValueFormat(value);

    /// <summary>
    /// The index is the number of thresholds reached, capped at the last index: with the default
    /// values, 60 reaches 20 and 50 and gives 2, while 10_000 reaches six and gives 5.
    /// </summary>
    public int GetColorIndexByValue(long value) => Math.Min(_colorValues.Count(threshold => threshold <= value), _colorValues.Length - 1);

    public void SetColorByValue(long value) => SetColor(_colors.GetLvColor(GetColorIndexByValue(value)));

    public void SetColor(Color color) => _boostBackGround.Color = color;

    /// <summary>Appears, flies to the target in a curve that is never quite the same, and disappears.</summary>
    public async Task MoveToFooter(Vector3 targetPosition)
    {
        _flight?.Complete();
        // Kept from the first flight on, so that a later one doesn't start where the last one
        // ended.
        _initialPosition ??= Owner.LocalPosition;
        var start = _initialPosition.Value;
        Owner.LocalPosition = start;
        Owner.Active = true;
        await App.Frame.Delay(0.5f, Lifetime);
        // The target comes in world space, but the path is built in the parent's space, like
        // LocalPosition.
        var target = Vector3.Transform(targetPosition, Owner.Parent!.WorldToLocal);
        var bend = new Vector3((Random.Shared.NextSingle() - 0.5f) * target.X, float.Lerp(target.Y, start.Y, Random.Shared.NextSingle()), start.Z);
        _flight = Owner.MoveThrough([bend, target], _duration);
        await _flight.Finished(Lifetime);
        await App.Frame.Delay(0.3f, Lifetime);
        Owner.Active = false;
    }
}
