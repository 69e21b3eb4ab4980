namespace Engine;

/// <summary>What a track animates, on the object with that name ("" is the player's own object).</summary>
internal readonly record struct TrackTarget(string Object, TrackKind Kind, string Member = "");

internal enum TrackKind
{
    Position,
    Rotation,
    Scale,

    /// <summary>The weight of a blend shape, 0 to 100; the member is its name.</summary>
    BlendShape,

    /// <summary>"Component.Member", or a member of the object itself.</summary>
    Member,

    /// <summary>A number or colour of the renderer's material; the member is its name.</summary>
    Material,

    Sprite,
}

internal enum KeyInterpolation
{
    /// <summary>A value holds until the next key.</summary>
    Step,

    Linear,

    /// <summary>Each key has three values: the tangent that arrives, the value, the tangent that leaves, in units a second.</summary>
    Cubic,
}

/// <summary>
/// The curve of one value. Every value is a vector of four, whatever it means, so that sampling and mixing are a few
/// vector instructions.
/// </summary>
internal sealed class AnimationTrack
{
    private readonly Vector4[] _values;
    private readonly KeyInterpolation _interpolation;
    private readonly bool _inDegrees;

    /// <param name="inDegrees">Rotations are three angles, which can make whole turns, instead of quaternions.</param>
    public AnimationTrack(
        TrackTarget target,
        KeyTimes times,
        Vector4[] values,
        KeyInterpolation interpolation = KeyInterpolation.Linear,
        bool inDegrees = false
    )
    {
        if (values.Length != times.Count * (interpolation == KeyInterpolation.Cubic ? 3 : 1))
            throw new ArgumentException($"The track of '{target.Object}' has {times.Count} times, but {values.Length} values.");
        Target = target;
        Times = times;
        _values = values;
        _interpolation = interpolation;
        _inDegrees = inDegrees;
        if (IsRotation && !inDegrees)
            TakeShortestPaths();
    }

    public TrackTarget Target { get; }

    public KeyTimes Times { get; }

    public bool IsRotation => Target.Kind == TrackKind.Rotation;

    /// <summary>For linear tracks: the ease with which each key is reached.</summary>
    public Ease[]? Eases { get; init; }

    /// <summary>For a sprite track: the sprites, by the numbers that are its values.</summary>
    public Dictionary<int, Sprite>? Sprites { get; init; }

    /// <summary>Where the track was written, for warnings. Null for the tracks of models, which may well name bones that a body lacks.</summary>
    public SourceLocation? Source { get; init; }

    /// <summary>Cubic keys for a curve that runs smoothly through the values, never beyond them, and rests at both ends.</summary>
    public static Vector4[] WithTangents(KeyTimes times, Vector4[] values)
    {
        var keys = new Vector4[values.Length * 3];
        for (var i = 0; i < values.Length; i++)
            keys[i * 3 + 1] = values[i];
        for (var i = 1; i < values.Length - 1; i++)
        {
            var tangent = Tangent((values[i] - values[i - 1]) / (times[i] - times[i - 1]), (values[i + 1] - values[i]) / (times[i + 1] - times[i]));
            keys[i * 3] = tangent;
            keys[i * 3 + 2] = tangent;
        }
        return keys;
    }

    /// <summary>The harmonic mean of the slopes on both sides; zero where their signs differ.</summary>
    private static Vector4 Tangent(Vector4 before, Vector4 after)
    {
        var product = before * after;
        return Vector4.ConditionalSelect(Vector4.GreaterThan(product, Vector4.Zero), 2 * product / (before + after), Vector4.Zero);
    }

    public Vector4 At(in KeySpot spot)
    {
        var value = _interpolation switch
        {
            KeyInterpolation.Step => _values[spot.Index],
            KeyInterpolation.Linear => spot.Fraction == 0
                ? _values[spot.Index]
                : Vector4.Lerp(_values[spot.Index], _values[spot.Index + 1], Eased(spot)),
            _ => Cubic(spot),
        };
        if (!IsRotation)
            return value;
        return _inDegrees ? Rotations.FromAngles(value.AsVector3()).AsVector4() : Vector4.Normalize(value);
    }

    private float Eased(in KeySpot spot) => Eases is null ? spot.Fraction : Eases[spot.Index + 1].At(spot.Fraction);

    private Vector4 Cubic(in KeySpot spot)
    {
        var key = spot.Index * 3;
        if (spot.Fraction == 0)
            return _values[key + 1];
        var t = spot.Fraction;
        var t2 = t * t;
        var t3 = t2 * t;
        return _values[key + 1] * (2 * t3 - 3 * t2 + 1)
            + _values[key + 2] * ((t3 - 2 * t2 + t) * spot.Seconds)
            + _values[key + 4] * (3 * t2 - 2 * t3)
            + _values[key + 3] * ((t3 - t2) * spot.Seconds);
    }

    /// <summary>A rotation and its negative are the same; between keys with unlike signs it would take the long way round.</summary>
    private void TakeShortestPaths()
    {
        var (size, middle) = _interpolation == KeyInterpolation.Cubic ? (3, 1) : (1, 0);
        for (var key = size; key < _values.Length; key += size)
        {
            if (Vector4.Dot(_values[key + middle], _values[key - size + middle]) >= 0)
                continue;
            for (var i = 0; i < size; i++)
                _values[key + i] = -_values[key + i];
        }
    }
}
