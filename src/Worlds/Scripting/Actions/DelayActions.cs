/*
 * Starts a chain later without holding up the chain that asks for it. OnInvokeAction launches
 * RunLaterAsync, which notes the parameters, a run number and the version, and then waits in the
 * subclass's DelayAsync. After the wait it opens a scope with the noted parameters and invokes the
 * delayed chain if nothing has cancelled it. The subclasses differ only in how they wait: by
 * seconds or by frames.
 */
namespace Tesmira.Worlds;

/// <summary>Runs another chain of actions after a delay, with the current parameters. Its own chain continues at once.</summary>
public abstract class WorldDelayActionBase : WorldAction
{
    [Authored]
    private readonly WorldAction? _delayedAction;

    [Authored]
    private readonly bool _useFixedUpdate;

    /// <summary>Changing this value cancels the actions that are still waiting.</summary>
    [Authored]
    private readonly WorldIntProperty _delayVersion = new();

    /// <summary>
    /// When set, only the latest start fires: if run 2 begins while run 1 waits, run 1 finds the
    /// counter at 2 and drops out.
    /// </summary>
    [Authored]
    private readonly bool _cancelPreviousAction;

    private int _internalDelayVersion;

    /// <summary>
    /// Also asked again after the wait, because the delayed action may have become unable to run by
    /// then.
    /// </summary>
    protected override bool OnCanInvokeAction(WorldActionArguments arguments) => _delayedAction != null && _delayedAction.CanInvokeAction(arguments);

    protected override void OnInvokeAction(WorldActionArguments arguments) => RunLaterAsync(arguments).Forget();

    /// <summary>Must not complete before the next pass of the stage.</summary>
    protected abstract Task DelayAsync(WorldActionArguments arguments, Stage stage, CancellationToken cancellationToken);

    private async Task RunLaterAsync(WorldActionArguments arguments)
    {
        try
        {
            var context = arguments.VariableContext;
            // Must happen before the await, because the caller's scope is closed once the chain
            // that started this has ended.
            var captured = arguments.ActionContext.CaptureActionParameter();
            var run = ++_internalDelayVersion;
            var version = _delayVersion.GetValue(context);
            await DelayAsync(arguments, _useFixedUpdate ? Stage.Fixed : Stage.Update, Lifetime);
            // Opened before the checks, since they may read parameters too. It stays open until
            // the delayed chain has returned.
            using var scope = arguments.ActionContext.CreateScope(captured);
            if (
                (!_cancelPreviousAction || run == _internalDelayVersion)
                && version == _delayVersion.GetValue(context)
                && OnCanInvokeAction(arguments)
            )
                _delayedAction!.InvokeAction(arguments);
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            // Nobody awaits this task, so an error would otherwise go unreported. Cancellation
            // through Lifetime is no error and isn't logged.
            App.Log.Error(WorldActionException.At(this, error), this);
        }
    }
}

public sealed class WorldDelayAction : WorldDelayActionBase
{
    [Authored]
    private readonly WorldFloatProperty _delaySeconds = new();

    protected override async Task DelayAsync(WorldActionArguments arguments, Stage stage, CancellationToken cancellationToken)
    {
        var delaySeconds = _delaySeconds.GetValue(arguments.VariableContext);
        // The exception ends up in the log of RunLaterAsync; the delayed chain is dropped, but the
        // outer one continues.
        ArgumentOutOfRangeException.ThrowIfLessThan(delaySeconds, 0);
        var end = App.Time.Now + delaySeconds;
        // Waits before it compares, so even a delay of 0 takes one pass. With an end at 10.5,
        // passes at 10.3 and 10.6 make it finish at 10.6.
        do await App.Frame.Next(stage, cancellationToken);
        while (App.Time.Now < end);
    }
}

public sealed class WorldDelayFrameAction : WorldDelayActionBase
{
    [Authored]
    private readonly WorldIntProperty _delayFrame = new();

    protected override async Task DelayAsync(WorldActionArguments arguments, Stage stage, CancellationToken cancellationToken)
    {
        var delayFrame = _delayFrame.GetValue(arguments.VariableContext);
        ArgumentOutOfRangeException.ThrowIfNegative(delayFrame);
        // A delay of 0 waits for the next frame too.
        for (var frame = 0; frame < Math.Max(1, delayFrame); frame++)
            await App.Frame.Next(stage, cancellationToken);
    }
}
