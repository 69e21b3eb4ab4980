namespace Tesmira.Worlds;

/// <summary>Decides whether a dispatcher runs on this device, and runs its chains. An error is logged and ends only its own chain.</summary>
public sealed class WorldActionDispatcherCore
{
    private readonly ReactiveProperty<bool> _isAllowed = new();
    private readonly WorldActionContext _actionContext;
    private readonly Component _dispatcher;

    /// <param name="restriction">The roles in which my player may run it.</param>
    public WorldActionDispatcherCore(Component dispatcher, WorldActionContext actionContext, WorldActionPlayerRole restriction)
    {
        _dispatcher = dispatcher;
        _actionContext = actionContext;
        actionContext.OnMyPlayerChanged.Subscribe(_ => _isAllowed.Value = restriction.IsAllowed(actionContext.FindMyPlayer())).AddTo(dispatcher);
    }

    public ReadOnlyReactiveProperty<bool> IsAllowed => _isAllowed;

    /// <param name="force">Ignores the restriction.</param>
    public bool CanInvokeAction(WorldAction? action, IWorldVariableContext context, bool force = false)
    {
        try
        {
            return (force || _isAllowed.Value) && action != null && action.CanInvokeAction(new(_actionContext, context));
        }
        catch (Exception error)
        {
            Report(error);
            return false;
        }
    }

    /// <summary>Runs the chain if it can run.</summary>
    public void Dispatch(WorldAction? action, IWorldVariableContext context, bool force = false)
    {
        try
        {
            if (CanInvokeAction(action, context, force))
                action!.InvokeAction(new(_actionContext, context));
        }
        catch (Exception error)
        {
            Report(error);
        }
    }

    /// <summary>For an event that a player has caused. If both restrictions allow it, the outputs are written even if the chain cannot run.</summary>
    public void Dispatch(
        WorldAction? action,
        WorldActionTriggerPlayerRestriction restriction,
        (WorldAssignablePlayerProperty Out, WorldPlayer Value) player,
        (WorldAssignableBoolProperty Out, bool Value) flag
    )
    {
        if (!_isAllowed.Value || !restriction.IsAllowed(_actionContext.FindMyPlayer(), player.Value))
            return;
        using var scope = _actionContext.CreateScope();
        flag.Out.SetValueIfAssignable(scope.Context, flag.Value);
        player.Out.SetValueIfAssignable(scope.Context, player.Value);
        Dispatch(action, scope.Context);
    }

    private void Report(Exception error) => App.Log.Error(WorldActionException.At(_dispatcher, error), _dispatcher);
}

/// <summary>Waits for one kind of event and then runs a chain of actions. Every device has its own and decides for itself.</summary>
public abstract class WorldActionDispatcher : Component
{
    [Authored]
    private readonly WorldActionPlayerRole _restriction = WorldActionPlayerRole.All;

    /// <summary>The author's note.</summary>
    [Authored]
    public string Memo { get; set; } = "";

    public bool IsAllowed => Core.IsAllowed.CurrentValue;

    [Inject]
    protected WorldActionContext ActionContext { get; private set; }

    protected WorldActionDispatcherCore Core { get; private set; } = null!;

    protected sealed override void OnCreate()
    {
        Core = new(this, ActionContext, _restriction);
        OnInitialize();
        Core.IsAllowed.Skip(1).Subscribe(OnIsAllowedChanged).AddTo(this);
    }

    protected virtual void OnInitialize() { }

    protected virtual void OnIsAllowedChanged(bool isAllowed) { }

    protected WorldVariableContextScope CreateVariableScope() => ActionContext.CreateScope();

    /// <summary>Runs the chain in a scope of its own, if it can run.</summary>
    protected void Dispatch(WorldAction? action)
    {
        using var scope = CreateVariableScope();
        Core.Dispatch(action, scope.Context);
    }
}

/// <summary>Runs once, when its object wakes.</summary>
public sealed class WorldGameObjectEventDispatcher : WorldActionDispatcher
{
    [Authored]
    private readonly WorldAction? _onAwake;

    protected override void OnInitialize() => Dispatch(_onAwake);
}
