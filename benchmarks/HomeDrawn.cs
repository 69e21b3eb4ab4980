namespace Benchmarks;

/// <summary>Home, drawn: without a graphics card that is most of the work.</summary>
public sealed class HomeDrawn : Home
{
    public override bool Draws => true;
}
