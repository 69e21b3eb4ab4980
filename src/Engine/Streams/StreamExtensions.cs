namespace Engine;

/// <summary>The few stream rules of this engine that the stream library does not have.</summary>
public static class StreamExtensions
{
    /// <summary>Ends the subscription when the object is destroyed.</summary>
    public static T AddTo<T>(this T subscription, EngineObject owner)
        where T : IDisposable => throw null!;

    /// <summary>The last value of a frame, delivered at its EndOfFrame stage.</summary>
    public static Observable<T> LastOfFrame<T>(this Observable<T> source) => throw null!;

    /// <summary>The last value, delivered at an Update stage once a whole frame brought no newer one.</summary>
    public static Observable<T> Settled<T>(this Observable<T> source) => throw null!;

    /// <summary>The first value of a frame at once; the others of that frame are dropped.</summary>
    public static Observable<T> FirstOfFrame<T>(this Observable<T> source) => throw null!;

    /// <summary>Subscribes until the handler throws; the error is reported and the subscription ends.</summary>
    public static IDisposable SubscribeUntilError<T>(this Observable<T> source, Action<T> handler) => throw null!;
}
