namespace Engine;

/// <summary>
/// Mixes clips into one value for each slot. Layers are added from the front to the back: a slot that those in front cover completely is not even
/// sampled further back. A slot that no clip moves stays untouched.
/// </summary>
internal sealed class Pose
{
    private Vector4[] _sums = [];
    private TrackKind[] _kinds = [];

    /// <summary>For each slot, the weight that is left for layers further back; 1 while nothing has moved it.</summary>
    private float[] _weightLeft = [];

    /// <summary>The number of the crossfade in which the arriving clip moved the slot.</summary>
    private int[] _arrived = [];
    private int _crossfade;

    public int Count { get; private set; }

    public int AddSlot(TrackKind kind)
    {
        if (Count == _sums.Length)
        {
            var size = Math.Max(16, Count * 2);
            Array.Resize(ref _sums, size);
            Array.Resize(ref _kinds, size);
            Array.Resize(ref _weightLeft, size);
            Array.Resize(ref _arrived, size);
        }

        _kinds[Count] = kind;
        _weightLeft[Count] = 1;
        return Count++;
    }

    public void Clear()
    {
        _sums.AsSpan(0, Count).Clear();
        _weightLeft.AsSpan(0, Count).Fill(1);
    }

    /// <summary>Adds a clip behind what is there.</summary>
    public void Add(in PosePart part, float weight)
    {
        var spot = default(KeySpot);
        for (var i = 0; i < part.Slots.Length; i++)
            if (part.Slots[i] is >= 0 and var slot && _weightLeft[slot] > 0)
                Mix(slot, part.Sample(i, ref spot), weight);
    }

    /// <summary>
    /// Adds a layer that goes from one clip to another. Where only one of them has a curve, the other lets through what lies
    /// behind the layer.
    /// </summary>
    public void Add(in PosePart leaving, in PosePart arriving, float progress, float weight)
    {
        _crossfade++;
        var spot = default(KeySpot);
        for (var i = 0; i < arriving.Slots.Length; i++)
        {
            if (arriving.Slots[i] is not (>= 0 and var slot) || _weightLeft[slot] <= 0)
                continue;
            Mix(slot, arriving.Sample(i, ref spot), weight * progress);
            _arrived[slot] = _crossfade;
        }

        spot = default;
        for (var i = 0; i < leaving.Slots.Length; i++)
        {
            if (leaving.Slots[i] is not (>= 0 and var slot) || _weightLeft[slot] <= 0)
                continue;
            // The arriving clip has already taken its share of the slot, so the rest counts for more of what is left.
            var rest = weight * (1 - progress);
            Mix(slot, leaving.Sample(i, ref spot), _arrived[slot] == _crossfade ? rest / (1 - weight * progress) : rest);
        }
    }

    /// <summary>How much of the slot the clips have decided, 0 to 1.</summary>
    public float Covered(int slot) => 1 - _weightLeft[slot];

    /// <summary>The slot's value; the weight that the clips have left goes to the value behind.</summary>
    public Vector4 Over(int slot, Vector4 behind)
    {
        if (_weightLeft[slot] > 0)
            Mix(slot, behind, 1);
        return _kinds[slot] == TrackKind.Rotation ? Vector4.Normalize(_sums[slot]) : _sums[slot];
    }

    /// <summary>Sprites cannot be mixed, so this is the sprite of the clip with the largest share. X is its number, W that share.</summary>
    public Vector4 Strongest(int slot) => _sums[slot];

    private void Mix(int slot, Vector4 value, float weight)
    {
        var share = _weightLeft[slot] * weight;
        // A quaternion and its negative are the same rotation, but only those of like signs can be added.
        if (_kinds[slot] == TrackKind.Rotation && Vector4.Dot(_sums[slot], value) < 0)
            share = -share;
        if (_kinds[slot] != TrackKind.Sprite)
            _sums[slot] += value * share;
        else if (share > _sums[slot].W)
            _sums[slot] = value with { W = share };
        _weightLeft[slot] = weight >= 1 ? 0 : _weightLeft[slot] * (1 - weight);
    }
}

/// <summary>A clip at a moment, with the slot of each of its tracks; -1 leaves one out.</summary>
internal readonly record struct PosePart(AnimationTrack[] Tracks, int[] Slots, float Seconds)
{
    public static readonly PosePart Empty = new([], [], 0);

    /// <summary>The value of a track. Its neighbours mostly have the same times, so the spot is looked up once.</summary>
    public Vector4 Sample(int track, ref KeySpot spot)
    {
        if (!ReferenceEquals(spot.Times, Tracks[track].Times))
            spot = Tracks[track].Times.Find(Seconds);
        return Tracks[track].At(spot);
    }
}
