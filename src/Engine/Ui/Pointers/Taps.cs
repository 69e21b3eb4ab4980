/*
 * Each press starts its own timed wait, which emits true if that press is still held in place,
 * while clicks emit false.
 */
namespace Engine;

/// <summary>Emits false for each click on an element, and true for each long press.</summary>
internal sealed class Taps(SceneObject element, float longPressSeconds) : Observable<bool>
{
    protected override IDisposable SubscribeCore(Observer<bool> observer)
    {
        // Disposing the subscription cancels this, which stops waits still running.
        var end = new CancellationTokenSource();
        return Disposable.Combine(
            element.On(PointerAction.Press).Subscribe(press => WaitAsync(press.PointerId, observer, end.Token).Forget()),
            element.On(PointerAction.Click).Subscribe(observer, static (_, taps) => taps.OnNext(false)),
            Disposable.Create(end.Cancel)
        );
    }

    private async Task WaitAsync(int finger, Observer<bool> observer, CancellationToken cancel)
    {
        var pointers = App.Ui.Pointers;
        // Read before the wait: if press 4 is lifted and press 5 begins meanwhile, the numbers
        // differ and this wait emits nothing.
        var press = pointers.PressNumberOf(finger);
        await App.Frame.Delay(longPressSeconds, cancel, Clock.Unscaled);
        if (!pointers.IsStillPressed(finger, press) || !element.ActiveInScene)
            return;
        pointers.CancelClick(finger);
        observer.OnNext(true);
    }
}
