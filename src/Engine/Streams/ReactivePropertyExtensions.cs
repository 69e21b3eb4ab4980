/// <summary>Stands in no namespace, like <see cref="ReactiveProperty{T}"/>, so that every project finds it before the library's.</summary>
public static class ReactivePropertyExtensions
{
    /// <summary>The newest value of a stream, followed from now on.</summary>
    /// <param name="equalityComparer">With null, a value that comes again unchanged notifies the subscribers too.</param>
    public static ReadOnlyReactiveProperty<T> ToReadOnlyReactiveProperty<T>(
        this Observable<T> source,
        IEqualityComparer<T>? equalityComparer,
        T initialValue = default!
    ) => new ReactiveProperty<T>(initialValue, equalityComparer).Follow(source);

    public static ReadOnlyReactiveProperty<T> ToReadOnlyReactiveProperty<T>(this Observable<T> source, T initialValue = default!) =>
        source.ToReadOnlyReactiveProperty(EqualityComparer<T>.Default, initialValue);
}
