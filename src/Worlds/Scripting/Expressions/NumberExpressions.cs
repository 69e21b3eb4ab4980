/*
 * Computes numbers from authored properties: arithmetic, clamping, conversion, random draws and
 * list reads. OnGetValue reads the inputs with the caller's context at each call and keeps
 * nothing, so two reads can differ if an input has changed. A new expression follows the same
 * pattern: properties as fields, all of them listed in Inputs, and the calculation in OnGetValue.
 */
namespace Tesmira.Worlds;

public sealed class WorldArithmeticIntExpression : WorldExpression<int>
{
    [Authored]
    private readonly WorldIntProperty _left = new();

    [Authored]
    private readonly WorldIntProperty _right = new();

    [Authored]
    private readonly WorldVariableArithmeticMethod _method;

    protected override IWorldValueSourceProvider[] Inputs => [_left, _right];

    /// <summary>
    /// Both operands are read, the left one first, whatever the method is.
    /// </summary>
    protected override int OnGetValue(IWorldVariableContext context) => _method.Calc(_left.GetValue(context), _right.GetValue(context));
}

public sealed class WorldArithmeticFloatExpression : WorldExpression<float>
{
    [Authored]
    private readonly WorldFloatProperty _left = new();

    [Authored]
    private readonly WorldFloatProperty _right = new();

    [Authored]
    private readonly WorldVariableArithmeticMethod _method;

    protected override IWorldValueSourceProvider[] Inputs => [_left, _right];

    protected override float OnGetValue(IWorldVariableContext context) => _method.Calc(_left.GetValue(context), _right.GetValue(context));
}

/// <summary>Also accepts a minimum above the maximum: the minimum is tested first.</summary>
public sealed class WorldClampIntExpression : WorldExpression<int>
{
    [Authored]
    private readonly WorldIntProperty _value = new();

    [Authored]
    private readonly WorldIntProperty _min = new();

    [Authored]
    private readonly WorldIntProperty _max = new();

    protected override IWorldValueSourceProvider[] Inputs => [_value, _min, _max];

    protected override int OnGetValue(IWorldVariableContext context)
    {
        // Kept in a local because it is used twice. A random input would otherwise be drawn again
        // between the test and the result.
        var value = _value.GetValue(context);
        var min = _min.GetValue(context);
        var max = _max.GetValue(context);
        // With a minimum of 5 and a maximum of 3, a value of 4 gives 5, while 6 gives 3.
        // Math.Clamp would throw for such bounds.
        return value < min ? min : Math.Min(value, max);
    }
}

/// <summary>The nearest integer; halves go to the even one.</summary>
public sealed class WorldConvertFloatToIntExpression : WorldExpression<int>
{
    [Authored]
    private readonly WorldFloatProperty _value = new();

    protected override IWorldValueSourceProvider[] Inputs => [_value];

    /// <summary>
    /// Rounds before the cast, which by itself would cut 2.7 down to 2. So 2.5 gives 2 and 3.5
    /// gives 4. The value has to fit into an int.
    /// </summary>
    protected override int OnGetValue(IWorldVariableContext context) => (int)MathF.Round(_value.GetValue(context));
}

public sealed class WorldConvertIntToFloatExpression : WorldExpression<float>
{
    [Authored]
    private readonly WorldIntProperty _value = new();

    protected override IWorldValueSourceProvider[] Inputs => [_value];

    /// <summary>
    /// A float holds whole numbers exactly only up to 16,777,216; the next one, 16,777,217, comes
    /// out as 16,777,216.
    /// </summary>
    protected override float OnGetValue(IWorldVariableContext context) => _value.GetValue(context);
}

/// <summary>From min to just below max, drawn again at every read.</summary>
public sealed class WorldGetRandomRangeExpression : WorldExpression<int>
{
    [Authored]
    private readonly WorldIntProperty _min = new();

    [Authored]
    private readonly WorldIntProperty _max = new();

    protected override IWorldValueSourceProvider[] Inputs => [_min, _max];

    /// <summary>
    /// A range from 1 to 4 gives 1, 2 or 3. Whoever needs the same number twice must store it, as a
    /// second read draws anew.
    /// </summary>
    protected override int OnGetValue(IWorldVariableContext context) => App.Random.Range(_min.GetValue(context), _max.GetValue(context));
}

public sealed class WorldListAnyGetCountExpression : WorldExpression<int>
{
    [Authored]
    private readonly WorldListAnyProperty _listValue = new();

    protected override IWorldValueSourceProvider[] Inputs => [_listValue];

    /// <summary>
    /// A property without a list source counts as an empty list.
    /// </summary>
    protected override int OnGetValue(IWorldVariableContext context) => _listValue.GetListSource()?.GetCount(context) ?? 0;
}

/// <summary>Zero outside the list.</summary>
public sealed class WorldListIntGetItemExpression : WorldExpression<int>
{
    [Authored]
    private readonly WorldListIntProperty _list = new();

    [Authored]
    private readonly WorldIntProperty _index = new();

    protected override IWorldValueSourceProvider[] Inputs => [_list, _index];

    /// <summary>
    /// The index is passed on as it is, and GetItem handles one outside the list. A result of 0 can
    /// therefore be a stored 0 or a missing item; only a comparison of the index with the list's
    /// count tells them apart.
    /// </summary>
    protected override int OnGetValue(IWorldVariableContext context) => _list.GetTypedListSource().GetItem(context, _index.GetValue(context));
}
