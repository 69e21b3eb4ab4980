/*
 * Declares the classes that the XML of the template tests names, each shaped to bring out one
 * behaviour of loading or checking. Nullable types mark references that may be missing, initial
 * values show what an absent attribute leaves alone, and the Needs attributes state what a
 * component expects around it.
 */
namespace Engine.Tests;

// Components that the template tests name in their files.

public class Lamp : Component
{
    [Authored]
    public float Power { get; set; } = 1;

    [Authored]
    public Color Tint { get; set; }

    [Authored]
    public string Title { get; set; } = "";
}

/// <summary>
/// Derives from Lamp, so it can fill a Lamp reference and take the place of a Lamp when templates
/// are merged.
/// </summary>
public sealed class NightLamp : Lamp
{
    [Authored]
    public bool Dimmed { get; set; }
}

public sealed class Room : Component
{
    /// <summary>
    /// Not nullable, so a template must supply it. Without an attribute, a Lamp is looked for on an
    /// object "CeilingLamp" below, the name of the field without its underscore.
    /// </summary>
    [Authored]
    private readonly Lamp _ceilingLamp;

    [Authored]
    private readonly SceneObject? _door;

    [Authored]
    private readonly List<Seat> _seats = [];

    /// <summary>
    /// Without an attribute it gathers the lamps of the objects called "Spot" below.
    /// </summary>
    [Authored]
    public IReadOnlyList<Lamp> Spot { get; set; } = [];

    [Authored]
    public Tariff? Tariff { get; set; }

    [Authored]
    public ObjectTemplate? Guest { get; set; }

    [Authored]
    public Lamp? Spare { get; set; }

    [Authored]
    public uint Visitors { get; set; }

    public Lamp CeilingLamp => _ceilingLamp;
    public SceneObject? Door => _door;
    public IReadOnlyList<Seat> Seats => _seats;
}

public sealed class Seat
{
    [Authored]
    public Vector3 Position { get; set; }

    [Authored]
    public SceneObject? Cushion { get; set; }
}

public sealed class Tariff : DataAsset
{
    [Authored]
    public int[] Prices { get; set; } = [];

    [Authored]
    public Curve Rise { get; set; } = new();

    [Authored]
    public Tariff? Next { get; set; }
}

[Needs(typeof(Lamp))]
[Needs("Plug", typeof(Lamp))]
[Needs(typeof(Element), StyleClasses = ["Bright", "Dark"])]
[Needs(typeof(Animator), States = ["On", "Broken"], Triggers = ["Press", "Kick"])]
public sealed class Switch : Component
{
    [Authored(Count = 2)]
    public int[] Positions { get; set; } = [];

    /// <summary>
    /// Must have as many items as Positions, whatever that count is.
    /// </summary>
    [Authored(SameCountAs = nameof(Positions))]
    public string[] Labels { get; set; } = [];
}

/// <summary>
/// The setter throws, so a test can see how a failing assignment is reported.
/// </summary>
public sealed class Unsteady : Component
{
    [Authored]
    public float Height
    {
        get => 1;
        set => throw new InvalidOperationException("It would fall.");
    }
}

/// <summary>
/// Two classes with the same short name make "Twin" ambiguous in a template.
/// </summary>
public static class OneHouse
{
    public sealed class Twin : Component;
}

public static class OtherHouse
{
    public sealed class Twin : Component;
}
