namespace Tesmira.Core;

/// <summary>Whether anything waits for content that is not on the device yet.</summary>
public enum AssetWait
{
    None,
    Downloading,

    /// <summary>A download has failed and is being retried.</summary>
    Failing,
}

/// <summary>Combines all pending downloads into one state, for display.</summary>
public sealed class AssetWaits
{
    private readonly ReactiveProperty<AssetWait> _state = new();
    private int _waiting;
    private int _failing;

    public ReadOnlyReactiveProperty<AssetWait> State => _state;

    /// <summary>Registers a pending download until the entry is disposed.</summary>
    public Entry Begin()
    {
        Change(1, 0);
        return new Entry(this);
    }

    private void Change(int waiting, int failing)
    {
        _waiting += waiting;
        _failing += failing;
        _state.Value =
            _failing > 0 ? AssetWait.Failing
            : _waiting > 0 ? AssetWait.Downloading
            : AssetWait.None;
    }

    public sealed class Entry(AssetWaits waits) : IDisposable
    {
        private int _failures;

        public void Fail()
        {
            if (_failures > 0)
                return;
            _failures = 1;
            waits.Change(0, 1);
        }

        public void Dispose() => waits.Change(-1, -_failures);
    }
}
