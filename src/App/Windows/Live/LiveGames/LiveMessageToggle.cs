namespace Tesmira.Features;

/// <summary>Hides the comments during a game. While they are hidden, it shows a mark when a new one arrives.</summary>
public sealed class LiveMessageToggle : Component
{
    /// <summary>One sprite for each <see cref="State"/>, in its order.</summary>
    [Authored]
    private readonly List<Sprite> _sprites = [];

    [Authored]
    private readonly Image _icon;

    private readonly ReactiveProperty<State> _state = new();

    public enum State
    {
        Show,
        Hide,
        NewMessageWithHide,
    }

    public State CurrentState => _state.Value;
    public Observable<State> OnChangeState => _state;

    public void SetState(State state)
    {
        _icon.Sprite = _sprites[(int)state];
        _state.Value = state;
    }

    protected override void OnCreate() =>
        Owner.Require<Button>().Clicked.Subscribe(_ => SetState(CurrentState == State.Show ? State.Hide : State.Show)).AddTo(this);
}
