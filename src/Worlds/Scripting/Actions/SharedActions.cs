/*
 * Lets a script change a synchronized state, fade a transition, or equip and remove a prop. Each
 * action turns its authored settings into one request to a trigger, a transition or a manager. The
 * state and prop actions act for the user's own player and send nothing while that player has no
 * live member.
 */
namespace Tesmira.Worlds;

/// <summary>Requests, on behalf of my player, another state of an object that all devices share.</summary>
public sealed class WorldSyncStateChangeAction : WorldAction
{
    [Authored]
    private readonly WorldSyncStateChangeManualTrigger _trigger;

    [Authored]
    private readonly WorldIntProperty _stateCode = new();

    /// <summary>
    /// Without a live member, or if the trigger refuses this one, the chain ends before this
    /// action.
    /// </summary>
    protected override bool OnCanInvokeAction(WorldActionArguments arguments) =>
        arguments.ActionContext.FindMyPlayer().LiveMember is { } me && _trigger.CanChangeState(me);

    protected override void OnInvokeAction(WorldActionArguments arguments)
    {
        if (arguments.ActionContext.FindMyPlayer().LiveMember is { } me)
            _trigger.ChangeState(me, (byte)_stateCode.GetValue(arguments.VariableContext));
    }
}

public sealed class WorldTransitionAction : WorldAction
{
    public const float DefaultDurationSeconds = 1;

    [Authored]
    private readonly WorldTransitionSync _transition;

    [Authored]
    private readonly float _durationSeconds = DefaultDurationSeconds;

    [Authored]
    private readonly Order _mode;

    public enum Order
    {
        FadeIn,
        FadeOut,
    }

    protected override void OnInvokeAction(WorldActionArguments arguments)
    {
        // A duration of zero or less is replaced by the default of one second.
        var duration = _durationSeconds > 0 ? _durationSeconds : DefaultDurationSeconds;
        if (_mode == Order.FadeIn)
            _transition.FadeIn(duration);
        else
            _transition.FadeOut(duration);
    }
}

/// <summary>Hands my player one of the current theme's props, or takes it away.</summary>
public sealed class WorldPropAction : WorldAction
{
    [Authored]
    private readonly int _worldPropIndex;

    [Authored]
    private readonly WorldBoolProperty _equip = new();

    [Inject]
    private readonly WorldThemeManager _themeManager;

    [Inject]
    private readonly WorldPropManager _worldPropManager;

    /// <summary>
    /// The cast to uint rejects negative indexes with the same comparison: -1 becomes 4294967295,
    /// which is beyond any count. A missing theme or list gives -1 too.
    /// </summary>
    private int WorldPropId =>
        _themeManager.CurrentTheme.CurrentValue?.WorldPropIds is { } ids && (uint)_worldPropIndex < ids.Count ? ids[_worldPropIndex] : -1;

    /// <summary>
    /// Applies to taking a prop away as well, although that request doesn't use the id.
    /// </summary>
    protected override bool OnCanInvokeAction(WorldActionArguments arguments) => WorldPropId >= 0;

    protected override void OnInvokeAction(WorldActionArguments arguments)
    {
        // The check above doesn't look at the player, so this case is handled here; the chain goes
        // on.
        if (arguments.ActionContext.FindMyPlayer().LiveMember is not { } me)
            return;
        if (_equip.GetValue(arguments.VariableContext))
            _worldPropManager.RequestEquipProp(me, WorldPropId);
        else
            _worldPropManager.RequestRemoveEquipProp(me);
    }
}
