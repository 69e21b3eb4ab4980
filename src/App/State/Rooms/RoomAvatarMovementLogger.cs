/*
 * Record adds up the steps, and the constructor hands the logger a function that reads the sum, so
 * Log needs to pass no amount.
 */
namespace Tesmira.Features;

/// <summary>Sums how far the avatar walks in a room, for analytics.</summary>
public sealed class RoomAvatarMovementLogger
{
    private const float MinStep = 1e-4f;

    private readonly EventLogger _eventLogger;
    private float _amountMoved;

    public RoomAvatarMovementLogger(EventLogger eventLogger)
    {
        _eventLogger = eventLogger;
        eventLogger.Environment.SetValue(EventEnvironmentValues.AmountMoved, GetAmountMoved);
    }

    public float GetAmountMoved() => _amountMoved;

    /// <summary>
    /// Steps below MinStep, negative ones and NaN add nothing.
    /// </summary>
    public void Record(float amountMoved) => _amountMoved += amountMoved >= MinStep ? amountMoved : 0;

    public void Reset() => _amountMoved = 0;

    public void Log(bool needReset)
    {
        // Has to come before Reset, or the sum would already be zero.
        _eventLogger.Log(EventLogs.AmountMovedInRoom);
        if (needReset)
            Reset();
    }
}
