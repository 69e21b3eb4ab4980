namespace Tesmira.Worlds;

/// <summary>Says which field of a replicated variable carries a value. Objects and lists have none.</summary>
public enum WorldPrimitiveType
{
    Int,
    Bool,
    Float,
    String,
    Vector3 = 100,
    Quaternion,
    Other = 9999,
}

/// <summary>The tag of a script's value type, and when two of its values count as the same.</summary>
public sealed class WorldValueTypeHelper<T>(WorldPrimitiveType type, Func<T?, T?, bool> comparer)
{
    public static readonly WorldValueTypeHelper<T> Instance =
        For<int>(WorldPrimitiveType.Int, static (a, b) => a == b)
        ?? For<bool>(WorldPrimitiveType.Bool, static (a, b) => a == b)
        ?? For<float>(WorldPrimitiveType.Float, static (a, b) => MathF.Abs(a - b) < float.Epsilon)
        ?? For<string>(WorldPrimitiveType.String, static (a, b) => a == b)
        // A hundredth of a millimetre, and a sixth of a degree.
        ?? For<Vector3>(WorldPrimitiveType.Vector3, static (a, b) => Vector3.DistanceSquared(a, b) < 1e-10f)
        ?? For<Quaternion>(WorldPrimitiveType.Quaternion, static (a, b) => Quaternion.Dot(a, b) > 0.999999f)
        ?? new(WorldPrimitiveType.Other, typeof(T).IsAssignableTo(typeof(EngineObject)) ? IsSameObject : EqualityComparer<T>.Default.Equals);

    public WorldPrimitiveType GetPrimitiveType() => type;

    public bool Compare(T? a, T? b) => comparer(a, b);

    private static WorldValueTypeHelper<T>? For<TExact>(WorldPrimitiveType type, Func<TExact?, TExact?, bool> comparer) =>
        typeof(T) == typeof(TExact) ? new(type, (Func<T?, T?, bool>)(object)comparer) : null;

    /// <summary>A destroyed object equals null.</summary>
    private static bool IsSameObject(T? a, T? b) => a as EngineObject == null ? b as EngineObject == null : ReferenceEquals(a, b);
}
