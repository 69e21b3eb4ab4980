/*
 * Looks up the blending function for a type once and keeps it in a static field per type, so tween
 * steps need no type checks.
 */
namespace Engine;

/// <summary>Interpolates between two values of a type.</summary>
internal static class Interpolation<T>
{
    /// <summary>
    /// An unsupported T throws on first access, wrapped in a TypeInitializationException.
    /// </summary>
    public static readonly Func<T, T, float, T> Between = (Func<T, T, float, T>)Interpolation.Of(typeof(T));
}

internal static class Interpolation
{
    /// <summary>
    /// Each delegate's type must match the cast in Between. The float one doesn't clamp: 0 to 10 at
    /// 1.1 gives 11.
    /// </summary>
    public static Delegate Of(Type type) =>
        type == typeof(float) ? static (float from, float to, float part) => from * (1 - part) + to * part
        : type == typeof(Vector2) ? (Func<Vector2, Vector2, float, Vector2>)Vector2.Lerp
        : type == typeof(Vector3) ? (Func<Vector3, Vector3, float, Vector3>)Vector3.Lerp
        : type == typeof(Quaternion) ? (Func<Quaternion, Quaternion, float, Quaternion>)Quaternion.Slerp
        : type == typeof(Color) ? (Func<Color, Color, float, Color>)Color.Lerp
        : throw new NotSupportedException($"A tween leads float, Vector2, Vector3, Quaternion or Color, not {type.Name}.");
}
