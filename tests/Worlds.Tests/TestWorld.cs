/*
 * Joins several simulated devices through one real relay inside a single process. The world itself
 * plays the live service that tells the match managers about owner and guests, while each device
 * builds its own connection, client and managers. The owner joins first and requests the match;
 * further users join through the same method. Messages need time to travel, so joining and
 * changing guests let the stepped clock run for half a second before they return.
 */
using Tesmira.LocalServers;

namespace Tesmira.Worlds;

/// <summary>Devices in one world on the stepped clock, joined by the servers' real relay.</summary>
internal sealed class TestWorld : IWorldLiveService, IDisposable
{
    private const string OwnerId = "owner";

    /// <summary>
    /// The relay keeps real time, while the devices follow the app's stepped clock.
    /// </summary>
    private readonly GameRelay _relay = new(OwnerId, TimeProvider.System, isWorld: true);
    private readonly ReactiveProperty<IReadOnlyList<CollabUser>> _guests = new([]);
    private readonly int _maxVisitors;

    /// <summary>
    /// The limit must be stored before the first join, because a device reads it while it is being
    /// built. Owner is still null during that first join.
    /// </summary>
    public TestWorld(int maxVisitors = 2)
    {
        _maxVisitors = maxVisitors;
        Owner = Join(OwnerId);
        Owner.Client.SendSystemMatchRequest(OwnerId, []);
        App.Seconds(0.5f);
    }

    public GameRelay Relay => _relay;
    public TestApp App { get; } = TestApp.Start(TestYard.Options);
    public Device Owner { get; }

    public int MediaId => 1;
    public Media? OnAirMedia => null;
    public ReadOnlyReactiveProperty<string?> MediaOwnerPumloId { get; } = new ReactiveProperty<string?>(OwnerId);
    public ReadOnlyReactiveProperty<int> ViewCount { get; } = new ReactiveProperty<int>();
    public IReadOnlyList<CollabUser> CollabUsers => _guests.Value;
    /// <summary>
    /// A reactive property sends its present value to a new subscriber; skipping one item leaves
    /// the changes alone.
    /// </summary>
    public Observable<IReadOnlyList<CollabUser>> CollabUsersChanged => _guests.Skip(1);

    /// <summary>A user begins to watch, and asks to visit.</summary>
    public Device Join(string user)
    {
        var device = new Device(user, this);
        App.Seconds(0.5f);
        return device;
    }

    public void SetGuests(params string[] users)
    {
        _guests.Value = [.. users.Select(user => new CollabUser(user))];
        App.Seconds(0.5f);
    }

    public void Dispose() => App.Dispose();

    internal sealed class Device : IAppPumloIdHolder
    {
        /// <summary>
        /// The managers are built on the client before it connects, and each layer is set up before
        /// the next one that uses it: messages, persistent messages, match, components. The join
        /// loop comes last and runs on unawaited. The device passes itself as the holder of the
        /// user's id.
        /// </summary>
        public Device(string user, TestWorld world)
        {
            PumloId = user;
            Connection = new(user, () => world._relay);
            Client = new(Connection);
            var isOwner = user == OwnerId;
            Messages = new(Client);
            PersistentMessages = new(Client);
            Match = new(world, Messages, PersistentMessages, this);
            Components = new(Messages, Match);
            Client.Connect("");
            Messages.Setup(isOwner);
            PersistentMessages.Setup(isOwner, null);
            Match.Setup(isOwner);
            Match.UpdateVisitorSetting(allowVisitor: true, world._maxVisitors);
            Components.Setup();
            Match.RunAutoJoinLoopAsync(default).Forget();
        }

        public string PumloId { get; }
        public RelayConnection Connection { get; }
        public MultiGameClientService Client { get; }
        public WorldMessageManager Messages { get; }
        public WorldPersistentMessageManager PersistentMessages { get; }
        public WorldMatchManager Match { get; }
        public WorldSyncComponentManager Components { get; }

        /// <summary>
        /// Taken down in the reverse order of construction, with the connection closed last, so
        /// that a manager still has it while being disposed.
        /// </summary>
        public void Leave()
        {
            Components.Dispose();
            Match.Dispose();
            PersistentMessages.Dispose();
            Messages.Dispose();
            Connection.Close();
        }

        /// <summary>As "1 owner Owner, 2 ann Visitor".</summary>
        public string Members =>
            string.Join(
                ", ",
                Match
                    .Match.EnumerateAllMembers()
                    .OrderBy(member => member.MemberId)
                    .Select(member => $"{member.MemberId} {member.PumloId} {member.Role}")
            );
    }
}
