namespace Benchmarks;

/// <summary>The same with its picture, of which a renderer without a graphics card makes the most work.</summary>
public sealed class HomeDrawn : Home
{
    public override bool Draws => true;
}
