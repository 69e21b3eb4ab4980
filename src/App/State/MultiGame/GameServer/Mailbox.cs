namespace Tesmira.Features;

/// <summary>A stream with one receiver, the latest to subscribe. Values posted while there is none are kept for the next one.</summary>
internal sealed class Mailbox<T> : Observable<T>
{
    private readonly Queue<T> _undelivered = new();
    private Observer<T>? _receiver;

    public void Post(T value)
    {
        _undelivered.Enqueue(value);
        Deliver();
    }

    public void Clear() => _undelivered.Clear();

    protected override IDisposable SubscribeCore(Observer<T> observer)
    {
        _receiver = observer;
        Deliver();
        return Disposable.Empty;
    }

    private void Deliver()
    {
        while (_receiver is { IsDisposed: false } receiver && _undelivered.TryDequeue(out var value))
            receiver.OnNext(value);
    }
}
