/*
 * Holds back the values of a source and passes on only the newest. Each subscription gets its own
 * Holder, which observes the source and is also the work item of the stage's frame provider. A
 * value makes it register, MoveNext emits that value when it is due, and returning false ends the
 * registration until the next one.
 */
namespace Engine;

/// <summary>Debounces a stream: emits the last value in a given stage, once some frames have passed without a newer one.</summary>
internal sealed class DebouncedStream<T>(Observable<T> source, Stage stage, int quietFrames) : Observable<T>
{
    protected override IDisposable SubscribeCore(Observer<T> observer) =>
        source.Subscribe(new Holder(observer, App.Frame.Provider(stage), App.Time, quietFrames));

    private sealed class Holder(Observer<T> observer, FrameProvider provider, Time time, int quietFrames) : Observer<T>, IFrameRunnerWorkItem
    {
        private T? _value;
        private int _frame;
        private bool _waiting;
        private Result? _end;

        /// <summary>False, because completion waits until the value that is held back has been emitted.</summary>
        protected override bool AutoDisposeOnCompleted => false;

        public bool MoveNext(long frameCount)
        {
            if (IsDisposed)
                return false;
            // With quietFrames 1, a value from frame 10 waits through frame 10 and goes out in 11,
            // unless a newer one moves _frame to 11 first. With 0 it is due at once.
            if (frameCount < _frame + quietFrames)
                return true;
            // Cleared before emitting, so that a value arriving from inside OnNext registers
            // again; this run returns false and would not emit it.
            _waiting = false;
            observer.OnNext(_value!);
            if (_end is { } end)
                Complete(end);
            return false;
        }

        protected override void OnNextCore(T value)
        {
            _value = value;
            _frame = time.FrameCount;
            if (_waiting)
                return;
            _waiting = true;
            provider.Register(this);
        }

        protected override void OnErrorResumeCore(Exception error) => observer.OnErrorResume(error);

        protected override void OnCompletedCore(Result result)
        {
            // MoveNext delivers a stored end right after the held value, so the order is kept.
            if (_waiting)
                _end = result;
            else
                Complete(result);
        }

        private void Complete(Result result)
        {
            observer.OnCompleted(result);
            Dispose();
        }
    }
}
