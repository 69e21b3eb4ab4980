/*
 * Builds, blends and takes apart rotations for world scripts. Each expression reads its properties
 * when it is read itself, hands them to the quaternion functions and returns the result without
 * storing it. The base class reports changes through Inputs, so a property that OnGetValue reads
 * has to be listed there as well.
 */
namespace Tesmira.Worlds;

public sealed class WorldQuaternionFromEulerAnglesExpression : WorldExpression<Quaternion>
{
    [Authored]
    private readonly WorldVector3Property _eulerAngles = new();

    protected override IWorldValueSourceProvider[] Inputs => [_eulerAngles];

    protected override Quaternion OnGetValue(IWorldVariableContext context) => Rotations.FromAngles(_eulerAngles.GetValue(context));
}

/// <summary>In degrees from 0 to 360.</summary>
public sealed class WorldQuaternionGetEulerAnglesExpression : WorldExpression<Vector3>
{
    [Authored]
    private readonly WorldQuaternionProperty _quaternion = new();

    protected override IWorldValueSourceProvider[] Inputs => [_quaternion];

    protected override Vector3 OnGetValue(IWorldVariableContext context) => _quaternion.GetValue(context).ToAngles();
}

public sealed class WorldQuaternionLerpExpression : WorldExpression<Quaternion>
{
    [Authored]
    private readonly WorldQuaternionProperty _a = new();

    [Authored]
    private readonly WorldQuaternionProperty _b = new();

    [Authored]
    private readonly WorldFloatProperty _t = new();

    [Authored]
    private readonly bool _useSlerp;

    protected override IWorldValueSourceProvider[] Inputs => [_a, _b, _t];

    protected override Quaternion OnGetValue(IWorldVariableContext context)
    {
        var a = _a.GetValue(context);
        var b = _b.GetValue(context);
        // Keeps the blend between the two rotations: 1.5 becomes 1 and gives b, -0.25 becomes 0
        // and gives a.
        var t = Math.Clamp(_t.GetValue(context), 0, 1);
        // Slerp turns at a constant rate, while Lerp blends the components and normalizes. A
        // quarter of the way from 0 to 90 degrees, Slerp gives 22.5 degrees and Lerp about 21.6.
        return _useSlerp ? Quaternion.Slerp(a, b, t) : Quaternion.Lerp(a, b, t);
    }
}

public sealed class WorldQuaternionLookRotationExpression : WorldExpression<Quaternion>
{
    [Authored]
    private readonly WorldVector3Property _forward = new();

    /// <summary>
    /// The Y axis is up unless the author writes another constant. A bound parameter or reference
    /// takes precedence over it.
    /// </summary>
    [Authored]
    private readonly WorldVector3Property _upwards = new() { EmbeddedValue = Vector3.UnitY };

    protected override IWorldValueSourceProvider[] Inputs => [_forward, _upwards];

    protected override Quaternion OnGetValue(IWorldVariableContext context) => Rotations.Look(_forward.GetValue(context), _upwards.GetValue(context));
}
