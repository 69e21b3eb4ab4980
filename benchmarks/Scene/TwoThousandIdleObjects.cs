/*
 * Makes 100 groups of 19 parts, 2000 objects with the groups themselves, whose components override
 * nothing.
 */
namespace Benchmarks;

public sealed class TwoThousandIdleObjects : Benchmark
{
    public override void SetUp()
    {
        for (var i = 0; i < 100; i++)
        {
            var group = new SceneObject($"group {i}");
            for (var j = 1; j < 20; j++)
                new SceneObject($"part {j}", group).Add<Idle>();
        }
    }

    private sealed class Idle : Component;
}
