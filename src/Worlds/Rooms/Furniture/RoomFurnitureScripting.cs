/*
 * Connects furniture to the world's action scripts: actions use a piece or set its mode, an
 * expression reads the mode, and a dispatcher reacts to it. The actions that set a mode go through
 * SetMode, so a value that the piece doesn't have is ignored, and they mark the change as begun on
 * this device. It then reaches the expression and the observer through OnModeChanged.
 */
namespace Tesmira.Worlds;

/// <summary>Does what the piece is made for: switches it, changes its size, takes it in hand.</summary>
public sealed class RoomActionableTrigger : WorldAction
{
    [Authored]
    private readonly RoomFurniture _furniture;

    [Inject]
    private readonly EventLogger _eventLogger;

    protected override void OnInvokeAction(WorldActionArguments arguments)
    {
        // A piece that can't be tapped is neither used nor logged.
        if (_furniture.Owner.Get<IActionableFurniture>() is not { } actionable)
            return;
        actionable.InvokeAction();
        _eventLogger.Log(EventLogs.RoomFurnitureAction, _furniture.FurnitureId);
    }
}

public sealed class RoomFurnitureSetModeAction : WorldAction
{
    [Authored]
    private readonly RoomFurniture _roomFurniture;

    [Authored]
    private readonly WorldIntProperty _value = new();

    protected override void OnInvokeAction(WorldActionArguments arguments) =>
        _roomFurniture.SetMode(_value.GetValue(arguments.VariableContext), true);
}

public sealed class RoomFurnitureChangeAnimationStateAction : WorldAction
{
    [Authored]
    private readonly RoomFurnitureAnimationObject _animationRoomFurniture;

    [Authored]
    private readonly WorldIntProperty _state = new();

    /// <summary>
    /// After PreventModeSync, SetMode stores the value but doesn't move the animator.
    /// </summary>
    protected override void OnInvokeAction(WorldActionArguments arguments) =>
        _animationRoomFurniture.SetMode(_state.GetValue(arguments.VariableContext), true);
}

public sealed class RoomFurnitureGetModeExpression : WorldExpression<int>
{
    [Authored]
    private readonly RoomFurniture _roomFurniture;

    protected override IWorldValueSourceProvider[] Inputs => [];

    protected override int OnGetValue(IWorldVariableContext context) => _roomFurniture.Mode;

    /// <summary>
    /// The mode isn't among the Inputs, so its changes are reported here.
    /// </summary>
    protected override Observable<Unit> OnInputsChanged(IWorldVariableContext context) => _roomFurniture.OnModeChanged.AsUnitObservable();
}

/// <summary>Runs a chain of actions once it is allowed to, and then at every change of the piece's mode.</summary>
public sealed class RoomFurnitureObserver : WorldActionDispatcher
{
    [Authored]
    private readonly RoomFurniture _roomFurniture;

    [Authored]
    private readonly WorldAction _action;

    /// <summary>
    /// Prepend dispatches once on subscribing, before any change. The flag is ignored: a change
    /// from another device counts like a local one.
    /// </summary>
    protected override void OnInitialize() => _roomFurniture.OnModeChanged.Prepend(false).Subscribe(_ => Dispatch(_action)).AddTo(this);

    protected override void OnIsAllowedChanged(bool isAllowed) => Dispatch(_action);
}
