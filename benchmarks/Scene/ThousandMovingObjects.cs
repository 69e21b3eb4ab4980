/*
 * Moves a hundred chains of ten nested objects in every frame, then reads each world position,
 * which depends on all the parents above it.
 */
namespace Benchmarks;

public sealed class ThousandMovingObjects : Benchmark
{
    public override void SetUp()
    {
        var parent = new SceneObject("parent");
        // Every tenth object has no parent and starts a new chain.
        for (var i = 0; i < 1000; i++)
            parent = new SceneObject("mover", i % 10 == 0 ? null : parent).Add<Mover>().Owner;
    }

    private sealed class Mover : Component
    {
        private float _seen;

        protected override void OnUpdate() => Owner.LocalPosition += Vector3.UnitX;

        protected override void OnLate() => _seen += Owner.Position.X;
    }
}
