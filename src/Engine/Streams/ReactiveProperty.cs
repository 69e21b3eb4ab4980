/// <summary>
/// A value that notifies its subscribers of each change, before the changing call returns. All of them get all values in order, even if a
/// handler changes the value, or does so while it subscribes: the library's own property loses such a handler, and gives others the older
/// value last.
/// </summary>
/// <remarks>It is in no namespace, so every project finds it before the library's.</remarks>
/// <param name="equalityComparer">With null, setting the same value again notifies the subscribers too.</param>
public sealed class ReactiveProperty<T>(T value, IEqualityComparer<T>? equalityComparer) : ReadOnlyReactiveProperty<T>
{
    private readonly List<Observer<T>> _subscribers = [];
    private T _value = value;

    /// <summary>The subscribers from _next up to _end still have to be notified. Those that subscribe meanwhile already know the value.</summary>
    private int _next,
        _end;

    private Result? _result;
    private IDisposable? _source;

    public ReactiveProperty(T value = default!)
        : this(value, EqualityComparer<T>.Default) { }

    public override T CurrentValue => _value;

    public bool IsDisposed { get; private set; }

    public T Value
    {
        get => _value;
        set
        {
            if (IsSame(value))
                return;
            // If a handler sets the value, the remaining subscribers first get the old one. One of them may then set the same new value.
            NotifyRemaining();
            if (!IsSame(value))
                OnNext(value);
        }
    }

    /// <summary>Notifies the subscribers even if the value is the same.</summary>
    public void OnNext(T value)
    {
        ObjectDisposedException.ThrowIf(IsDisposed, this);
        NotifyRemaining();
        _value = value;
        _next = 0;
        _end = _subscribers.Count;
        NotifyRemaining();
    }

    public void ForceNotify() => OnNext(_value);

    /// <summary>Takes over the values of a stream, and ends with it.</summary>
    internal ReactiveProperty<T> Follow(Observable<T> source)
    {
        _source = source.Subscribe(next => Value = next, Complete);
        return this;
    }

    public override void Dispose()
    {
        if (IsDisposed)
            return;
        IsDisposed = true;
        Complete(Result.Success);
        _source?.Dispose();
    }

    protected override IDisposable SubscribeCore(Observer<T> observer)
    {
        ObjectDisposedException.ThrowIf(IsDisposed, this);
        if (_result is null)
            _subscribers.Add(observer);
        if (_result is not { IsFailure: true })
            observer.OnNext(_value);
        if (_result is { } result)
            observer.OnCompleted(result);
        return Disposable.Create((Property: this, observer), static subscription => subscription.Property.Remove(subscription.observer));
    }

    private bool IsSame(T value) => equalityComparer?.Equals(_value, value) == true;

    private void NotifyRemaining()
    {
        while (_next < _end)
            _subscribers[_next++].OnNext(_value);
    }

    private void Remove(Observer<T> observer)
    {
        var index = _subscribers.IndexOf(observer);
        if (index < 0)
            return;
        _subscribers.RemoveAt(index);
        if (index < _next)
            _next--;
        if (index < _end)
            _end--;
    }

    private void Complete(Result result)
    {
        if (_result is not null)
            return;
        _result = result;
        Observer<T>[] subscribers = [.. _subscribers];
        _subscribers.Clear();
        _next = _end = 0;
        foreach (var subscriber in subscribers)
            subscriber.OnCompleted(result);
    }
}
