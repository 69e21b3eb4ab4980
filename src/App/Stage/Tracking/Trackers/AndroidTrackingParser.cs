namespace Tesmira.Features;

/// <summary>Interpolates the host's tracking records, which come less often than frames. It stays one record behind the newest.</summary>
public sealed class AndroidTrackingParser
{
    private const int RawDataQueueMaxCount = 10;
    private const int AverageQueueSize = 5;

    /// <summary>In degrees. The expression of a face that is turned further is noisy, and is averaged over the time below.</summary>
    private const float ThresholdEulerYForSuppressBlur = 20;
    private const int SuppressBlurMilliseconds = 300;

    /// <summary>How long eyes must differ by <see cref="MinWinkDifference"/> before that counts as a wink.</summary>
    private const float WinkSeconds = 0.5f;
    private const float MinWinkDifference = 0.3f;

    /// <summary>In degrees. The wink of a face that is turned further does not count.</summary>
    private const float MaxWinkPitch = 10;

    private const float MaxWinkYaw = 15;
    private readonly List<TrackingData> _rawData = [];
    private readonly List<TrackingData> _frameData = [];
    private readonly ValueChangeTimeCalculator _calculator = new();
    private TrackingData? _latest;
    private TrackingData? _previous;
    private string _latestText = "";
    private float _winkElapse;
    private WinkType _winkType;

    private enum WinkType
    {
        None,
        Left,
        Right,
    }

    /// <summary>Call it once a frame with the host's newest text. Null during the first frames, and for a text that isn't a record.</summary>
    public TrackingData? GenerateEachFrameTrackingData(string? text)
    {
        if (GetLerpRawDataForEachFrame(text) is not { } data)
            return null;
        Enqueue(_frameData, data, AverageQueueSize);
        return _frameData.Count < AverageQueueSize ? null : TrackingData.CustomAverage(_frameData);
    }

    private static void Enqueue(List<TrackingData> queue, TrackingData data, int max)
    {
        if (queue.Count == max)
            queue.RemoveAt(0);
        queue.Add(data);
    }

    private TrackingData? GetLerpRawDataForEachFrame(string? text)
    {
        _calculator.ElapseTimeFromDataChange += App.Time.Delta;
        if (text == _latestText && _previous is { } previous)
            return TrackingData.Lerp(previous, _latest!.Value, _calculator.GetTimeRatioFromValueChange());
        if (TrackingData.Parse(text) is not { } data)
            return null;
        Enqueue(_rawData, data, RawDataQueueMaxCount);
        if (Math.Abs(data.RawEulerY) > ThresholdEulerYForSuppressBlur && _calculator.ValueChangeAverageTime is > 0 and var interval)
            data = TrackingData.PartsAverage(_rawData, (int)(SuppressBlurMilliseconds / interval));
        _latestText = text!;
        _previous = _latest;
        _latest = data with { Eyes = FixEyeData(data) };
        _calculator.CalculateValueChangeAverageTime();
        return _previous;
    }

    /// <summary>Both eyes follow the more open one, unless a face that looks ahead has winked for a while.</summary>
    private Vector2 FixEyeData(TrackingData data)
    {
        var left = data.Eyes.X;
        var right = data.Eyes.Y;
        // When the eyes are alike again, the timer runs back twice as fast.
        var pace = Math.Abs(left - right) < MinWinkDifference ? -2 : 1;
        _winkElapse = Math.Clamp(_winkElapse + pace * App.Time.Delta, 0, WinkSeconds);
        if (_winkElapse < WinkSeconds)
            _winkType = WinkType.None;
        else if (_winkType == WinkType.None)
            _winkType = left < right ? WinkType.Left : WinkType.Right;
        if (Math.Abs(data.Euler.X) > MaxWinkPitch || Math.Abs(data.RawEulerY) > MaxWinkYaw)
            _winkElapse = 0;
        return _winkElapse < WinkSeconds ? new Vector2(Math.Max(left, right))
            : _winkType == WinkType.Left ? Vector2.UnitY
            : Vector2.UnitX;
    }
}
