namespace Engine;

/// <summary>Canvas units, a percentage of the parent, or what the content needs.</summary>
public readonly record struct Length(float Value, LengthUnit Unit)
{
    public static readonly Length Auto = new(0, LengthUnit.Auto);

    public static Length Percent(float value) => new(value, LengthUnit.Percent);

    public static implicit operator Length(float value) => new(value, LengthUnit.Unit);

    /// <summary>In canvas units; null when the content decides, and for a percentage of unlimited space.</summary>
    internal float? In(float whole) =>
        Unit switch
        {
            LengthUnit.Unit => Value,
            LengthUnit.Percent when float.IsFinite(whole) => whole * Value / 100,
            _ => null,
        };
}

public enum LengthUnit
{
    Unit,
    Percent,
    Auto,
}
