/// <summary>
/// A value that tells its subscribers of each change. The last thing that each of them hears is the newest value, also when a handler changes
/// it: the library's own property forgets a handler that does so while it subscribes, and tells the others the older value last.
/// </summary>
/// <remarks>It stands in no namespace, so every project finds it before the library's.</remarks>
/// <param name="equalityComparer">Null tells also of a value that is set again unchanged.</param>
public sealed class ReactiveProperty<T>(T value, IEqualityComparer<T>? equalityComparer) : R3.ReactiveProperty<T>(value, equalityComparer)
{
    public ReactiveProperty(T value = default!)
        : this(value, EqualityComparer<T>.Default) { }

    protected override IDisposable SubscribeCore(Observer<T> observer)
    {
        var told = Value;
        var subscription = base.SubscribeCore(new NewestOnly(this, observer));
        if (!IsNewest(told))
            observer.OnNext(Value);
        return subscription;
    }

    private bool IsNewest(T told) => EqualityComparer<T>.Default.Equals(told, Value);

    private sealed class NewestOnly(ReactiveProperty<T> property, Observer<T> observer) : Observer<T>
    {
        protected override void OnNextCore(T value)
        {
            if (property.IsNewest(value))
                observer.OnNext(value);
        }

        protected override void OnErrorResumeCore(Exception error) => observer.OnErrorResume(error);

        protected override void OnCompletedCore(Result result) => observer.OnCompleted(result);
    }
}
