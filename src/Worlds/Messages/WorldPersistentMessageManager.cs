using System.Text.Json;

namespace Tesmira.Worlds;

/// <summary>A part of the world's persistent state.</summary>
public interface IWorldPersistentMessage
{
    Observable<Unit> OnUpdated { get; }

    byte[] ToBytes();

    /// <summary>Replaces the local state with the owner's.</summary>
    void Replace(byte[] bytes);
}

public static class WorldPersistentMessageType
{
    public const int WorldMatch = 1;
    public const int WorldSyncMonoBehaviourStateMap = 2;
}

/// <summary>A world's persistent state. The owner sends it as the game's phase, which also reaches later members; all others apply it.</summary>
public sealed class WorldPersistentMessageManager(MultiGameClientService client) : IDisposable
{
    public const float PhaseSendIntervalSeconds = 0.1f;
    public const float PhaseResendIntervalSeconds = 5;

    private readonly SortedDictionary<int, Entry> _messages = [];
    private readonly CompositeDisposable _subscriptions = [];
    private readonly ReactiveProperty<bool> _isInitialized = new();
    private readonly Subject<Unit> _onPhaseReceived = new();
    private Protobuf.WorldPhase _phase = new();
    private string? _phaseText;
    private double _lastSendTime;
    private bool _isOwner;

    public ReadOnlyReactiveProperty<bool> IsInitialized => _isInitialized;

    /// <summary>Emits when the owner's state has arrived, whether or not it has changed.</summary>
    public Observable<Unit> OnPhaseReceived => _onPhaseReceived;

    /// <param name="previousPhase">The world's state when this device joined, if the world was already running.</param>
    public void Setup(bool isOwner, JsonElement? previousPhase)
    {
        _isOwner = isOwner;
        _lastSendTime = App.Time.Real;
        Receive(previousPhase);
        _subscriptions.Add(
            isOwner
                ? App.Frame.Each(Stage.Update).Subscribe(_ => SendIfDue())
                : client
                    .OnReceiveMessage.Where(static message => MultiGameUtil.IsGamePhase(message))
                    .Subscribe(message => Receive(message.Game?.Phase))
        );
        _isInitialized.Value = true;
    }

    /// <summary>A state that has arrived already is applied at once.</summary>
    public void Register(int messageType, IWorldPersistentMessage message)
    {
        if (!_isInitialized.Value)
            throw new InvalidOperationException($"WorldPersistentMessageManager is not initialized messageType:{messageType}, message:{message}");
        if (_messages.ContainsKey(messageType))
            throw new InvalidOperationException($"invalid messageType:{messageType}, message:{message}");
        var entry = new Entry(message);
        if (_phase.DataMap.TryGetValue(messageType, out var held))
        {
            entry.Version = held.Version;
            message.Replace(held.Data.ToByteArray());
        }
        _messages[messageType] = entry;
        _phaseText = null;
        if (_isOwner)
            message
                .OnUpdated.Subscribe(_ =>
                {
                    entry.Version++;
                    _phaseText = null;
                })
                .AddTo(_subscriptions);
    }

    /// <summary>True when the type is registered; the message is null when it is of another class.</summary>
    public bool TryGet<T>(int messageType, out T? message)
        where T : class
    {
        var isRegistered = _messages.TryGetValue(messageType, out var entry);
        message = entry?.Message as T;
        return isRegistered;
    }

    public void Dispose()
    {
        _phase.DataMap.Clear();
        _messages.Clear();
        _subscriptions.Dispose();
    }

    private void Receive(JsonElement? text)
    {
        if (WorldWire.FromText(Protobuf.WorldPhase.Parser, text) is not { } phase)
            return;
        var before = _phase.DataMap;
        _phase = phase;
        // In ascending order of type, so that the members are known before what belongs to them.
        foreach (var (type, entry) in _messages.ToArray())
        {
            // Compares the data too, not only the versions: they restart from 0 when the owner restarts the world.
            if (!phase.DataMap.TryGetValue(type, out var received) || (before.TryGetValue(type, out var known) && received.Equals(known)))
                continue;
            try
            {
                entry.Message.Replace(received.Data.ToByteArray());
            }
            catch (Exception error)
            {
                App.Log.Warning($"The world's state {type} cannot be applied: {error.Message}");
            }
        }
        _onPhaseReceived.OnNext(default);
    }

    private void SendIfDue()
    {
        if (App.Time.Real - _lastSendTime < (_phaseText is null ? PhaseSendIntervalSeconds : PhaseResendIntervalSeconds))
            return;
        _lastSendTime = App.Time.Real;
        _phaseText ??= BuildPhase();
        client.SendGameMessage(GameMessageType.Phase, _phaseText);
    }

    /// <summary>Entries that aren't registered on this device are passed on unchanged.</summary>
    private string BuildPhase()
    {
        foreach (var (type, entry) in _messages)
        {
            if (_phase.DataMap.TryGetValue(type, out var held) && held.Version == entry.Version)
                continue;
            try
            {
                _phase.DataMap[type] = new() { Version = entry.Version, Data = ByteString.CopyFrom(entry.Message.ToBytes()) };
            }
            catch (Exception error)
            {
                App.Log.Warning($"The world's state {type} cannot be written: {error.Message}");
                _phase.DataMap.Remove(type);
            }
        }
        return WorldWire.ToText(_phase);
    }

    private sealed class Entry(IWorldPersistentMessage message)
    {
        public IWorldPersistentMessage Message => message;

        public int Version { get; set; }
    }
}
