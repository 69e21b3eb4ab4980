namespace Engine;

/// <summary>A value between two ends, drawn as a filled bar with an optional handle.</summary>
public class Slider : Control
{
    [Authored]
    public float Min
    {
        get => throw null!;
        set => throw null!;
    }

    [Authored]
    public float Max
    {
        get => throw null!;
        set => throw null!;
    }

    [Authored]
    public bool WholeNumbers { get; set; }

    /// <summary>Kept between the ends; setting it tells <see cref="Changed"/>.</summary>
    [Authored]
    public float Value
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>The value as 0 to 1.</summary>
    public float Fraction
    {
        get => throw null!;
        set => throw null!;
    }

    [Authored]
    public bool Vertical { get; set; }

    [Authored]
    public SceneObject? FillRect { get; set; }

    [Authored]
    public SceneObject? Handle { get; set; }

    /// <summary>The present value, then every change.</summary>
    public Observable<float> Changed => throw null!;

    public void SetWithoutNotice(float value) => throw null!;
}
