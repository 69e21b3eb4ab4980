using System.Text.Json;
using Entries = System.Collections.Generic.Dictionary<string, Tesmira.Features.SynchronizedValuePhasePacket>;

namespace Tesmira.Features;

public sealed record SynchronizedValuePacket(string Key, object? Value, bool IsRemained, string SenderPumloId, long Timestamp);

public sealed record SynchronizedValuePhasePacket(object? Value, long Timestamp);

/// <summary>
/// Sends the changes of all synchronized values in batches, and applies those that arrive. Remained values go through the owner, who keeps them in
/// the phase; transient ones go straight to whoever is connected.
/// </summary>
public sealed class SynchronizedValue : IDisposable
{
    public const string DataNameSpace = "SynchronizedValue";
    public const int SendIntervalFrameCount = 5;
    private static readonly AppLocal<Slot> Current = new(() => new Slot());

    private readonly SynchronizeCommunicator _communicator;
    private readonly IDisposable _tick;
    private readonly List<SynchronizedValuePacket> _queue = [];
    private readonly Dictionary<string, ReactiveProperty<Dictionary<string, object?>?>> _channels = [];
    private readonly Dictionary<string, Entries> _backUpData = [];
    private readonly Dictionary<string, Entries> _managedPhaseSpace = [];
    private Dictionary<string, Entries> _savedPhase = [];
    private long _lastTimestamp;

    internal SynchronizedValue(SynchronizeCommunicator communicator)
    {
        _communicator = communicator;
        communicator.RegisterActionHandler(DataNameSpace, OnReceivedAction);
        communicator.RegisterPhaseHandler(DataNameSpace, OnReceivedPhase);
        _tick = Observable.IntervalFrame(SendIntervalFrameCount).Subscribe(_ => SendActions());
    }

    /// <summary>The synchronized values of the running game.</summary>
    public static SynchronizedValue Instance
    {
        get => Current.Value.Manager ?? throw new InvalidOperationException("Synchronized values need the game's communicator first.");
        set => Current.Value.Manager = value;
    }

    /// <summary>Whether there is a connection. Without one, values that are not remained are lost.</summary>
    public bool CanSend => _communicator.CanSend;

    public static long GetCurrentUnixTime() => DateTimeOffset.UtcNow.ToUnixTimeMilliseconds();

    public string GetSelfPumloId() => _communicator.GetSelfPumloId();

    public string GetHostPumloId() => _communicator.GetOwnerPumloID();

    public bool IsOwner() => _communicator.IsOwner();

    public bool GetIsMatchMember() => _communicator.GetIsMatchMember();

    public bool GetIsAllowSetValueMember() => GetIsMatchMember();

    public void Dispose() => _tick.Dispose();

    internal void Enqueue(string key, object? value, bool isRemained) => _queue.Add(new(key, value, isRemained, GetSelfPumloId(), NextTimestamp()));

    internal void Register(string key, ReactiveProperty<Dictionary<string, object?>?> channel) => _channels[key] = channel;

    internal void ApplyBackUp(string key)
    {
        foreach (var (user, entry) in _backUpData.GetValueOrDefault(key) ?? [])
            Publish(key, user, entry);
    }

    /// <summary>Only newer entries are applied, so two changes must never share a millisecond.</summary>
    private long NextTimestamp()
    {
        _lastTimestamp = Math.Max(GetCurrentUnixTime(), _lastTimestamp + 1);
        return _lastTimestamp;
    }

    private void SendActions()
    {
        if (_queue.Count == 0)
            return;
        if (!CanSend)
        {
            KeepForLater();
            return;
        }
        if (IsOwner() && _queue.Exists(static packet => packet.IsRemained))
        {
            foreach (var packet in _queue.Where(static packet => packet.IsRemained))
                Keep(packet.Key, GetSelfPumloId(), new(MultiGameUtil.ToJson(packet.Value), NextTimestamp()));
            _queue.RemoveAll(static packet => packet.IsRemained);
            _communicator.SendPhase(DataNameSpace, _managedPhaseSpace);
            _savedPhase = Copy(_managedPhaseSpace);
        }
        SynchronizedValuePacket[] batch = [.. _queue];
        _queue.Clear();
        // Remained values alone go as a command, which is for the owner. With a transient one among them they go as a snack, for everybody.
        var isCommand = batch.All(static packet => packet.IsRemained);
        if (batch.Length > 0)
            _communicator.SendAction(
                DataNameSpace,
                batch,
                isCommand ? SynchronizeCommunicator.ActionMode.Command : SynchronizeCommunicator.ActionMode.Snack
            );
    }

    /// <summary>Without a connection, keeps the newest of each remained value. Transient ones would be outdated later, and are dropped.</summary>
    private void KeepForLater()
    {
        SynchronizedValuePacket[] newest =
        [
            .. _queue.Where(static packet => packet.IsRemained).GroupBy(static packet => packet.Key).Select(static packets => packets.Last()),
        ];
        _queue.Clear();
        _queue.AddRange(newest);
    }

    private static Dictionary<string, Entries> Copy(Dictionary<string, Entries> phase) =>
        phase.ToDictionary(static pair => pair.Key, static pair => new Entries(pair.Value));

    private void Keep(string key, string user, SynchronizedValuePhasePacket entry)
    {
        _managedPhaseSpace.TryAdd(key, []);
        _managedPhaseSpace[key][user] = entry;
    }

    /// <summary>Assigns each value to the user who has sent it according to the relay, whatever the packet says.</summary>
    private void OnReceivedAction(JsonElement receivedData, string sender)
    {
        var hasPhaseChanged = false;
        foreach (var packet in MultiGameUtil.FromJson<SynchronizedValuePacket?[]>(receivedData) ?? [])
        {
            if (packet is { Key: not null, IsRemained: true } && IsOwner())
            {
                Keep(packet.Key, sender, new(packet.Value, packet.Timestamp));
                hasPhaseChanged = true;
            }
            else if (packet is { Key: not null, IsRemained: false } && _channels.TryGetValue(packet.Key, out var channel))
                channel.Value = new(channel.Value ?? []) { [sender] = packet.Value };
        }
        if (!hasPhaseChanged)
            return;
        _communicator.SendPhase(DataNameSpace, _managedPhaseSpace);
        Apply(Copy(_managedPhaseSpace));
    }

    private void OnReceivedPhase(JsonElement receivedPhase)
    {
        var phase = MultiGameUtil.FromJson<Dictionary<string, Entries>>(receivedPhase);
        if (phase is null || phase.Values.Any(static entries => entries is null || entries.ContainsValue(null!)))
            return;
        if (IsOwner())
            MergeLastPhase(phase);
        else
            Apply(phase);
    }

    /// <summary>
    /// Merges the last phase, which the relay sends to an owner who connects. If the owner's program has kept running, it may have newer
    /// values: those set before it noticed that the connection was lost have reached nobody.
    /// </summary>
    private void MergeLastPhase(Dictionary<string, Entries> phase)
    {
        var isNewest = _managedPhaseSpace.All(pair => pair.Value.All(entry => TimeOf(phase, pair.Key, entry.Key) >= entry.Value.Timestamp));
        foreach (var (key, entries) in phase)
        foreach (var (user, entry) in entries)
            if (TimeOf(_managedPhaseSpace, key, user) is not { } known || known < entry.Timestamp)
                Keep(key, user, entry);
        Apply(Copy(_managedPhaseSpace));
        if (!isNewest)
            _communicator.SendPhase(DataNameSpace, _managedPhaseSpace);
    }

    private static long? TimeOf(Dictionary<string, Entries> phase, string key, string user) =>
        phase.GetValueOrDefault(key)?.GetValueOrDefault(user)?.Timestamp;

    private void Apply(Dictionary<string, Entries> phase)
    {
        var changes = new List<(string Key, string User, SynchronizedValuePhasePacket Entry)>();
        foreach (var (key, entries) in phase)
        {
            foreach (var (user, entry) in entries)
                if (TimeOf(_savedPhase, key, user) is not { } known || known < entry.Timestamp)
                    changes.Add((key, user, entry));
            _backUpData[key] = entries;
            // The clock may have been set back since this user last ran the program.
            _lastTimestamp = Math.Max(_lastTimestamp, entries.GetValueOrDefault(GetSelfPumloId())?.Timestamp ?? 0);
        }
        // In the order in which they were set, because one value may prepare for the next.
        foreach (var (key, user, entry) in changes.OrderBy(static change => change.Entry.Timestamp))
            Publish(key, user, entry);
        _savedPhase = phase;
    }

    private void Publish(string key, string user, SynchronizedValuePhasePacket entry)
    {
        if (_channels.TryGetValue(key, out var channel))
            channel.Value = new() { [user] = entry.Value };
    }

    private sealed class Slot
    {
        public SynchronizedValue? Manager { get; set; }
    }
}
