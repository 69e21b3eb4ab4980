namespace Tesmira.Core;

/// <summary>The frame rate of the last five frames.</summary>
public sealed class FpsCalculator
{
    private const int MaxCount = 5;

    private int _totalCounter;
    private float _totalDeltaTime;

    public int Fps { get; set; }

    /// <summary>Counts until the result is disposed.</summary>
    public IDisposable Start() => App.Frame.Each(Stage.Update).Subscribe(_ => Count());

    private void Count()
    {
        _totalDeltaTime += App.Time.Delta;
        _totalCounter++;
        if (_totalCounter == MaxCount)
        {
            Fps = (int)MathF.Round(MaxCount / _totalDeltaTime);
            _totalCounter = 0;
            _totalDeltaTime = 0;
        }
    }
}
