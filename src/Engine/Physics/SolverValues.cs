using System.Runtime.CompilerServices;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>The solver's own vectors and rotations have the same memory layout as ours.</summary>
internal static class SolverValues
{
    public static JVector ToSolver(this Vector3 value) => Unsafe.BitCast<Vector3, JVector>(value);

    public static Vector3 ToEngine(this JVector value) => Unsafe.BitCast<JVector, Vector3>(value);

    public static JQuaternion ToSolver(this Quaternion value) => Unsafe.BitCast<Quaternion, JQuaternion>(value);

    public static Quaternion ToEngine(this JQuaternion value) => Unsafe.BitCast<JQuaternion, Quaternion>(value);
}
