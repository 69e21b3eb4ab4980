namespace Tesmira.Worlds;

/// <summary>A gate, or a plate to step on: a tap on its trigger leads the user's avatar there.</summary>
public sealed class WalkTarget : Component
{
    /// <summary>Where it leads instead, as a poster to the film that it announces.</summary>
    [Authored]
    private readonly SceneObject? _leadsTo;

    public SceneObject Place => _leadsTo != null ? _leadsTo : Owner;
}
