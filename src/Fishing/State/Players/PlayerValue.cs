namespace Tesmira.Fishing;

/// <summary>A number that each player has, such as the level. Each player publishes their own and receives the others'.</summary>
internal sealed class PlayerValue<T>(string key, SynchronizeCommunicator communicator)
    where T : struct
{
    private readonly Dictionary<string, ReactiveProperty<T>> _values = [];
    private readonly Dictionary<string, T> _received = [];
    private SynchronizedValue<T>? _shared;

    public ReactiveProperty<T> Of(string pumloId) => _values.TryGetValue(pumloId, out var value) ? value : _values[pumloId] = new();

    public void Set(string pumloId, T value)
    {
        Of(pumloId).Value = value;
        if (pumloId == communicator.GetSelfPumloId())
            _shared?.SetValue(value);
    }

    /// <summary>Publishes the user's own value from now on, also one that was set before, and receives the others'.</summary>
    public IDisposable Share()
    {
        var self = communicator.GetSelfPumloId();
        _shared = new SynchronizedValue<T>(key, isRemained: true, allowViewerSending: false, default);
        if (_values.TryGetValue(self, out var ownValue))
            _shared.SetValue(ownValue.Value);
        return _shared
            .GetReactivePropertyForAll()
            .Subscribe(all =>
            {
                if (all is not null)
                    foreach (var (pumloId, value) in all.Where(entry => entry.Key != self))
                        Receive(pumloId, value);
            });
    }

    /// <summary>
    /// A value that is only repeated, because another player has sent theirs, may be older than what the game server has told since: a friend's new level
    /// would be taken back, and then celebrated again.
    /// </summary>
    private void Receive(string pumloId, T value)
    {
        if (_received.TryGetValue(pumloId, out var last) && last.Equals(value))
            return;
        _received[pumloId] = value;
        Of(pumloId).Value = value;
    }
}
