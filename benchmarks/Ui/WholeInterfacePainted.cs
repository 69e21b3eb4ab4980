namespace Benchmarks;

public sealed class WholeInterfacePainted : InterfaceBenchmark
{
    private bool _darker;

    public override void BeforeFrame()
    {
        _darker = !_darker;
        foreach (var image in Images)
            image.Color = image.Color with { B = _darker ? 0.4f : 0.5f };
        base.BeforeFrame();
    }
}
