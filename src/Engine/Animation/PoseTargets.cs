namespace Engine;

/// <summary>Binds the tracks of clips to what they move below an object, with one slot for each target, and writes a mixed pose there.</summary>
internal sealed class PoseTargets(SceneObject root) : IPoseTargets
{
    private readonly Dictionary<TrackTarget, int> _known = [];
    private readonly List<PoseSlot> _slots = [];

    private int _treeVersion;
    private bool _complete = true;

    /// <summary>Whether clips may move and turn the root itself.</summary>
    public bool RootMotion { get; init; } = true;

    /// <summary>The regions of the objects, for the masks of layers. If null, every mask includes everything.</summary>
    public BodyRegions? Regions { get; init; }

    public Pose Pose { get; } = new();

    /// <summary>Returns true once if something was missing and the scene has changed since: then ask for the slots again.</summary>
    public bool ShouldSearchAgain()
    {
        if (_complete || _treeVersion == App.Scene.TreeVersion)
            return false;
        _complete = true;
        _treeVersion = App.Scene.TreeVersion;
        return true;
    }

    public int[] SlotsFor(AnimationClip clip, uint regions)
    {
        // The first clip of a body moves most of what others will move.
        _known.EnsureCapacity(clip.Tracks.Length);
        _slots.EnsureCapacity(clip.Tracks.Length);
        return Array.ConvertAll(clip.Tracks, track => SlotFor(track, regions));
    }

    public void Write()
    {
        for (var i = 0; i < _slots.Count; i++)
            if (_slots[i].Alive)
                _slots[i].Write(Pose, i);
            else
                _complete = false;
    }

    private int SlotFor(AnimationTrack track, uint regions)
    {
        var target = track.Target;
        var found = target.Object.Length == 0 ? root : root.Find(target.Object);
        if (found == null)
        {
            track.Source?.WarnOnce($"There is no object '{target.Object}' below '{root.Name}'.", root);
            NoteMissing();
            return -1;
        }

        if (found == root && !RootMotion && target.Kind is TrackKind.Position or TrackKind.Rotation)
            return -1;
        if (Regions != null && (regions >> (int)Regions.Of(found) & 1) == 0)
            return -1;
        var isKnown = _known.TryGetValue(target, out var slot);
        if (isKnown && _slots[slot].Alive)
        {
            _slots[slot].AddSprites(track);
            return slot;
        }
        if (PoseSlot.Find(target, found) is not { } made)
        {
            track.Source?.WarnOnce($"'{found.Name}' has no '{target.Member}' that a track could move.", root);
            NoteMissing();
            return -1;
        }

        made.AddSprites(track);
        if (isKnown)
        {
            _slots[slot] = made;
            return slot;
        }

        _slots.Add(made);
        slot = Pose.AddSlot(target.Kind);
        _known[target] = slot;
        return slot;
    }

    private void NoteMissing()
    {
        _complete = false;
        _treeVersion = App.Scene.TreeVersion;
    }
}
