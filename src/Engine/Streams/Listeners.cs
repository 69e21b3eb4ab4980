namespace Engine;

/// <summary>
/// An observable that knows whether it has subscribers. Emitting allocates nothing. If it has a current value, each new
/// subscriber gets that first.
/// </summary>
internal sealed class Listeners<T>(Func<T>? current = null) : Observable<T>
{
    private Observer<T>[] _observers = [];

    public bool Any => _observers.Length > 0;

    public void Emit(T value)
    {
        foreach (var observer in _observers)
            observer.OnNext(value);
    }

    protected override IDisposable SubscribeCore(Observer<T> observer)
    {
        if (current is not null)
            observer.OnNext(current());
        _observers = [.. _observers, observer];
        return Disposable.Create(() => _observers = [.. _observers.Where(other => other != observer)]);
    }
}
