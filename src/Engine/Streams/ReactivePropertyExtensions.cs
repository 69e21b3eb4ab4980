/// <summary>Is in no namespace, like <see cref="ReactiveProperty{T}"/>, so that every project finds it before the library's.</summary>
public static class ReactivePropertyExtensions
{
    /// <summary>Returns a property that holds the latest value of the stream from now on.</summary>
    /// <param name="equalityComparer">With null, subscribers are notified even if the value is unchanged.</param>
    public static ReadOnlyReactiveProperty<T> ToReadOnlyReactiveProperty<T>(
        this Observable<T> source,
        IEqualityComparer<T>? equalityComparer,
        T initialValue = default!
    ) => new ReactiveProperty<T>(initialValue, equalityComparer).Follow(source);

    public static ReadOnlyReactiveProperty<T> ToReadOnlyReactiveProperty<T>(this Observable<T> source, T initialValue = default!) =>
        source.ToReadOnlyReactiveProperty(EqualityComparer<T>.Default, initialValue);
}
