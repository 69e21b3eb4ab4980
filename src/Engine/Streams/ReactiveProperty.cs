/// <summary>
/// A value that tells its subscribers of each change, before the changing call returns. All of them hear all values in their order, also when a
/// handler changes the value, even while it subscribes: the library's own property forgets such a handler, and tells others the older value last.
/// </summary>
/// <remarks>It stands in no namespace, so every project finds it before the library's.</remarks>
/// <param name="equalityComparer">Null tells also of a value that is set again unchanged.</param>
public sealed class ReactiveProperty<T>(T value, IEqualityComparer<T>? equalityComparer) : ReadOnlyReactiveProperty<T>
{
    private readonly List<Observer<T>> _subscribers = [];
    private T _value = value;

    /// <summary>The next to hear the value, and the one after the last: who subscribes meanwhile knows it already.</summary>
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
            // In a handler: first the others hear the value that this one has heard. One of them may set the same.
            TellTheRest();
            if (!IsSame(value))
                OnNext(value);
        }
    }

    /// <summary>Tells of the value also when it is the same.</summary>
    public void OnNext(T value)
    {
        ObjectDisposedException.ThrowIf(IsDisposed, this);
        TellTheRest();
        _value = value;
        _next = 0;
        _end = _subscribers.Count;
        TellTheRest();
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

    private void TellTheRest()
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
