namespace Engine;

/// <summary>
/// How elements get pointer events. An event goes to the nearest object, from the one hit upwards, that has a subscriber
/// for that action, and to no other: subscribing is what makes an object a handler.
/// </summary>
public static class PointerRoute
{
    public static Observable<PointerEvent> On(this SceneObject element, PointerAction action) => PointerSubscribers.Of(element).Handlers(action);

    /// <summary>Emits what happens to the element or anything below it, without taking it from the object that handles it.</summary>
    public static Observable<PointerEvent> Watch(this SceneObject element, PointerAction action) => PointerSubscribers.Of(element).Watchers(action);

    /// <summary>Chooses what the mouse pointer looks like over the element. Controls, and elements that can be clicked, need no such call.</summary>
    public static void ShowPointer(this SceneObject element, PointerShape shape) => PointerSubscribers.Of(element).Shape = shape;

    /// <summary>Emits false for each click. If a time is given, emits true for a long press as soon as that time has passed.</summary>
    public static Observable<bool> OnTap(this SceneObject element, float longPressSeconds = 0) =>
        longPressSeconds <= 0 ? element.On(PointerAction.Click).Select(static _ => false) : new Taps(element, longPressSeconds);
}
