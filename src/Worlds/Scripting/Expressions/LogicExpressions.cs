/*
 * Evaluates conditions, and picks an int by one, from authored properties. Each OnGetValue reads
 * its properties through the caller's context and stores no result, so nested expressions are
 * evaluated again on every read. Inputs names the properties that an expression depends on and
 * must list each one that OnGetValue may read. All and Any share one loop and differ only in the
 * value that decides.
 */
namespace Tesmira.Worlds;

/// <summary>Reads its list in order, up to the first entry that decides.</summary>
public abstract class WorldBoolListExpression(bool deciding) : WorldExpression<bool>
{
    [Authored]
    private readonly WorldBoolProperty[] _list = [];

    protected override IWorldValueSourceProvider[] Inputs => _list;

    protected override Observable<Unit> OnInputsChanged(IWorldVariableContext context) => _list.MergeOnValueChanged(context);

    protected override bool OnGetValue(IWorldVariableContext context)
    {
        // Entries after the deciding one aren't read. For All over true, false, true, the second
        // entry gives false and the third is skipped.
        foreach (var entry in _list)
            if (entry.GetValue(context) == deciding)
                return deciding;
        // No entry has decided, which also covers an empty list: All then gives true and Any gives
        // false.
        return !deciding;
    }
}

public sealed class WorldAllExpression() : WorldBoolListExpression(deciding: false);

public sealed class WorldAnyExpression() : WorldBoolListExpression(deciding: true);

public sealed class WorldNotExpression : WorldExpression<bool>
{
    [Authored]
    private readonly WorldBoolProperty _value = new();

    protected override IWorldValueSourceProvider[] Inputs => [_value];

    protected override bool OnGetValue(IWorldVariableContext context) => !_value.GetValue(context);
}

public sealed class WorldCompareIntExpression : WorldExpression<bool>
{
    [Authored]
    private readonly WorldIntProperty _left = new();

    [Authored]
    private readonly WorldIntProperty _right = new();

    [Authored]
    private readonly WorldVariableCompareMethod _method;

    protected override IWorldValueSourceProvider[] Inputs => [_left, _right];

    protected override bool OnGetValue(IWorldVariableContext context) => _method.Compare(_left.GetValue(context), _right.GetValue(context));
}

/// <summary>Exact, without any tolerance.</summary>
public sealed class WorldCompareFloatExpression : WorldExpression<bool>
{
    [Authored]
    private readonly WorldFloatProperty _left = new();

    [Authored]
    private readonly WorldFloatProperty _right = new();

    [Authored]
    private readonly WorldVariableCompareMethod _method;

    protected override IWorldValueSourceProvider[] Inputs => [_left, _right];

    /// <summary>
    /// Equality rarely suits computed values: adding 0.1f ten times gives about 1.0000001, which
    /// doesn't equal 1.
    /// </summary>
    protected override bool OnGetValue(IWorldVariableContext context) => _method.Compare(_left.GetValue(context), _right.GetValue(context));
}

public sealed class WorldIfIntExpression : WorldExpression<int>
{
    [Authored]
    private readonly WorldBoolProperty _condition = new();

    [Authored]
    private readonly WorldIntProperty _trueValue = new();

    [Authored]
    private readonly WorldIntProperty _falseValue = new();

    protected override IWorldValueSourceProvider[] Inputs => [_condition, _trueValue, _falseValue];

    /// <summary>
    /// Picks the property first and then reads it, so the other branch isn't evaluated. Inputs
    /// still lists both, because the condition can select either.
    /// </summary>
    protected override int OnGetValue(IWorldVariableContext context) => (_condition.GetValue(context) ? _trueValue : _falseValue).GetValue(context);
}

/// <summary>Whether both are the same object, or both gone.</summary>
public sealed class WorldVantorObjectCompareExpression : WorldExpression<bool>
{
    [Authored]
    private readonly WorldVantorObjectProperty _left = new();

    [Authored]
    private readonly WorldVantorObjectProperty _right = new();

    protected override IWorldValueSourceProvider[] Inputs => [_left, _right];

    /// <summary>
    /// The rule for objects that are gone lies in the shared helper, so a change there also changes
    /// this result.
    /// </summary>
    protected override bool OnGetValue(IWorldVariableContext context) =>
        WorldValueTypeHelper<EngineObject>.Instance.Compare(_left.GetValue(context), _right.GetValue(context));
}

public sealed class WorldVantorObjectIsNullExpression : WorldExpression<bool>
{
    [Authored]
    private readonly WorldVantorObjectProperty _targetObject = new();

    protected override IWorldValueSourceProvider[] Inputs => [_targetObject];

    /// <summary>
    /// Uses == and not a null pattern, which would bypass any equality operator that the object's
    /// type defines.
    /// </summary>
    protected override bool OnGetValue(IWorldVariableContext context) => _targetObject.GetValue(context) == null;
}
