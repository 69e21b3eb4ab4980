namespace Tesmira.Avatars;

/// <summary>
/// Makes the bust move as one soft body: the outer bones turn part of the inner ones' swing back, and both sides keep in
/// step. Runs right after the character's springs.
/// </summary>
public sealed class BreastShaker : Component
{
    /// <summary>How much of the average swing each side adopts.</summary>
    private const float SyncRate = 0.8f;

    private readonly List<(SceneObject Inner, float RestAngle)> _inner = [];
    private readonly List<Outer> _outer = [];

    /// <summary>How much of the inner bones' swing the outer ones turn back.</summary>
    public float AngleScale { get; set; } = 0.5f;

    /// <summary>Right after the <see cref="SpringManager"/>, whose swing it evens out.</summary>
    protected override int LateOrder => 21;

    protected override void OnCreate()
    {
        foreach (var (inner, outer) in new[] { (Bone.LeftBreast1, Bone.LeftBreast2), (Bone.RightBreast1, Bone.RightBreast2) })
            if (Owner.Find(inner) is { } first && Owner.Find(outer) is { } second)
            {
                _inner.Add((first, first.LocalAngles.Z));
                _outer.Add(new Outer(second, first, first.Parent!));
            }
    }

    protected override void OnLate()
    {
        foreach (var outer in _outer)
            outer.CounterRotate(AngleScale);
        SyncAngle();
    }

    private void SyncAngle()
    {
        if (_inner.Count == 0)
            return;
        var common = 0f;
        foreach (var (inner, rest) in _inner)
            common += Rotations.Difference(rest, inner.LocalAngles.Z) / _inner.Count;
        foreach (var (inner, rest) in _inner)
            inner.LocalAngles = inner.LocalAngles with { Z = rest + common * SyncRate };
    }

    /// <summary>An outer bone with what it rests on.</summary>
    private sealed class Outer(SceneObject bone, SceneObject inner, SceneObject chest)
    {
        private readonly Vector3 _restDirection = Vector3.Transform(
            Vector3.Normalize(bone.Position - inner.Position),
            Quaternion.Inverse(chest.Rotation)
        );
        private readonly Quaternion _restRotation = bone.LocalRotation;

        public void CounterRotate(float share)
        {
            var now = Vector3.Normalize(bone.Position - inner.Position);
            var back = Rotations.Between(now, Vector3.Transform(_restDirection, chest.Rotation));
            bone.Rotation = Quaternion.Slerp(Quaternion.Identity, back, share) * inner.Rotation * _restRotation;
        }
    }
}
