namespace Tesmira.Worlds;

public readonly record struct WorldActionArguments(WorldActionContext ActionContext, IWorldVariableContext VariableContext);

public sealed class WorldActionException(string message, Exception? inner = null) : Exception(message, inner)
{
    /// <summary>Adds to an error where in the scene the script has failed, for its author.</summary>
    internal static WorldActionException At(Component source, Exception error) =>
        new($"{source.GetType().Name} on {PathOf(source.Owner)}: {error.Message}", error);

    private static string PathOf(SceneObject source) => source.Parent is { } parent ? $"{PathOf(parent)}/{source.Name}" : source.Name;
}

/// <summary>One step of a script. It changes this device only, unless it calls something that is synchronized.</summary>
public abstract class WorldAction : Component
{
    [Authored]
    private WorldAction? _nextAction;

    private bool _isNextKnown;

    /// <summary>The author's note.</summary>
    [Authored]
    public string Memo { get; set; } = "";

    /// <summary>The action that its template names; otherwise the next action on the same object.</summary>
    public WorldAction? NextAction
    {
        get
        {
            if (!_isNextKnown)
            {
                if (_nextAction == null)
                    _nextAction = FindFollowing();
                _isNextKnown = true;
            }
            return _nextAction;
        }
    }

    public bool CanInvokeAction(WorldActionArguments arguments) => arguments.ActionContext.VerifyMethodCall() && OnCanInvokeAction(arguments);

    /// <summary>Runs this action and its chain up to the first that can't run. Check <see cref="CanInvokeAction"/> before.</summary>
    public void InvokeAction(WorldActionArguments arguments)
    {
        for (var action = this; ; action = action.NextAction)
        {
            action.InvokeActionWithoutNextAction(arguments);
            if (action.NextAction is not { Alive: true } next || !next.CanInvokeAction(arguments) || next == action)
                return;
        }
    }

    public void InvokeActionWithoutNextAction(WorldActionArguments arguments)
    {
        try
        {
            if (arguments.ActionContext.VerifyMethodCall())
                OnInvokeAction(arguments);
        }
        catch (Exception error) when (error is not WorldActionException)
        {
            throw WorldActionException.At(this, error);
        }
    }

    /// <summary>Emits when it may have become able or unable to run.</summary>
    public virtual Observable<Unit> OnUpdated(WorldActionArguments arguments) => Observable.Empty<Unit>();

    protected virtual bool OnCanInvokeAction(WorldActionArguments arguments) => true;

    protected abstract void OnInvokeAction(WorldActionArguments arguments);

    private WorldAction? FindFollowing() => Owner.GetAll<WorldAction>().SkipWhile(action => action != this).ElementAtOrDefault(1);
}
