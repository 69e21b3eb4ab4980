/*
 * Exercises values that devices share under a key, with the owner's and the viewer's devices both
 * run by the owner's app loop. A test makes a communicator for a device, usually joins it to the
 * owner's game with Initiallize, and then creates the values. Their constructor takes no
 * communicator, so a value has to be created after the communicator of its own device and before
 * that of the next one. Some tests skip the relay and feed a received state straight into
 * UpdatePhaseExternally, as JSON that goes from key to user id to value and timestamp.
 */
namespace Tesmira.Features;

/// <summary>An owner and a viewer, through the local servers' relay.</summary>
public sealed class SynchronizedValueTests
{
    [Fact]
    public void Persistent_values_keep_their_true_sender_and_reach_late_joiners()
    {
        using var owner = new TestLive();
        owner.Start("Hello");
        var game = owner.App.Finish(owner.Get<MediaRepository>().LiveGameStartAsync(1, 1, default)).Result.LiveGame;
        var viewer = owner.Watch("eve");
        // The match still lists a guest who has just left the stage.
        Connect(owner, new CollabUser(viewer.Id));
        // These three belong to the owner because they are created before the viewer's
        // communicator exists. The viewer creates its own objects with the same keys further down.
        var ownersScore = new SynchronizedValue<int>("score", isRemained: true);
        var ownersPlace = new SynchronizedValue<Vector3>("place");
        var cheers = new SynchronizedValue<string>("cheer", isRemained: true, allowViewerSending: true, "");
        ownersScore.SetValue(6);
        ownersScore.SetValue(7);
        // Waits longer than one send interval, so that the 7 has left the owner before the viewer
        // connects. The viewer can then get it only as a kept value.
        owner.App.Frames(SynchronizedValue.SendIntervalFrameCount + 1);

        var line = Connect(viewer);
        var score = new SynchronizedValue<int>("score", isRemained: true);
        var place = new SynchronizedValue<Vector3>("place");
        var cheer = new SynchronizedValue<string>("cheer", isRemained: true, allowViewerSending: true, "");
        // The place is not a remaining value, so it is set only now that the viewer is connected
        // and has an object for the key.
        ownersPlace.SetValue(new(1, 2, 3));
        owner.Until(() =>
            score.GetReactivePropertyOfPlayer().CurrentValue == 7 && place.GetReactivePropertyOfHost().CurrentValue == new Vector3(1, 2, 3)
        );

        // The score does not allow viewers to send, so the 99 must not reach the owner. The two
        // actions after it carry a text instead of packets, and a null beside a packet that names
        // the owner as its sender. Neither may stop the valid cheer that follows.
        score.SetValue(99);
        line.SendAction(SynchronizedValue.DataNameSpace, "no packets", SynchronizeCommunicator.ActionMode.Command);
        line.SendAction(
            SynchronizedValue.DataNameSpace,
            new SynchronizedValuePacket?[] { null, new("cheer", "boo", true, owner.Id, 1) },
            SynchronizeCommunicator.ActionMode.Command
        );
        cheer.SetValue("hurray");
        // Setting a value does not show it on the viewer's own device at once; it appears there in
        // a later frame.
        Assert.Null(cheer.GetReactivePropertyForAll().CurrentValue);
        owner.Until(() => cheer.GetReactivePropertySpecifiedByPumloId(viewer.Id).CurrentValue == "hurray");
        // A single key proves that the packet bearing the owner's id was not booked under the
        // owner. Likewise, the lone 7 in the next check proves that the 99 was not added.
        Assert.Equal([viewer.Id], cheers.GetReactivePropertyForAll().CurrentValue!.Keys);
        Assert.Equal([7], ownersScore.GetReactivePropertyForAll().CurrentValue!.Values);

        // Joins a device to the owner's game. Without guests in the list, a device other than the
        // owner's joins as a viewer.
        SynchronizeCommunicator Connect(TestLive device, params CollabUser[] guests)
        {
            var communicator = MakeCommunicator(device);
            owner.App.Finish(communicator.Initiallize(game, owner.Id, guests, default));
            return communicator;
        }
    }

    [Fact]
    public void The_owners_values_survive_an_unnoticed_disconnection()
    {
        using var owner = new TestLive();
        owner.Start("Hello");
        var game = owner.App.Finish(owner.Get<MediaRepository>().LiveGameStartAsync(1, 1, default)).Result.LiveGame;
        var viewer = owner.Watch("eve");
        var line = MakeCommunicator(owner);
        owner.App.Finish(line.Initiallize(game, owner.Id, [], default));
        var score = new SynchronizedValue<int>("score", isRemained: true);
        score.SetValue(7);
        owner.App.Frames(SynchronizedValue.SendIntervalFrameCount + 1);
        var viewersLine = MakeCommunicator(viewer);
        owner.App.Finish(viewersLine.Initiallize(game, owner.Id, [], default));
        var seen = new SynchronizedValue<int>("score", isRemained: true).GetReactivePropertyOfHost();
        owner.Until(() => seen.CurrentValue == 7);

        // As if the 8 had never arrived: after a reconnection the relay sends the owner the value that it has.
        score.SetValue(8);
        owner.App.Frames(SynchronizedValue.SendIntervalFrameCount + 1);
        // The placeholder is replaced afterwards because the JSON is full of braces, which would
        // clash with interpolation.
        line.UpdatePhaseExternally("""{"SynchronizedValue":{"score":{"ME":{"value":6,"timestamp":1}}}}""".Replace("ME", owner.Id));

        // The owner keeps its own 8 although the relay reports 6, and the viewer must end up with
        // 8 as well.
        Assert.Equal(8, score.GetReactivePropertyOfHost().CurrentValue);
        owner.Until(() => seen.CurrentValue == 8);

        // The clock has been set back since the owner's last program.
        foreach (var device in new[] { line, viewersLine })
            device.UpdatePhaseExternally("""{"SynchronizedValue":{"score":{"ME":{"value":9,"timestamp":9999999999999}}}}""".Replace("ME", owner.Id));
        // Both devices now hold 9 under a timestamp ahead of the present clock. The next value
        // must still count as newer on the viewer, or it would stay at 9.
        score.SetValue(10);
        owner.Until(() => seen.CurrentValue == 10);
    }

    [Fact]
    public void A_guest_who_leaves_the_stage_before_the_match_starts_joins_it_as_a_viewer()
    {
        using var owner = new TestLive();
        owner.Start("Hello");
        var game = owner.App.Finish(owner.Get<MediaRepository>().LiveGameStartAsync(1, 1, default)).Result.LiveGame;
        var guest = owner.Watch("eve");
        owner.App.Finish(MakeCommunicator(owner).Initiallize(game, owner.Id, [], default));
        CollabUser[] guests = [new(guest.Id)];
        SetGuests(guest, guests);
        var line = MakeCommunicator(guest);
        var hasBegunAnew = false;
        // ReleaseFunc serves as the sign that the device has dropped its attempt as a guest and
        // started over.
        line.ReleaseFunc = () => hasBegunAnew = true;
        App.Time.Scale = 0; // however long the relay takes: after too long a wait the device would ask again, now as a viewer
        var joining = line.Initiallize(game, owner.Id, guests, default);
        // The guest must already be in a match, but not yet admitted by the owner, when it leaves
        // the stage. Leaving sooner would not test the change of role.
        owner.Until(() => line.GetMatchId() is not null);
        owner.App.Frames();

        // The guest's own list is emptied before the owner's list names it, so the late admission
        // meets a device that is no longer a guest.
        SetGuests(guest);
        SetGuests(owner, guests);
        owner.Until(() => joining.IsCompleted);

        Assert.True(hasBegunAnew);
    }

    [Fact]
    public void A_guest_who_joined_while_the_owner_was_disconnected_gets_into_the_match()
    {
        using var owner = new TestLive();
        owner.Start("Hello");
        var game = owner.App.Finish(owner.Get<MediaRepository>().LiveGameStartAsync(1, 1, default)).Result.LiveGame;
        var guest = owner.Watch("eve");
        owner.App.Finish(MakeCommunicator(owner).Initiallize(game, owner.Id, [], default));
        var line = owner.Get<MultiGameClientService>();
        // Once the relay names this guest, it has read all that was sent before. Else that could arrive after the new connection's messages.
        var answer = line.OnReceiveMessage.FirstAsync(static message => message.System?.MatchUpdate?.Members is [{ PumloId: "ann" }]);
        SetGuests(owner, new CollabUser("ann"));
        owner.Until(() => answer.IsCompleted);
        line.Close();
        CollabUser[] guests = [new(guest.Id)];
        SetGuests(owner, guests);
        SetGuests(guest, guests);
        // Gives the owner a few frames to notice the new list while it cannot send. The guest gets
        // in only if that list still reaches the relay after the reconnection.
        owner.App.Frames(5);
        line.Connect(game.WebSocketEndpoint); // as the socket does by itself after a break
        owner.Until(() => line.CanSend);

        var joining = MakeCommunicator(guest).Initiallize(game, owner.Id, guests, default);
        owner.Until(() => joining.IsCompleted);
    }

    [Theory]
    [InlineData("2.5", 2)]
    [InlineData("\"12\"", 12)]
    [InlineData("\"many\"", 0)]
    [InlineData("1e40", 0)]
    [InlineData("{}", 0)]
    public void A_value_received_before_its_key_exists_is_converted_if_possible(string json, int expected)
    {
        using var device = new TestLive();
        // The state arrives before any object says that the key holds an int, so the conversion
        // has to wait until the value is created.
        MakeCommunicator(device).UpdatePhaseExternally("""{"SynchronizedValue":{"score":{"ann":{"value":X,"timestamp":1}}}}""".Replace("X", json));

        // The initial value is -1, which tells a failed conversion apart: "many", 1e40 (too large
        // for an int) and {} give 0, not -1.
        Assert.Equal(expected, new SynchronizedValue<int>("score", true, false, -1).GetReactivePropertySpecifiedByPumloId("ann").CurrentValue);
    }

    [Fact]
    public void Values_arrive_in_the_order_in_which_they_were_set()
    {
        using var device = new TestLive();
        var line = MakeCommunicator(device);
        var seen = new List<string>();
        foreach (var key in new[] { "page", "turn" })
            new SynchronizedValue<int>(key, isRemained: true).OnAnyReactivePropertyChanged().Subscribe(_ => seen.Add(key));

        // The JSON names page first, but turn has the lower timestamp, 8 against 9, and so must be
        // reported first.
        line.UpdatePhaseExternally("""{"SynchronizedValue":{"page":{"ann":{"value":2,"timestamp":9}},"turn":{"ann":{"value":1,"timestamp":8}}}}""");

        Assert.Equal(["turn", "page"], seen);
    }

    /// <summary>The servers know nothing of guests whom a test names, and would say so with the live's next status.</summary>
    private static void SetGuests(TestLive device, params CollabUser[] guests)
    {
        device.State.StopMediaPolling();
        device.State.CollabUsers = guests;
    }

    /// <summary>
    /// Each call makes a new communicator in a child container of its own, so one device can have
    /// several. It is not connected until Initiallize is called.
    /// </summary>
    private static SynchronizeCommunicator MakeCommunicator(TestLive device) =>
        device.Get<Container>().CreateChild(container => container.Bind<SynchronizeCommunicator>().Single()).Resolve<SynchronizeCommunicator>();
}
