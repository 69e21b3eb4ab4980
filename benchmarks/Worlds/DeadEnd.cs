using Tesmira.Worlds;

namespace Benchmarks;

/// <summary>
/// Looks for the way from the park's middle into the closed star garden, which no way leads to: the longest search that a tap can cause. It may take 4 ms
/// more than <see cref="World"/>.
/// </summary>
public sealed class DeadEnd : World
{
    private static readonly Vector3 Start = new(0, 0, -4);
    private static readonly Vector3 Goal = new(4.8f, 0, -7);

    private WalkingRoute? _route;

    protected override int Members => 1;

    public override void BeforeFrame()
    {
        _route ??= new(App.Scene.GetAll<WorldPlayer>().First());
        _route.Find(Start, Goal);
    }
}
