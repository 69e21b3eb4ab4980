namespace Tesmira.Worlds;

/// <summary>Ends the recursion when sources refer to each other in a cycle. Reads are limited by the call budget, change streams are not.</summary>
internal struct CycleGuard
{
    private bool _isAsking;

    public T Ask<T>(Func<T> question, T inCycle)
    {
        if (_isAsking)
            return inCycle;
        _isAsking = true;
        try
        {
            return question();
        }
        finally
        {
            _isAsking = false;
        }
    }
}
