/*
 * Runs the states of one animation layer and adds the result to a pose. Advance comes before
 * AddTo: it may start a transition and moves the clip times on, and AddTo then mixes the clips at
 * those times. While _next is set, both states play and fade into each other; otherwise _current
 * plays alone. Play drops a running transition.
 */
namespace Engine;

/// <summary>One layer of a running controller: the state it is in and the one it is changing to.</summary>
internal sealed class LayerPlayer
{
    private readonly AnimatorLayer _rule;
    private readonly StatePlayer[] _states;
    private StatePlayer _current;
    private StatePlayer? _next;
    /// <summary>
    /// In seconds, and above 0 whenever _next is set, because StartTransition swaps at once when
    /// there is no length. AddTo divides by it.
    /// </summary>
    private float _transitionLength;
    private float _transitionTime;

    public LayerPlayer(AnimatorLayer rule)
    {
        _rule = rule;
        _states = [.. rule.States.Select(state => new StatePlayer(state))];
        _current = _states[0];
        Weight = rule.Weight;
    }

    public float Weight { get; set; }

    public bool InTransition => _next != null;

    public StatePlayer Current => _current;

    public ReadOnlySpan<StatePlayer> States => _states;

    /// <summary>Enters the state at once; false when the layer does not have it.</summary>
    public bool Play(NameHash state, float normalizedTime)
    {
        foreach (var player in _states)
        {
            if (player.Rule.Name != state && player.Rule.Path != state)
                continue;
            _current = player;
            _next = null;
            player.Time = normalizedTime;
            return true;
        }

        return false;
    }

    public void Advance(float seconds, AnimatorParameters parameters, List<ClipEvent>? events)
    {
        if (_next == null)
            StartTransition(parameters);
        _current.Advance(seconds, parameters.Values, events);
        if (_next == null)
            return;
        _next.Advance(seconds, parameters.Values, events);
        _transitionTime += seconds;
        // With a length of 0.25 s and steps of 0.1 s, the third step reaches 0.3 s and drops the
        // old state, so AddTo gets a fraction below 1.
        if (_transitionTime >= _transitionLength)
        {
            _current = _next;
            _next = null;
        }
    }

    /// <summary>Adds the layer's clips behind the layers that are already in the pose.</summary>
    public void AddTo(Pose pose, IPoseTargets targets, float weight)
    {
        var part = _current.PartOf(targets, _rule.Regions);
        if (_next != null)
            pose.Add(part, _next.PartOf(targets, _rule.Regions), _transitionTime / _transitionLength, weight);
        else if (part.Slots.Length > 0)
            pose.Add(part, weight);
    }

    /// <summary>Takes the first transition whose conditions hold.</summary>
    private void StartTransition(AnimatorParameters parameters)
    {
        for (var i = 0; i < _rule.Transitions.Count; i++)
        {
            var transition = _rule.Transitions[i];
            var goal = _states[transition.To];
            // A negative From fits every current state except the goal itself; an explicit From
            // may lead back to its own state.
            if (transition.From < 0 ? goal == _current : _states[transition.From] != _current)
                continue;
            // After counts repetitions: 0.75 of a 2 s clip at speed 1 is 1.5 s. Take is not called
            // before that.
            if (_current.Progress(parameters.Values) < transition.After || !parameters.Take(transition.Conditions))
                continue;
            goal.Begin(parameters.Values);
            _transitionLength = transition.Seconds;
            _transitionTime = 0;
            // A state has only one time, which Begin has just reset, so it cannot fade into itself
            // and restarts instead.
            if (transition.Seconds > 0 && goal != _current)
                _next = goal;
            else
                _current = goal;
            return;
        }
    }
}
