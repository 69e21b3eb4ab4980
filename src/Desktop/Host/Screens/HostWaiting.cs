namespace Tesmira.Desktop;

/// <summary>Shows that the user is waiting for a response. They can do something else meanwhile.</summary>
internal sealed class HostWaiting : Component
{
    [Authored]
    private readonly SceneObject _bubble;

    protected override void OnStart() => HostApp.Current.PendingResponses.Subscribe(count => _bubble.Active = count > 0).AddTo(this);
}
