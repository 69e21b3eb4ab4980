namespace Benchmarks;

/// <summary>A looping timeline with every kind of track, whose fountain keeps 2,000 particles in the air.</summary>
public sealed class TimelineWithTwoThousandParticles : Benchmark
{
    public override bool Draws => true;

    public override void SetUp() => App.Assets.Load<ObjectTemplate>("Fountain")!.Create();
}
