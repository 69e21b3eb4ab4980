/*
 * Makes the user's player get on or off ridable items, depending on the value of _ride. The base
 * class does the checks and sends the requests to the manager, while the subclasses only supply
 * Items, from a single item or from a list. OnUpdated watches the values on which
 * OnCanInvokeAction depends.
 */
namespace Tesmira.Worlds;

/// <summary>Lets the user's player get on the first free one of several items, or get off one of them.</summary>
public abstract class WorldRideAction : WorldAction
{
    [Authored]
    private readonly WorldBoolProperty _ride = new();

    [Inject]
    private readonly WorldRidableItemManager _ridableItemManager;

    protected abstract WorldListRidableItemProperty Items { get; }

    public override Observable<Unit> OnUpdated(WorldActionArguments arguments) =>
        Observable.Merge([
            _ridableItemManager.IsRideOn.AsUnitObservable(),
            .. Items.GetItems(arguments.VariableContext).Select(static item => item.IsLocking.AsUnitObservable()),
            _ride.OnValueChanged(arguments.VariableContext),
        ]);

    /// <summary>
    /// Getting on needs a player who isn't riding and a free item. Getting off needs a player on
    /// one of these very items, so the action can't end a ride on something else.
    /// </summary>
    protected override bool OnCanInvokeAction(WorldActionArguments arguments) =>
        arguments.ActionContext.FindMyPlayer() is { } me
        && (
            _ride.GetValue(arguments.VariableContext)
                ? me.RidableItem == null && Items.FindFree(arguments.VariableContext) is not null
                : me.RidableItem != null && Items.GetItems(arguments.VariableContext).Contains(me.RidableItem)
        );

    protected override void OnInvokeAction(WorldActionArguments arguments)
    {
        if (!_ride.GetValue(arguments.VariableContext))
            _ridableItemManager.RequestGetOff(immediate: false);
        else if (Items.FindFree(arguments.VariableContext) is { } item)
            _ridableItemManager.RequestRide(item);
    }
}

public sealed class WorldRidableItemAction : WorldRideAction
{
    [Authored]
    public WorldRidableItem RidableItem { get; private set; }

    /// <summary>
    /// Built on first use, when RidableItem has been filled in, and then kept. The list of one lets
    /// the base class treat both subclasses alike.
    /// </summary>
    protected override WorldListRidableItemProperty Items => field ??= new() { EmbeddedValue = [RidableItem] };
}

public sealed class WorldRidableItemRideListAction : WorldRideAction
{
    [Authored]
    private readonly WorldListRidableItemProperty _list = new();

    protected override WorldListRidableItemProperty Items => _list;
}
