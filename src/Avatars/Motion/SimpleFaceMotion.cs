namespace Tesmira.Avatars;

/// <summary>A tracked face: where it is, how it is turned, and the weights of its expression by their tracking names.</summary>
public readonly record struct SimpleFaceMotion
{
    public static readonly SimpleFaceMotion Empty;

    public SimpleFaceMotion(Vector3 position, Quaternion rotation, IReadOnlyDictionary<string, float> dictionary)
    {
        IsValid = true;
        Position = position;
        Quaternion = rotation;
        Dictionary = dictionary;
    }

    /// <summary>False for <see cref="Empty"/>.</summary>
    public bool IsValid { get; }

    /// <summary>In the tracker's frame, where the neutral face is at zero.</summary>
    public Vector3 Position { get; }

    /// <summary>In the tracker's frame, where the neutral face is turned by 90 degrees about Z.</summary>
    public Quaternion Quaternion { get; }

    /// <summary>May contain only some of the names.</summary>
    public IReadOnlyDictionary<string, float>? Dictionary { get; }
}
