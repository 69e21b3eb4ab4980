/*
 * Checks typed message pipes and the syncing of component states between an owner and two
 * visitors. A Note registered on several devices under the same member id and tag is one shared
 * state: the copy with IsSender gives its Data, and the others take it in through SetData. A state
 * goes out when it is dirty and is repeated about every 3 s, so many tests wait for less than that
 * to prove a direct delivery. SendAnnsNote bypasses the components and sends a handmade entry.
 */
using Google.Protobuf;

namespace Tesmira.Worlds;

public sealed class MessagesTests : IDisposable
{
    private const int Type = 101;
    /// <summary>
    /// These ids hold only because the constructor lets ann join before ben; the owner has 1.
    /// </summary>
    private const int Ann = 2;
    private const int Ben = 3;

    private readonly TestWorld _world = new();
    private readonly TestWorld.Device _ann;
    private readonly TestWorld.Device _ben;
    /// <summary>
    /// The receiving copy on the owner's device. It is not a sender, so its Data changes only when
    /// a state of ann's is accepted.
    /// </summary>
    private readonly Note _annsNoteAtOwner = new(Ann);

    public MessagesTests()
    {
        _ann = _world.Join("ann");
        _ben = _world.Join("ben");
        _world.Owner.Components.Register(_annsNoteAtOwner);
    }

    public void Dispose() => _world.Dispose();

    [Fact]
    public void A_member_cannot_send_messages_as_another()
    {
        using var received = PipeOf(_world.Owner).OnReceiveMessage().ToLiveList();
        // ben claims to be the owner, ann, himself and nobody known. Only the message under his
        // own id may arrive.
        foreach (var claimed in new[] { 1, Ann, Ben, 4 })
            PipeOf(_ben).SendMessage(claimed, 7);
        _world.App.Frames(3);
        Assert.Equal([(Ben, 7)], received);
    }

    [Fact]
    public void An_invalid_message_does_not_end_its_stream()
    {
        using var received = PipeOf(_world.Owner).OnReceiveMessage().ToLiveList();
        // A single raw byte is no valid message for the int pipe. If the error ended the
        // subscription, the 7 that follows would be lost.
        _ben.Messages.SendMessage(Ben, WorldMessageSendType.All, Type, [1]);
        PipeOf(_ben).SendMessage(Ben, 7);
        _world.App.Frames(3);
        Assert.Equal([(Ben, 7)], received);
    }

    [Fact]
    public void A_state_is_sent_to_all_and_repeated_for_late_joiners()
    {
        byte[] large = [.. Enumerable.Repeat((byte)5, 500)];
        _ann.Components.Register(
            new Note(Ann)
            {
                IsSender = true,
                IsDirty = true,
                Data = large,
            }
        );
        _world.App.Seconds(0.2f);
        Assert.Equal(large, _annsNoteAtOwner.Data);

        var late = new Note(Ann);
        // The state went out before eve came and is not marked dirty again, so only a repetition
        // within the 6 s can bring it.
        _world.Join("eve").Components.Register(late);
        _world.App.Seconds(6);
        Assert.Equal(large, late.Data);
    }

    [Fact]
    public void A_member_who_sends_their_first_state_receives_the_latest_states_of_others_at_once()
    {
        SayOnce(_ann, Ann, [5]);
        // This wait and the two of 0.3 s add up to 2.6 s, which is less than the time between
        // repetitions. What reaches ben at the end must be due to his own first state.
        _world.App.Seconds(2);
        var annsNoteAtBen = new Note(Ann);
        _ben.Components.Register(annsNoteAtBen);
        _ann.Components.Register(new Note(Ben));
        _world.App.Seconds(0.3f);
        // Registering a receiver is not enough to be sent the state.
        Assert.Empty(annsNoteAtBen.Data);
        SayOnce(_ben, Ben, [6]);
        _world.App.Seconds(0.3f);
        Assert.Equal([5], annsNoteAtBen.Data);

        static void SayOnce(TestWorld.Device device, int member, byte[] data) =>
            device.Components.Register(
                new Note(member)
                {
                    IsSender = true,
                    IsDirty = true,
                    Data = data,
                }
            );
    }

    [Theory]
    [InlineData("eve", false)]
    [InlineData("ann", true)]
    public void A_new_viewer_and_a_returning_member_receive_the_owners_latest_state_at_once(string user, bool isMember)
    {
        _world.Owner.Components.Register(
            new Note(1)
            {
                IsSender = true,
                IsDirty = true,
                Data = [5],
            }
        );
        var ownersNoteAtBen = new Note(1);
        _ben.Components.Register(ownersNoteAtBen);
        _world.App.Seconds(1);
        ownersNoteAtBen.Data = [];
        _world.App.Finish(App.Frame.Until(() => ownersNoteAtBen.Data.Length > 0)); // just repeated: the next time is 3 s away
        if (isMember)
            _ann.Leave();
        // The device is made without Join, so eve stays a mere viewer. ann is still a member,
        // since her device left without Match.Leave, and gets her membership back.
        var newcomer = new TestWorld.Device(user, _world);
        var late = new Note(1);
        newcomer.Components.Register(late);
        _world.App.Seconds(1);
        Assert.Equal(isMember, newcomer.Match.Me is not null);
        Assert.Equal([5], late.Data);
    }

    [Fact]
    public void A_state_that_is_held_back_reaches_the_others_only_afterwards()
    {
        var annsNote = new Note(Ann)
        {
            IsSender = true,
            IsDirty = true,
            IsHeldBack = true,
            Data = [5],
        };
        _ann.Components.Register(annsNote);
        _world.App.Seconds(4); // also when all is repeated
        Assert.Empty(_annsNoteAtOwner.Data);
        // The note is not marked dirty again, so being held back must not have used up its change.
        annsNote.IsHeldBack = false;
        _world.App.Seconds(0.3f);
        Assert.Equal([5], _annsNoteAtOwner.Data);
    }

    [Fact]
    public void A_state_is_taken_only_from_its_member()
    {
        // The entry names ann, but ben sends it under his own id, and the two do not agree.
        SendAnnsNote(_ben, [1]);
        Assert.Empty(_annsNoteAtOwner.Data);
    }

    [Fact]
    public void Oversized_or_invalid_data_is_dropped_and_the_component_keeps_working()
    {
        SendAnnsNote(_ann, [1]);
        // The zeros shrink to little when deflated, so the limit has to apply to the inflated
        // size, here one byte too many.
        SendAnnsNote(_ann, new byte[WorldWire.MaxInflatedBytes + 1]);
        // An empty state makes Note.SetData throw. The old value must remain, and the next valid
        // state must still get through.
        SendAnnsNote(_ann, []);
        Assert.Equal([1], _annsNoteAtOwner.Data);
        SendAnnsNote(_ann, [2]);
        Assert.Equal([2], _annsNoteAtOwner.Data);
    }

    [Fact]
    public void States_are_played_back_with_a_delay_and_interpolated()
    {
        var queue = new WorldSyncQueue<Moment>();
        queue.Enqueue(new(5000));
        _world.App.Seconds(0.1f);
        queue.Enqueue(new(5100));
        _world.App.Seconds(0.1f);
        Assert.True(queue.TryDequeue(out var around));
        Assert.Equal((5000, 5100), (around.SyncData1.Timestamp, around.SyncData2!.Timestamp));
        // Some 0.2 s after the first entry, playback without a delay would be at 5200. The
        // accepted range means a lag of 110 to 170 ms, which falls between the two entries.
        Assert.InRange(around.SyncTime, 5030, 5090);
    }

    private static WorldMessagePipe<int> PipeOf(TestWorld.Device device) => device.Messages.CreateIntPipe(WorldMessageSendType.All, Type);

    /// <summary>
    /// Sends a state in ann's name and tag from any device, under that device's own member id. The
    /// sender must be a member, as Me is needed. The three frames let the entry arrive before the
    /// caller checks.
    /// </summary>
    private void SendAnnsNote(TestWorld.Device from, byte[] data)
    {
        var entry = new Protobuf.WorldSyncComponentData
        {
            MemberId = Ann,
            Tag = _annsNoteAtOwner.Tag,
            Data = ByteString.CopyFrom(WorldWire.Deflate(data)),
            CompressionFormat = Protobuf.WorldDataCompressionFormat.Deflate,
        };
        from.Messages.CreateProtobufPipe<Protobuf.WorldSyncComponentDataList>(WorldMessageSendType.All, WorldMessageType.WorldSyncComponentDataList)
            .SendMessage(from.Match.Me!.MemberId, new() { List = { entry } });
        _world.App.Frames(3);
    }

    private sealed record Moment(int Timestamp) : IWorldSyncQueueData;

    /// <summary>
    /// The tag is the same for all notes, so they are told apart by MemberId alone. Flags are set
    /// by the tests, and SetData refuses empty data to give them a state that is invalid.
    /// </summary>
    private sealed class Note(int memberId) : IWorldSyncComponent
    {
        public byte[] Data { get; set; } = [];
        public int MemberId => memberId;
        public string Tag => "note";
        public bool IsSender { get; set; }
        public bool IsDirty { get; set; }
        public bool IsHeldBack { get; set; }

        public byte[] GetData() => Data;

        public void SetData(byte[] data) => Data = data.Length > 0 ? data : throw new InvalidDataException("The note is empty.");

        public void ClearIsDirty() => IsDirty = false;

        public void Dispose() { }
    }
}
