namespace Benchmarks;

/// <summary>Home in a window as wide as a desktop screen, which shows more of the scene at both sides.</summary>
public sealed class HomeWide : Home
{
    public override bool Draws => true;

    public override void SetUp()
    {
        base.SetUp();
        App.Screen.Follow(new Vector2(1600, 900));
    }
}
