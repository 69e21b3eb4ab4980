namespace Tesmira.Core;

public static class HoldExtensions
{
    /// <summary>Keeps a hold, such as <see cref="LoadingCover.Hold"/>, while the latest value is true; disposing releases it.</summary>
    public static IDisposable HoldWhile(this Observable<bool> source, Func<IDisposable> hold)
    {
        var current = new SerialDisposable();
        var subscription = source.DistinctUntilChanged().Subscribe(isWanted => current.Disposable = isWanted ? hold() : null);
        return Disposable.Combine(subscription, current);
    }
}
