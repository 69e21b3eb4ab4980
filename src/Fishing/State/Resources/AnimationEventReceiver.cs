namespace Tesmira.Fishing;

/// <summary>Publishes the events of clips that play on the same object: <c>&lt;Event at="1" call="ReceiveEvent" value="bell" /&gt;</c>.</summary>
public sealed class AnimationEventReceiver : Component
{
    private readonly Subject<string> _onReceiveEvent = new();

    public Observable<string> OnReceiveEventObservable => _onReceiveEvent;

    [ClipEvent]
    public void ReceiveEvent(string key) => _onReceiveEvent.OnNext(key);

    public Observable<string> On(string key) => _onReceiveEvent.Where(received => received == key);
}
