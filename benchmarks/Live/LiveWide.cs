namespace Benchmarks;

/// <summary>A live, drawn in a window as wide as a desktop screen. To be compared with <see cref="HomeWide"/>.</summary>
public sealed class LiveWide : OnAir
{
    public override bool Draws => true;

    public override void SetUp()
    {
        base.SetUp();
        App.Screen.Follow(new Vector2(1600, 900));
    }
}
