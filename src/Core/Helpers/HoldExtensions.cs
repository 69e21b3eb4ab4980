namespace Tesmira.Core;

public static class HoldExtensions
{
    /// <summary>Holds, as with <see cref="LoadingCover.Hold"/>, while the latest value is true. Ends with the subscription at the latest.</summary>
    public static IDisposable HoldWhile(this Observable<bool> source, Func<IDisposable> hold)
    {
        var held = new SerialDisposable();
        var following = source.DistinctUntilChanged().Subscribe(isWanted => held.Disposable = isWanted ? hold() : null);
        return Disposable.Combine(following, held);
    }
}
