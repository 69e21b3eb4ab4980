namespace Tesmira.Core;

/// <summary>Streams of clicks without accidental double taps, and of long presses.</summary>
public static class ButtonExtensions
{
    /// <summary>
    /// Emits clicks. After one, others are dropped for a while, so that a double tap opens nothing twice.
    /// The end of a long press is no click.
    /// </summary>
    public static Observable<Unit> OnClickAsObservableSafety(this Button button, float duplicateSafetySeconds = 1, float pressSafetySeconds = 1) =>
        Observable.Create<Unit>(observer =>
        {
            // Stays null if a key triggers the click.
            double? pressed = null;
            var clicked = double.NegativeInfinity;
            var presses = button.Owner.Watch(PointerAction.Press).Subscribe(_ => pressed = App.Time.UnscaledNow);
            var clicks = button.Clicked.Subscribe(_ =>
            {
                var now = App.Time.UnscaledNow;
                var wasHeld = now - pressed >= pressSafetySeconds;
                pressed = null;
                if (now - clicked < duplicateSafetySeconds)
                    return;
                clicked = now;
                if (!wasHeld)
                    observer.OnNext(Unit.Default);
            });
            return Disposable.Combine(presses, clicks);
        });

    /// <summary>Emits once for each press that is held this long on the element. It only watches: buttons keep their clicks.</summary>
    public static Observable<Unit> OnLongTapAsObservable(this SceneObject element, float pressSeconds = 1)
    {
        var ends = Observable.Merge(element.Watch(PointerAction.Release), element.Watch(PointerAction.Leave), element.Watch(PointerAction.Cancel));
        return element.Watch(PointerAction.Press).Select(_ => Observable.Timer(TimeSpan.FromSeconds(pressSeconds)).TakeUntil(ends)).Switch();
    }
}
