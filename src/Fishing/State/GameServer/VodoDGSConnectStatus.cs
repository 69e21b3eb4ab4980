namespace Tesmira.Fishing;

/// <summary>Publishes the status of the connection to the game server.</summary>
public sealed class VodoDGSConnectStatus
{
    private readonly ReactiveProperty<Status> _notify = new(Status.NoConnect);

    public enum Status
    {
        NoConnect,
        DisConnected,
        Connected,
        ReConnected,
    }

    public ReadOnlyReactiveProperty<Status> Notify => _notify;

    public void Send(Status status) => _notify.Value = status;
}
