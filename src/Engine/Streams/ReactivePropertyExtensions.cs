/// <summary>Stands where <see cref="ReactiveProperty{T}"/> does, for the same reason.</summary>
public static class ReactivePropertyExtensions
{
    /// <summary>The newest value of a stream, followed from now on.</summary>
    /// <param name="equalityComparer">Null tells also of a value that comes again unchanged.</param>
    public static ReadOnlyReactiveProperty<T> ToReadOnlyReactiveProperty<T>(
        this Observable<T> source,
        IEqualityComparer<T>? equalityComparer,
        T initialValue = default!
    ) => new ReactiveProperty<T>(initialValue, equalityComparer).Follow(source);

    public static ReadOnlyReactiveProperty<T> ToReadOnlyReactiveProperty<T>(this Observable<T> source, T initialValue = default!) =>
        source.ToReadOnlyReactiveProperty(EqualityComparer<T>.Default, initialValue);
}
