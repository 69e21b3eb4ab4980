using System.Globalization;

namespace Tesmira.Content;

/// <summary>A smooth curve through knots, such as the width of a trunk at each height. Constant beyond its ends.</summary>
internal sealed class Profile
{
    private readonly float[] _at;
    private readonly float[] _value;
    private readonly float[] _slope;

    public Profile(params ReadOnlySpan<(float At, float Value)> knots)
    {
        _at = new float[knots.Length];
        _value = new float[knots.Length];
        _slope = new float[knots.Length];
        for (var i = 0; i < knots.Length; i++)
            (_at[i], _value[i]) = knots[i];
        for (var i = 0; i < knots.Length; i++)
        {
            var before = Math.Max(i - 1, 0);
            var after = Math.Min(i + 1, knots.Length - 1);
            _slope[i] = (_value[after] - _value[before]) / (_at[after] - _at[before]);
        }
    }

    /// <summary>Knots as "position:value", the position in centimetres and the value in millimetres: "66:85 70:118".</summary>
    public static Profile Of(string knots) =>
        new([.. knots.Split(' ').Select(knot => knot.Split(':')).Select(knot => (Number(knot[0]) / 100, Number(knot[1]) / 1000))]);

    public float this[float at]
    {
        get
        {
            if (at <= _at[0])
                return _value[0];
            if (at >= _at[^1])
                return _value[^1];
            var i = 0;
            while (at > _at[i + 1])
                i++;
            var length = _at[i + 1] - _at[i];
            var t = (at - _at[i]) / length;
            var t2 = t * t;
            var t3 = t * t * t;
            // A cubic Hermite spline.
            return (2 * t3 - 3 * t2 + 1) * _value[i]
                + (t3 - 2 * t2 + t) * length * _slope[i]
                + (3 * t2 - 2 * t3) * _value[i + 1]
                + (t3 - t2) * length * _slope[i + 1];
        }
    }

    private static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);
}
