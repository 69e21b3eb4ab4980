/*
 * Drops fifty spheres and fifty boxes, in turn, onto a floor whose top lies at height 0.
 */
namespace Benchmarks;

public sealed class HundredFallingBodies : Benchmark
{
    public override void SetUp()
    {
        new SceneObject("floor") { Position = new Vector3(0, -0.5f, 0) }
            .Add<BoxCollider>()
            .Size = new Vector3(20, 1, 20);
        for (var i = 0; i < 100; i++)
        {
            // Ten by ten places, 0.7 apart, each body 0.2 higher than the last: body 23 starts at
            // (2.1, 5.6, 1.4).
            var body = new SceneObject("body") { Position = new Vector3(i % 10 * 0.7f, 1 + i * 0.2f, i / 10 * 0.7f) };
            if (i % 2 == 0)
                body.Add<SphereCollider>().Radius = 0.25f;
            else
                body.Add<BoxCollider>().Size = new Vector3(0.5f);
            body.Add<RigidBody>();
        }
    }
}
