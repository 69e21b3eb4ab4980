namespace Tesmira.Desktop;

/// <summary>
/// Shows that the user is waiting for a response. They can do something else meanwhile. What comes by itself waits too, since the response often
/// opens something that would lie over it.
/// </summary>
internal sealed class HostWaiting : Component, IKeepsUserBusy
{
    [Authored]
    private readonly SceneObject _bubble;

    public bool IsUserBusy => _bubble.Active;

    protected override void OnStart() => HostApp.Current.PendingResponses.Subscribe(count => _bubble.Active = count > 0).AddTo(this);
}
