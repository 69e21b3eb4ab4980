/*
 * Changes script lists, or reads an item from them, as steps of a chain. The Any actions work on
 * boxed values through GetListSource, and do nothing if there is no source or no value. The Int
 * actions use the typed source and pass plain ints. In both groups the list and the operands are
 * looked up at each run, so an action follows whatever its properties refer to at that time.
 */
namespace Tesmira.Worlds;

public sealed class WorldListAnyAddAction : WorldAction
{
    [Authored]
    private readonly WorldListAnyProperty _list = new();

    [Authored]
    private readonly WorldAnyProperty _item = new();

    protected override void OnInvokeAction(WorldActionArguments arguments)
    {
        // An empty value is never added. The result of TryAddItem is ignored, so the chain
        // continues whether or not the list took the item.
        if (_item.GetBoxedValue(arguments.VariableContext) is { } item)
            _list.GetListSource()?.TryAddItem(arguments.VariableContext, item);
    }
}

public sealed class WorldListAnyRemoveAction : WorldAction
{
    [Authored]
    private readonly WorldListAnyProperty _list = new();

    [Authored]
    private readonly WorldAnyProperty _item = new();

    protected override void OnInvokeAction(WorldActionArguments arguments)
    {
        // Whether something was removed is not reported to the script; the chain continues either
        // way.
        if (_item.GetBoxedValue(arguments.VariableContext) is { } item)
            _list.GetListSource()?.TryRemove(arguments.VariableContext, item, out _);
    }
}

/// <summary>An index outside the list changes nothing.</summary>
public sealed class WorldListAnyGetAndAssignAction : WorldAction
{
    [Authored]
    private readonly WorldListAnyProperty _listValue = new();

    [Authored]
    private readonly WorldIntProperty _index = new();

    [Authored]
    private readonly WorldAnyProperty _outItem = new();

    protected override void OnInvokeAction(WorldActionArguments arguments)
    {
        // The output is written only after a successful read, so otherwise it keeps its earlier
        // value. In a list of three items, index 2 gives the last one and index 3 leaves the
        // output alone.
        if (
            _listValue.GetListSource() is { } list
            && list.TryGetItem(arguments.VariableContext, _index.GetValue(arguments.VariableContext), out var item)
        )
            _outItem.TrySetBoxedValue(arguments.VariableContext, item, out _);
    }
}

public sealed class WorldListIntAddAction : WorldAction
{
    [Authored]
    private readonly WorldListIntProperty _list = new();

    [Authored]
    private readonly WorldIntProperty _item = new();

    protected override void OnInvokeAction(WorldActionArguments arguments) =>
        _list.GetTypedListSource().AddItem(arguments.VariableContext, _item.GetValue(arguments.VariableContext));
}

public sealed class WorldListIntRemoveAction : WorldAction
{
    [Authored]
    private readonly WorldListIntProperty _list = new();

    [Authored]
    private readonly WorldIntProperty _item = new();

    protected override void OnInvokeAction(WorldActionArguments arguments) =>
        _list.GetTypedListSource().RemoveItem(arguments.VariableContext, _item.GetValue(arguments.VariableContext));
}
