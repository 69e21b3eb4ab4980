namespace Tesmira.Core;

public static class HoldExtensions
{
    /// <summary>Keeps a hold, such as <see cref="LoadingCover.Hold"/>, while the latest value is true; disposing releases it.</summary>
    public static IDisposable HoldWhile(this Observable<bool> source, Func<IDisposable> hold)
    {
        var held = new SerialDisposable();
        var following = source.DistinctUntilChanged().Subscribe(isWanted => held.Disposable = isWanted ? hold() : null);
        return Disposable.Combine(following, held);
    }
}
