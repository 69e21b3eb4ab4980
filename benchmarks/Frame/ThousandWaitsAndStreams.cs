namespace Benchmarks;

/// <summary>A thousand loops that wait for the next frame, and a thousand streams that emit every frame.</summary>
public sealed class ThousandWaitsAndStreams : Benchmark
{
    private int _count;

    public override void SetUp()
    {
        for (var i = 0; i < 1000; i++)
        {
            CountAsync().Forget();
            App.Frame.Each(Stage.Late).Subscribe(_ => _count++);
        }
    }

    private async Task CountAsync()
    {
        while (true)
        {
            await App.Frame.Next();
            _count++;
        }
    }
}
