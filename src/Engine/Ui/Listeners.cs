/*
 * Keeps its observers in an array that subscribing and unsubscribing replace instead of editing,
 * so Emit finishes its loop over the array it began with, even if an observer unsubscribes
 * meanwhile.
 */
namespace Engine;

/// <summary>A stream that knows whether anybody listens. Emitting allocates nothing.</summary>
internal sealed class Listeners<T> : Observable<T>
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
        _observers = [.. _observers, observer];
        return Disposable.Create(() => _observers = [.. _observers.Where(other => other != observer)]);
    }
}
