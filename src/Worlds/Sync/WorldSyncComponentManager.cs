/*
 * Holds registered sync components in a list and a key table, and moves their data between
 * devices. After Setup, each frame updates every entry and then removes the flagged ones; a timer
 * gathers data from the entries that this device sends into one message, and incoming messages are
 * handed to the entries that other members send. Removal is in two steps: disposing a registration
 * or failing only sets WillUnregister, and Unregister later takes the entry out and disposes its
 * component. That lets components add or drop others in the middle of a walk.
 */
using Format = Nobrin.Tesmira.MultiGame.World.Protobuf.WorldDataCompressionFormat;

namespace Tesmira.Worlds;

/// <summary>
/// Synchronises all sync components: those that have changed are sent ten times a second, all others at longer intervals and when somebody joins.
/// </summary>
public sealed class WorldSyncComponentManager(WorldMessageManagerBase messageManager, WorldMatchManager matchManager) : IDisposable
{
    public const float SendIntervalSeconds = 0.1f;
    /// <summary>
    /// How often unchanged entries are looked at; IsDue then decides which of them are sent.
    /// </summary>
    public const float ResendIntervalSeconds = 3;
    /// <summary>
    /// The shortest age at which unchanged data is repeated; IsDue multiplies it by up to 10 for
    /// larger data.
    /// </summary>
    public const float DefaultResendThresholdSeconds = 3;

    /// <summary>Data of at least this many bytes is compressed. Each further multiple makes its repetitions less frequent.</summary>
    public const int ResendDataUnit = 100;

    /// <summary>
    /// Holds the newest entry of a key, while _entries can also still hold a flagged older one with
    /// the same key.
    /// </summary>
    private readonly Dictionary<(int MemberId, string Tag), Entry> _byKey = [];

    // Walked by index: components register others while they are updated.
    private readonly List<Entry> _entries = [];
    private readonly CompositeDisposable _subscriptions = [];
    /// <summary>
    /// Reused for each send and therefore cleared before it is filled.
    /// </summary>
    private readonly Protobuf.WorldSyncComponentDataList _outgoing = new();
    private double _prevResendTime;

    /// <summary>Set when somebody has just joined: they see nobody until they have received the others' positions.</summary>
    private bool _hasArrival;

    /// <summary>
    /// Call it once: a second call would double each subscription. Components registered earlier
    /// wait in the list until then.
    /// </summary>
    public void Setup()
    {
        App.Frame.Each(Stage.Update).Subscribe(_ => UpdateComponentAll()).AddTo(_subscriptions);
        Observable.Interval(TimeSpan.FromSeconds(SendIntervalSeconds)).Subscribe(_ => SendComponentDataAll()).AddTo(_subscriptions);
        messageManager.OnReceiveMessage(WorldMessageType.WorldSyncComponentDataList).Subscribe(ReceiveComponentDataAll).AddTo(_subscriptions);
        matchManager.OnSilentArrival.Subscribe(_ => _hasArrival = true).AddTo(_subscriptions);
    }

    /// <summary>Disposing the result removes the component, which is disposed a frame later. Does nothing if the key is already taken.</summary>
    public IDisposable Register(IWorldSyncComponent component)
    {
        var entry = new Entry(component);
        // Find skips flagged entries, so a key is free again as soon as its registration is
        // disposed, even before the old component is.
        if (Find(component.MemberId, component.Tag) is not null)
            return Disposable.Empty;
        _byKey[entry.Key] = entry;
        _entries.Add(entry);
        return Disposable.Create(() => entry.WillUnregister = true);
    }

    public void ChangeIsSender(int memberId, string tag, bool isSender) => Find(memberId, tag)?.Component.IsSender = isSender;

    /// <summary>
    /// Ends the subscriptions first, so that no tick runs while the components are being disposed.
    /// </summary>
    public void Dispose()
    {
        _subscriptions.Dispose();
        _entries.ForEach(static entry => entry.WillUnregister = true);
        Unregister();
    }

    private static void LogException(string action, Entry entry, Exception error) =>
        App.Log.Warning($"Error occurred while {action} sync component: memberId={entry.Key.MemberId}, tag={entry.Key.Tag}, ex={error}");

    /// <summary>
    /// For failures in update and send, which would recur at each tick. The entry is only flagged,
    /// so the indexes of the running walk stay valid.
    /// </summary>
    private static void Drop(string action, Entry entry, Exception error)
    {
        LogException(action, entry, error);
        entry.WillUnregister = true;
    }

    private Entry? Find(int memberId, string tag) => _byKey.GetValueOrDefault((memberId, tag)) is { WillUnregister: false } entry ? entry : null;

    private void UpdateComponentAll()
    {
        // Count is read again at each step, so a component registered during the walk is updated
        // in the same frame.
        for (var i = 0; i < _entries.Count; i++)
            try
            {
                if (!_entries[i].WillUnregister)
                    _entries[i].Component.Update();
            }
            catch (Exception error)
            {
                Drop("update", _entries[i], error);
            }
        Unregister();
    }

    private void Unregister()
    {
        // Searches from the start each time, because disposing a component may flag or register
        // others.
        while (_entries.Find(static entry => entry.WillUnregister) is { } entry)
        {
            // Leaves the list before its component is disposed; otherwise a Dispose that throws
            // would be found again without end.
            _entries.Remove(entry);
            // The key may already belong to a successor, which must stay findable.
            if (_byKey.GetValueOrDefault(entry.Key) == entry)
                _byKey.Remove(entry.Key);
            try
            {
                entry.Component.Dispose();
            }
            catch (Exception error)
            {
                LogException("unregister", entry, error);
            }
        }
    }

    private void SendComponentDataAll()
    {
        var now = App.Time.Real;
        var isResendTick = now - _prevResendTime >= ResendIntervalSeconds;
        if (isResendTick)
            _prevResendTime = now;
        // Taken and cleared before the walk, so an arrival noted during it counts for the next
        // tick.
        var hasArrival = _hasArrival;
        _hasArrival = false;
        _outgoing.List.Clear();
        for (var i = 0; i < _entries.Count; i++)
            try
            {
                // An arrival sends even unchanged data at once; without one, an entry must be
                // dirty, or due on a resend tick.
                if (
                    _entries[i] is { WillUnregister: false, Component: { IsSender: true, IsHeldBack: false } } entry
                    && (hasArrival || entry.Component.IsDirty || (isResendTick && entry.IsDue(now)))
                )
                    _outgoing.List.Add(entry.TakeData(now));
            }
            catch (Exception error)
            {
                Drop("send", _entries[i], error);
            }
        if (_outgoing.List.Count > 0 && matchManager.Me is { } me)
            messageManager.SendMessage(me.MemberId, WorldMessageSendType.All, WorldMessageType.WorldSyncComponentDataList, _outgoing.ToByteArray());
    }

    private void ReceiveComponentDataAll(WorldMessageEventArgs message)
    {
        foreach (var received in WorldWire.TryParse(Protobuf.WorldSyncComponentDataList.Parser, message.Message)?.List ?? [])
        {
            // Data counts only from the member who currently sends the component, and never for
            // one that this device sends itself.
            if (
                Find(received.MemberId, received.Tag) is not { Component.IsSender: false } entry
                || entry.Component.SenderMemberId != message.SenderId
            )
                continue;
            // A device that sends its own member's data is also ready to receive the others'.
            _hasArrival |= !entry.HasReceivedData;
            // Set before the data is applied, so even data that fails counts as a sign of arrival,
            // and each entry gives that sign once.
            entry.HasReceivedData = true;
            try
            {
                if (received.CompressionFormat == Format.None)
                    entry.Component.SetData(received.Data.ToByteArray());
                else if (received.CompressionFormat == Format.Deflate)
                    entry.Component.SetData(WorldWire.Inflate(received.Data.ToByteArray()));
            }
            catch (Exception error)
            {
                // Only the message is lost: the next one may be good.
                LogException("receive", entry, error);
            }
        }
    }

    private sealed class Entry(IWorldSyncComponent component)
    {
        private double _lastSendTime;
        private int _lastSendDataSize;

        public IWorldSyncComponent Component => component;
        /// <summary>
        /// Copied at registration, so that removal finds the same key whatever the component
        /// reports later.
        /// </summary>
        public (int MemberId, string Tag) Key { get; } = (component.MemberId, component.Tag);
        public bool WillUnregister { get; set; }

        /// <summary>Whether its member has sent data for it.</summary>
        public bool HasReceivedData { get; set; }

        /// <summary>
        /// With 99 bytes the factor is 1 and the wait 3 seconds; with 250 it is 3 and 9 seconds;
        /// from 900 on it stays at 10 and 30 seconds. The size is the one after compression. As
        /// this is asked on resend ticks only, small data sent at second 4 is not due at second 6
        /// but at second 9.
        /// </summary>
        public bool IsDue(double now) => now - _lastSendTime >= DefaultResendThresholdSeconds * Math.Min(_lastSendDataSize / ResendDataUnit + 1, 10);

        public Protobuf.WorldSyncComponentData TakeData(double now)
        {
            var data = component.GetData();
            // The size before compression decides: 99 bytes go as they are, 100 are deflated.
            var format = data.Length < ResendDataUnit ? Format.None : Format.Deflate;
            if (format == Format.Deflate)
                data = WorldWire.Deflate(data);
            // Comes after GetData, so the flag is cleared only once the change is in the data.
            component.ClearIsDirty();
            _lastSendTime = now;
            _lastSendDataSize = data.Length;
            return new()
            {
                MemberId = Key.MemberId,
                Tag = Key.Tag,
                Data = ByteString.CopyFrom(data),
                CompressionFormat = format,
            };
        }
    }
}
