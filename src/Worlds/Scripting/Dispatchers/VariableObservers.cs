namespace Tesmira.Worlds;

/// <summary>Runs a chain of actions at the start, when my role begins to allow it, and after every update of a variable or an expression.</summary>
public sealed class WorldVariableObserver : WorldActionDispatcher
{
    [Authored]
    private readonly WorldValueSourceProvider _variable;

    [Authored]
    private readonly WorldAction? _action;

    protected override void OnInitialize()
    {
        using (var scope = CreateVariableScope())
            _variable.OnValueChanged(scope.Context).Subscribe(_ => Dispatch(_action)).AddTo(this);
        Dispatch(_action);
    }

    protected override void OnIsAllowedChanged(bool isAllowed) => Dispatch(_action);
}

/// <summary>Runs actions when the value of a member with an avatar is created, updated or removed.</summary>
public sealed class WorldPersonalVariableObserver : WorldActionDispatcher
{
    [Authored]
    private readonly WorldPersonalVariableDefinition _definition;

    [Authored]
    private readonly WorldAssignablePlayerProperty _outPlayer = new();

    [Authored]
    private readonly WorldAction? _onCreated;

    [Authored]
    private readonly WorldAction? _onUpdated;

    [Authored]
    private readonly WorldAction? _onRemoved;

    protected override void OnInitialize()
    {
        _definition.OnCreated.Subscribe(memberId => Dispatch(_onCreated, memberId)).AddTo(this);
        _definition.OnValueChanged.Subscribe(memberId => Dispatch(_onUpdated, memberId)).AddTo(this);
        _definition.OnRemoved.Subscribe(memberId => Dispatch(_onRemoved, memberId)).AddTo(this);
    }

    private void Dispatch(WorldAction? action, int memberId)
    {
        if (!IsAllowed || ActionContext.FindPlayer(memberId) is not { } player)
            return;
        using var scope = CreateVariableScope();
        _outPlayer.SetValueIfAssignable(scope.Context, player);
        Core.Dispatch(action, scope.Context);
    }
}
