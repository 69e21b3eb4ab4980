namespace Engine;

/// <summary>A switch.</summary>
public class Toggle : Control
{
    /// <summary>Setting it tells <see cref="Changed"/>.</summary>
    [Authored]
    public bool IsOn
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Shows while it is on.</summary>
    [Authored]
    public Graphic? Check { get; set; }

    [Authored]
    public ToggleGroup? Group
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>The present value, then every change.</summary>
    public Observable<bool> Changed => throw null!;

    public void SetWithoutNotice(bool isOn) => throw null!;
}

/// <summary>Keeps at most one of its toggles on.</summary>
public sealed class ToggleGroup : Component
{
    [Authored]
    public bool AllowNone { get; set; }

    /// <summary>The first that is on, or null.</summary>
    public Toggle? Selected => throw null!;
}
