/*
 * Does vector arithmetic for world scripts: adding, subtracting, scaling, composing, and reading
 * or replacing single components. Operands are properties, and one that is left unset reads as
 * zero. They are listed in Inputs so that the base class can report their changes; the authored
 * switches and field choices are plain values without a source and stay out of it. Each result is
 * computed anew at every read.
 */
namespace Tesmira.Worlds;

public enum WorldVector3Field
{
    /// <summary>
    /// The numeric values serve as indices into the vector, so X, Y and Z must stay 0, 1 and 2.
    /// </summary>
    X,
    Y,
    Z,
}

public sealed class WorldVector3AddExpression : WorldExpression<Vector3>
{
    [Authored]
    private readonly WorldVector3Property _left = new();

    [Authored]
    private readonly WorldVector3Property _right = new();

    protected override IWorldValueSourceProvider[] Inputs => [_left, _right];

    protected override Vector3 OnGetValue(IWorldVariableContext context) => _left.GetValue(context) + _right.GetValue(context);
}

public sealed class WorldVector3SubtractExpression : WorldExpression<Vector3>
{
    [Authored]
    private readonly WorldVector3Property _left = new();

    [Authored]
    private readonly WorldVector3Property _right = new();

    protected override IWorldValueSourceProvider[] Inputs => [_left, _right];

    /// <summary>
    /// The order matters: (5, 0, 0) on the left and (2, 0, 0) on the right give (3, 0, 0).
    /// </summary>
    protected override Vector3 OnGetValue(IWorldVariableContext context) => _left.GetValue(context) - _right.GetValue(context);
}

public sealed class WorldVector3MultipleExpression : WorldExpression<Vector3>
{
    [Authored]
    private readonly WorldVector3Property _left = new();

    [Authored]
    private readonly WorldFloatProperty _right = new();

    protected override IWorldValueSourceProvider[] Inputs => [_left, _right];

    /// <summary>
    /// Scales all components by one number: (1, 2, 3) times 2 is (2, 4, 6). An unset factor is 0
    /// and makes the result zero.
    /// </summary>
    protected override Vector3 OnGetValue(IWorldVariableContext context) => _left.GetValue(context) * _right.GetValue(context);
}

public sealed class WorldVector3CreateExpression : WorldExpression<Vector3>
{
    [Authored]
    private readonly WorldFloatProperty _x = new();

    [Authored]
    private readonly WorldFloatProperty _y = new();

    [Authored]
    private readonly WorldFloatProperty _z = new();

    protected override IWorldValueSourceProvider[] Inputs => [_x, _y, _z];

    protected override Vector3 OnGetValue(IWorldVariableContext context) => new(_x.GetValue(context), _y.GetValue(context), _z.GetValue(context));
}

public sealed class WorldVector3GetFieldExpression : WorldExpression<float>
{
    [Authored]
    private readonly WorldVector3Property _vector3 = new();

    [Authored]
    private readonly WorldVector3Field _field;

    protected override IWorldValueSourceProvider[] Inputs => [_vector3];

    /// <summary>
    /// For (4, 5, 6), the field Y is index 1 and gives 5.
    /// </summary>
    protected override float OnGetValue(IWorldVariableContext context) => _vector3.GetValue(context)[(int)_field];
}

public sealed class WorldVector3ChangeFieldExpression : WorldExpression<Vector3>
{
    [Authored]
    private readonly WorldVector3Property _vector3 = new();

    [Authored]
    private readonly WorldFloatProperty _value = new();

    [Authored]
    private readonly WorldVector3Field _field;

    protected override IWorldValueSourceProvider[] Inputs => [_vector3, _value];

    /// <summary>
    /// WithElement returns a changed copy, so the source of the vector keeps its value. Setting Y
    /// of (4, 5, 6) to 9 gives (4, 9, 6).
    /// </summary>
    protected override Vector3 OnGetValue(IWorldVariableContext context) =>
        _vector3.GetValue(context).WithElement((int)_field, _value.GetValue(context));
}

public sealed class WorldVector3GetMagnitudeExpression : WorldExpression<float>
{
    [Authored]
    private readonly WorldVector3Property _vector3 = new();

    [Authored]
    private readonly bool _useSqrMagnitude;

    protected override IWorldValueSourceProvider[] Inputs => [_vector3];

    /// <summary>
    /// For (3, 4, 0) the length is 5 and the squared length 25. The squared form needs no square
    /// root, but has to be compared with a squared distance.
    /// </summary>
    protected override float OnGetValue(IWorldVariableContext context) =>
        _useSqrMagnitude ? _vector3.GetValue(context).LengthSquared() : _vector3.GetValue(context).Length();
}

/// <summary>A vector that is too short to have a direction becomes zero.</summary>
public sealed class WorldVector3NormalizeExpression : WorldExpression<Vector3>
{
    [Authored]
    private readonly WorldVector3Property _vector3 = new();

    protected override IWorldValueSourceProvider[] Inputs => [_vector3];

    /// <summary>
    /// The pattern keeps the vector in a local, so the input is evaluated once for both the test
    /// and the result. Dividing a zero vector by its length would give NaN; the limit prevents
    /// that. (0, 0, 0.5) becomes (0, 0, 1), while (0, 0, 0.000001) becomes zero.
    /// </summary>
    protected override Vector3 OnGetValue(IWorldVariableContext context) =>
        _vector3.GetValue(context) is var vector && vector.Length() > 1e-5f ? Vector3.Normalize(vector) : default;
}
