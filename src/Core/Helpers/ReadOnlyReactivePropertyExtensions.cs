/*
 * Derives a read-only reactive property from another by running a selector on each read and on
 * each value that passes to a subscriber.
 */
namespace Tesmira.Core;

public static class ReadOnlyReactivePropertyExtensions
{
    /// <summary>The property seen through the selector. It keeps no value and no subscription of its own.</summary>
    public static ReadOnlyReactiveProperty<TValue> Wrap<TSource, TValue>(
        this ReadOnlyReactiveProperty<TSource> source,
        Func<TSource, TValue> selector
    ) => new Wrapper<TSource, TValue>(source, selector);

    private sealed class Wrapper<TSource, TValue>(ReadOnlyReactiveProperty<TSource> source, Func<TSource, TValue> selector)
        : ReadOnlyReactiveProperty<TValue>
    {
        public override TValue CurrentValue => selector(source.CurrentValue);

        /// <summary>
        /// Does nothing because the source belongs to whoever made it and may have other readers.
        /// Subscriptions made through the view are ended one by one by their own disposables.
        /// </summary>
        public override void Dispose() { }

        protected override IDisposable SubscribeCore(Observer<TValue> observer) =>
            source.Select(selector).Subscribe(observer.OnNext, observer.OnErrorResume, observer.OnCompleted);
    }
}
