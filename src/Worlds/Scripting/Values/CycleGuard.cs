namespace Tesmira.Worlds;

/// <summary>Ends a question that leads back to who was asked. Reading values has the call budget for that; asking for change streams has not.</summary>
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
