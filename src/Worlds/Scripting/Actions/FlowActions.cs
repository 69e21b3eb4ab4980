/*
 * Lets a script branch and loop by invoking other chains from within an action. WorldIfAction
 * picks one of two chains by its condition, both when asked whether it can run and when it runs.
 * WorldForEachAction holds the shared Loop, and its subclasses supply the list and the variable
 * that receives the item. After the inner chain returns, control goes back to the chain of the
 * outer action.
 */
namespace Tesmira.Worlds;

/// <summary>Runs one of two chains of actions and then continues. If the chosen one is missing or can't run, this action's chain ends here.</summary>
public sealed class WorldIfAction : WorldAction
{
    [Authored]
    private readonly WorldBoolProperty _condition = new();

    [Authored]
    private readonly WorldAction? _trueAction;

    [Authored]
    private readonly WorldAction? _falseAction;

    private CycleGuard _changesGuard;

    public override Observable<Unit> OnUpdated(WorldActionArguments arguments)
    {
        var none = Observable.Empty<Unit>();
        // A branch can lead back to this action. In such a cycle the inner question gets an empty
        // stream, which ends the recursion.
        return _changesGuard.Ask(
            () => Observable.Merge(_condition.OnValueChanged(arguments.VariableContext), Of(_trueAction), Of(_falseAction)),
            inCycle: none
        );

        Observable<Unit> Of(WorldAction? action) => action != null ? action.OnUpdated(arguments) : none;
    }

    protected override bool OnCanInvokeAction(WorldActionArguments arguments) => GetAction(arguments)?.CanInvokeAction(arguments) ?? false;

    protected override void OnInvokeAction(WorldActionArguments arguments) => GetAction(arguments)?.InvokeAction(arguments);

    /// <summary>
    /// Reads the condition afresh on each call, so the check and the run each go by its value at
    /// that moment.
    /// </summary>
    private WorldAction? GetAction(WorldActionArguments arguments) => _condition.GetValue(arguments.VariableContext) ? _trueAction : _falseAction;
}

/// <summary>Runs a chain of actions for each item, as long as it can run. Items that the chain adds are visited too.</summary>
public abstract class WorldForEachAction : WorldAction
{
    [Authored]
    private readonly WorldAction? _action;

    [Authored]
    private readonly WorldAssignableIntProperty _outIndex = new();

    protected void Loop<T>(WorldActionArguments arguments, IReadOnlyList<T> items, WorldAssignableProperty<T> outItem)
    {
        // Goes by index because the list can change while the chain runs, for example when a
        // player joins; a foreach over a List would then throw.
        for (var index = 0; index < items.Count; index++)
        {
            // Asked for each item, as the chain may change the answer. It also ends a list that
            // keeps growing: each pass spends at least two calls of the frame's budget, and once
            // that is used up the answer is false.
            if (_action == null || !_action.CanInvokeAction(arguments))
                return;

            var item = items[index];
            // Both outputs are optional, and are set before the chain runs so that it can read
            // them.
            _outIndex.SetValueIfAssignable(arguments.VariableContext, index);
            outItem.SetValueIfAssignable(arguments.VariableContext, item);
            _action.InvokeAction(arguments);
        }
    }
}

public sealed class WorldForEachCurrentPlayersAction : WorldForEachAction
{
    [Authored]
    private readonly WorldAssignablePlayerProperty _outPlayer = new();

    protected override void OnInvokeAction(WorldActionArguments arguments) =>
        Loop(arguments, arguments.ActionContext.GetCurrentPlayers(), _outPlayer);
}

public sealed class WorldListIntForEachAction : WorldForEachAction
{
    [Authored]
    private readonly WorldListIntProperty _list = new();

    [Authored]
    private readonly WorldAssignableIntProperty _outItem = new();

    protected override void OnInvokeAction(WorldActionArguments arguments) => Loop(arguments, _list.GetItems(arguments.VariableContext), _outItem);
}
