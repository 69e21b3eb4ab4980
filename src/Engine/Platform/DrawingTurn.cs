namespace Engine;

/// <summary>
/// Lets offscreen apps, of which a process may run several, draw one at a time: Mesa's software renderer reads what all contexts of
/// the process draw, without a lock. The app that has waited longest is next, so that none waits for long.
/// </summary>
internal static class DrawingTurn
{
    private static readonly object Gate = new();
    private static long _nextTicket;
    private static long _currentTicket;

    [ThreadStatic]
    private static bool _isMine;

    /// <summary>Waits for this thread's turn, unless it already has it.</summary>
    public static void Take()
    {
        if (_isMine)
            return;
        lock (Gate)
        {
            var ticket = _nextTicket;
            _nextTicket++;
            while (ticket != _currentTicket)
                Monitor.Wait(Gate);
        }
        _isMine = true;
    }

    public static void End()
    {
        if (!_isMine)
            return;
        _isMine = false;
        lock (Gate)
        {
            _currentTicket++;
            Monitor.PulseAll(Gate);
        }
    }
}
