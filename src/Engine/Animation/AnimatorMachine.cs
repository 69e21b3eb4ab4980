namespace Engine;

/// <summary>A running controller: advances its layers and mixes what they show into a pose. It knows no scene object.</summary>
internal sealed class AnimatorMachine
{
    private readonly AnimatorController _controller;
    private readonly LayerPlayer[] _layers;
    private int _version = -1;

    public AnimatorMachine(AnimatorController controller)
    {
        _controller = controller;
        _layers = [.. controller.Rules.Layers.Select(layer => new LayerPlayer(layer))];
        Parameters = new AnimatorParameters(controller.Rules);
        UpdateClips();
    }

    public AnimatorParameters Parameters { get; }

    /// <summary>The clip events that visible layers have passed since the list was last cleared.</summary>
    public List<ClipEvent> Events { get; } = [];

    public int LayerCount => _layers.Length;

    public int LayerIndex(string name)
    {
        for (var i = 0; i < _layers.Length; i++)
            if (_controller.Rules.Layers[i].Name == name)
                return i;
        return -1;
    }

    /// <summary>The first layer always has full weight.</summary>
    public float GetWeight(int layer) => layer == 0 ? 1 : _layers[layer].Weight;

    public void SetWeight(int layer, float weight) => _layers[layer].Weight = Math.Clamp(weight, 0, 1);

    public bool Play(NameHash state, int layer, float normalizedTime) => _layers[layer].Play(state, normalizedTime);

    /// <summary>Every layer begins again in its first state; parameters and weights stay.</summary>
    public void Restart()
    {
        foreach (var layer in _layers)
            layer.Play(layer.States[0].Rule.Path, 0);
    }

    public bool InTransition(int layer) => _layers[layer].InTransition;

    public AnimatorState State(int layer)
    {
        UpdateClips();
        return _layers[layer].Current.Describe(Parameters.Values);
    }

    public void Advance(float seconds)
    {
        UpdateClips();
        for (var i = 0; i < _layers.Length; i++)
            _layers[i].Advance(seconds, Parameters, GetWeight(i) > 0 ? Events : null);
    }

    public void Fill(Pose pose, IPoseTargets targets)
    {
        UpdateClips();
        pose.Clear();
        for (var i = _layers.Length - 1; i >= 0; i--)
            if (GetWeight(i) is > 0 and var weight)
                _layers[i].AddTo(pose, targets, weight);
    }

    /// <summary>Looks for the animated objects again, after the body has changed.</summary>
    public void ForgetSlots()
    {
        foreach (var layer in _layers)
        foreach (var state in layer.States)
            state.ForgetSlots();
    }

    private void UpdateClips()
    {
        if (_controller.Version == _version)
            return;
        _version = _controller.Version;
        foreach (var layer in _layers)
        foreach (var state in layer.States)
            state.Take(_controller.ClipOf(state.Rule.Clip));
    }
}
