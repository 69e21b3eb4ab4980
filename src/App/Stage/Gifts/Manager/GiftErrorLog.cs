/*
 * Turns gift failures into host events, each time through SendGiftLoadErrorLog or, through
 * SendOnce, filtered by gift id.
 */
namespace Tesmira.Features;

/// <summary>Reports failed gifts to the host.</summary>
public sealed class GiftErrorLog(INativeInterfaceOutput host, SarnetMotionSyncService stream)
{
    private readonly HashSet<int> _isAlreadyLogged = [];

    public void SendGiftLoadErrorLog(int giftId, GiftLoadErrorType type, string error) =>
        host.SendEvent(NativeEventSystemEventLog.MakeGiftLoadError(giftId, type, stream.IsViewer, error));

    /// <summary>Once for each kind of gift, until <see cref="Clear"/>.</summary>
    public void SendOnce(int giftId, GiftLoadErrorType type, string error)
    {
        // Ids below 1 go unreported. The type doesn't count: once SendOnce has reported gift 7 as
        // Unknown, a Spawn error for 7 is dropped.
        if (giftId > 0 && _isAlreadyLogged.Add(giftId))
            SendGiftLoadErrorLog(giftId, type, error);
    }

    public void SendOnce(int giftId, GiftLoadErrorType type, Exception error) => SendOnce(giftId, type, $"{error.Message}\n{error.StackTrace}");

    /// <summary>
    /// LiveGifts calls this as a live begins, so repeated failures are reported afresh there.
    /// </summary>
    public void Clear() => _isAlreadyLogged.Clear();
}
