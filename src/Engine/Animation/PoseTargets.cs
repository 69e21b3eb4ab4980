namespace Engine;

/// <summary>Binds the tracks of clips to what they move below an object, each once, and writes a mixed pose there.</summary>
internal sealed class PoseTargets(SceneObject root) : IPoseTargets
{
    private readonly Dictionary<TrackTarget, int> _known = [];
    private readonly List<PoseSlot> _slots = [];

    /// <summary>Whether clips may move and turn the root itself.</summary>
    public bool RootMotion { get; init; } = true;

    /// <summary>Says which region an object belongs to; null covers everything by every mask.</summary>
    public BodyRegions? Regions { get; init; }

    public Pose Pose { get; } = new();

    /// <summary>False when something that was bound is gone, or something was looked for in vain.</summary>
    public bool Complete { get; private set; } = true;

    public int[] SlotsFor(AnimationClip clip, uint regions) => Array.ConvertAll(clip.Tracks, track => SlotFor(track.Target, regions));

    public void Write()
    {
        for (var i = 0; i < _slots.Count; i++)
            if (_slots[i].Alive)
                _slots[i].Write(Pose, i);
            else
                Complete = false;
    }

    private int SlotFor(TrackTarget target, uint regions)
    {
        var found = target.Object.Length == 0 ? root : root.Find(target.Object);
        if (found == null)
        {
            Complete = false;
            return -1;
        }

        if (found == root && !RootMotion && target.Kind is TrackKind.Position or TrackKind.Rotation)
            return -1;
        if (Regions != null && (regions >> (int)Regions.Of(found) & 1) == 0)
            return -1;
        if (_known.TryGetValue(target, out var slot))
            return slot;
        if (PoseSlot.Find(target, found) is not { } made)
        {
            Complete = false;
            return -1;
        }

        _slots.Add(made);
        return _known[target] = Pose.AddSlot(target.Kind == TrackKind.Rotation);
    }
}
