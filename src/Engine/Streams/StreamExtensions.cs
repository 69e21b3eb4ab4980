namespace Engine;

/// <summary>The few operators that this engine needs and the stream library does not have.</summary>
public static class StreamExtensions
{
    /// <summary>Ends the subscription when the object is destroyed.</summary>
    public static T AddTo<T>(this T subscription, EngineObject owner)
        where T : IDisposable
    {
        owner.Lifetime.UnsafeRegister(static subscription => ((IDisposable)subscription!).Dispose(), subscription);
        return subscription;
    }

    /// <summary>Emits the last value of each frame, at its EndOfFrame stage.</summary>
    public static Observable<T> LastOfFrame<T>(this Observable<T> source) => new DebouncedStream<T>(source, Stage.EndOfFrame, quietFrames: 0);

    /// <summary>Emits the last value at the next frame's Update stage; a newer one in that frame delays it by another.</summary>
    public static Observable<T> DebouncedByFrame<T>(this Observable<T> source) => new DebouncedStream<T>(source, Stage.Update, quietFrames: 1);

    /// <summary>Emits the first value of each frame at once, and drops the others.</summary>
    public static Observable<T> FirstOfFrame<T>(this Observable<T> source) =>
        Observable.Defer(() =>
        {
            var time = App.Time;
            var last = -1;
            return source.Where(_ =>
            {
                var isFirst = last != time.FrameCount;
                last = time.FrameCount;
                return isFirst;
            });
        });
}
