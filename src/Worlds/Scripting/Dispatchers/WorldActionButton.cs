namespace Tesmira.Worlds;

/// <summary>A button that runs a chain of actions, and is only shown while the chain can run.</summary>
public sealed class WorldActionButton : WorldActionDispatcher
{
    [Authored]
    private readonly WorldAction? _action;

    /// <summary>Greys the button instead of hiding it.</summary>
    [Authored]
    private readonly bool _setInteractiveOnDisabled;

    [Authored]
    private readonly bool _disableGesture;

    [Inject]
    private readonly WorldGestureAdapterManager _gestureAdapterManager;

    /// <summary>Null for the button on its own object.</summary>
    [Authored]
    private Button? _button;

    public Button Button => _button != null ? _button : _button = Owner.Require<Button>();

    protected override void OnInitialize()
    {
        Button.Clicked.Subscribe(_ => Dispatch(_action)).AddTo(this);
        if (!_disableGesture)
            _gestureAdapterManager.Adapt(Button);
        if (_action == null)
            return;
        using (var scope = CreateVariableScope())
            _action.OnUpdated(new(ActionContext, scope.Context)).Subscribe(_ => UpdateButton()).AddTo(this);
        // The actions may need the user's player, who joins later.
        ActionContext.OnMyPlayerChanged.Subscribe(_ => UpdateButton()).AddTo(this);
    }

    protected override void OnIsAllowedChanged(bool isAllowed) => UpdateButton();

    private void UpdateButton()
    {
        using var scope = CreateVariableScope();
        var canRun = Core.CanInvokeAction(_action, scope.Context);
        if (_setInteractiveOnDisabled)
            Button.Interactable = canRun;
        else
            Button.Owner.Active = canRun;
    }
}
