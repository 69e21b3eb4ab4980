namespace Engine;

/// <summary>What one player knows about one track: its target, whether it is muted, and its output while it has one.</summary>
internal sealed class TrackBinding(TimelineTrack track, SceneObject player)
{
    private TrackOutput? _output;
    private SceneObject? _outputTarget;
    private EngineObject? _target;
    private bool _isBound;
    private int _searchedVersion = -1;

    public TimelineTrack Track => track;

    public bool Muted
    {
        get;
        set
        {
            field = value;
            if (value)
                Drop(revert: true);
        }
    } = track.Header.Muted;

    /// <summary>What code has bound, else the object that the file names.</summary>
    public EngineObject? Target
    {
        get
        {
            if (!_isBound && _target == null && _searchedVersion != App.Scene.TreeVersion)
            {
                _target = track.DefaultTarget(player);
                _searchedVersion = App.Scene.TreeVersion;
            }
            return _target;
        }
    }

    /// <summary>The output on the current target, remade when that has changed. Null while the track is muted or has nothing to play on.</summary>
    public TrackOutput? FindOutput()
    {
        if (Muted)
            return null;
        var target = ObjectOf(Target);
        if (target == null)
            Drop(revert: false);
        else if (!ReferenceEquals(target, _outputTarget))
        {
            _output = track.OutputOn(target, player);
            _outputTarget = target;
        }
        return _output;
    }

    /// <param name="revert">Whether to take back what the track has shown on the old target. After a finished run, that is to stay.</param>
    public void Bind(EngineObject? target, bool revert)
    {
        if (!ReferenceEquals(ObjectOf(target), _outputTarget))
            Drop(revert);
        _target = target;
        _isBound = true;
    }

    public void Release() => _output?.Release();

    private static SceneObject? ObjectOf(EngineObject? target) =>
        target == null ? null
        : target is Component component ? component.Owner
        : target as SceneObject;

    private void Drop(bool revert)
    {
        if (revert && _outputTarget != null)
            _output?.Revert();
        else
            Release();
        _output = null;
        _outputTarget = null;
    }
}
