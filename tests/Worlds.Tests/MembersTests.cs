/*
 * Runs the owner and several users as devices in one TestWorld and compares the member lists they
 * end up with. Members lists each member as id, name and role. Ids are handed out in order of
 * joining, and a user who was removed and returns to the running world gets a new one. Tests cause
 * an event, move time on with Seconds and then read the list on a device. The telescope tests use
 * the same world to set up a user who only watches.
 */
namespace Tesmira.Worlds;

public sealed class MembersTests : IDisposable
{
    /// <summary>
    /// There is one place beside the owner, so a second user has to wait or watch. A guest does not
    /// take up that place.
    /// </summary>
    private readonly TestWorld _world = new(maxVisitors: 1);

    public void Dispose() => _world.Dispose();

    [Fact]
    public void A_disconnected_visitor_is_removed_within_two_intervals_and_the_longest_waiting_user_joins()
    {
        var ann = _world.Join("ann");
        var ben = _world.Join("ben");
        var eve = _world.Join("eve");
        _world.App.Seconds(60);
        Assert.Equal("1 owner Owner, 2 ann Visitor", eve.Members);

        // Only the connection closes and no departure is announced, so the world has to notice the
        // silence by itself.
        ann.Connection.Close();
        _world.App.Seconds(20);
        Assert.DoesNotContain("ann", eve.Members);
        _world.App.Seconds(6);
        Assert.Equal("1 owner Owner, 3 ben Visitor", eve.Members);
        // ben asked before eve and gets the place, with id 3, as ann's 2 is not given out again.
        Assert.Equal((3, null), (ben.Match.Me?.MemberId, eve.Match.Me));
    }

    [Fact]
    public void Whoever_only_watches_can_leave_while_the_owner_looks_through_a_telescope()
    {
        var live = new SceneObject("Live").Add<BackKeyTarget>();
        var hasLeft = false;
        live.Presses.Subscribe(_ => hasLeft = true).AddTo(live);
        var (_, moon) = LeadOwnerToTelescope();
        _world.App.Seconds(1);
        Assert.True(moon.Active);
        // The telescope was triggered by the owner's avatar, so on the watcher's device the key
        // must still reach Live and not be taken up by the telescope.
        _world.App.Press(Key.Escape);
        _world.App.Seconds(1);
        Assert.True(hasLeft);
    }

    [Fact]
    public void Only_who_stops_at_a_telescope_looks_through_it()
    {
        var (owner, moon) = LeadOwnerToTelescope();
        // Moves the owner by one unit per second. The moon must stay hidden during the walk and
        // appear once the subscription is disposed.
        var walk = owner.Each(Stage.Start).Subscribe(_ => owner.Position += App.Time.Delta * Vector3.UnitX);
        _world.App.Seconds(1);
        Assert.False(moon.Active);
        walk.Dispose();
        _world.App.Seconds(1);
        Assert.True(moon.Active);
    }

    [Fact]
    public void A_visitor_who_leaves_is_gone_at_once()
    {
        var ann = _world.Join("ann");
        ann.Match.Leave();
        ann.Leave();
        // Half a second is far less than the 20 s allowed for a lost connection above, so only an
        // announced departure can pass.
        _world.App.Seconds(0.5f);
        Assert.Equal("1 owner Owner", _world.Owner.Members);
    }

    [Fact]
    public void A_guest_who_leaves_does_not_stay_as_a_visitor()
    {
        var ann = _world.Join("ann");
        _world.SetGuests("ann");
        ann.Match.Leave();
        ann.Leave();
        // Ending the guest role turns a guest who is present into a visitor, so the departure must
        // have been noted while ann was still a guest.
        _world.SetGuests();
        Assert.Equal("1 owner Owner", _world.Owner.Members);
    }

    [Fact]
    public void A_guest_who_returns_at_once_stays()
    {
        var ann = _world.Join("ann");
        _world.SetGuests("ann");
        ann.Match.Leave();
        ann.Leave();
        // ann is back before any time has passed. The earlier departure must not remove her later,
        // and she keeps id 2.
        _world.Join("ann");
        _world.App.Seconds(0.5f);
        _world.SetGuests();
        Assert.Equal("1 owner Owner, 2 ann Visitor", _world.Owner.Members);
    }

    [Fact]
    public void A_blocked_visitor_leaves_and_stays_away_until_unblocked()
    {
        var ann = _world.Join("ann");
        _world.Relay.SetBlocked("ann", isBlocked: true);
        _world.App.Seconds(0.5f);
        Assert.Equal("1 owner Owner", ann.Members);
        // This is twice the 6 s that are enough for her return below, so a block that only removed
        // her once would show.
        _world.App.Seconds(12);
        Assert.Equal("1 owner Owner", ann.Members);
        _world.Relay.SetBlocked("ann", isBlocked: false);
        _world.App.Seconds(6);
        Assert.Equal("1 owner Owner, 3 ann Visitor", ann.Members);
    }

    [Fact]
    public void A_disconnection_of_the_owner_removes_no_visitor()
    {
        var ann = _world.Join("ann");
        _world.Owner.Connection.Close();
        // The owner hears nobody for longer than the 20 s after which a silent visitor is gone,
        // yet must not count that time against ann.
        _world.App.Seconds(22);
        _world.Owner.Connection.Connect();
        _world.App.Seconds(30);
        Assert.Equal("1 owner Owner, 2 ann Visitor", ann.Members);
        Assert.Equal(ann.Members, _world.Owner.Members);
    }

    [Fact]
    public void A_visitor_keeps_the_id_as_a_guest_and_stays_afterwards_if_there_is_room()
    {
        var ann = _world.Join("ann");
        // Only the role changes, both on becoming a guest and on going back, while id 2 stays.
        _world.SetGuests("ann");
        Assert.Equal("1 owner Owner, 2 ann CollabUser", ann.Members);
        _world.SetGuests();
        Assert.Equal("1 owner Owner, 2 ann Visitor", ann.Members);

        _world.SetGuests("ann");
        // ann's place is free while she is a guest, so ben takes it as 3. When her guest role ends
        // there is no room left, and she drops out.
        _world.Join("ben");
        _world.SetGuests();
        Assert.Equal("1 owner Owner, 3 ben Visitor", ann.Members);
    }

    [Fact]
    public void A_restarted_world_removes_its_members_before_it_reuses_their_ids()
    {
        _world.Join("ann");
        var ben = _world.Join("ben");
        _world.SetGuests("ben");
        Assert.Equal("1 owner Owner, 2 ann Visitor, 3 ben CollabUser", ben.Members);
        var changes = new List<string>();
        ben.Match.Match.OnAddMember.Subscribe(member => changes.Add($"+{member.MemberId} {member.PumloId}"));
        ben.Match.Match.OnRemoveMember.Subscribe(member => changes.Add($"-{member.MemberId} {member.PumloId}"));
        // A change of role would add an entry of its own, so the expected list also proves that no
        // old member was turned into a new one.
        ben.Match.Match.OnRoleChangedMember.Subscribe(member => changes.Add($"{member.MemberId} is {member.PumloId}"));

        // The new world counts from 2 again and gives ben the id that ann had. Both old members
        // must therefore go before the first new one is added, or id 2 would stand for two users.
        _world.Owner.Leave();
        _world.Join("owner");
        _world.App.Seconds(10);
        Assert.Equal(["-2 ann", "-3 ben", "+2 ben", "+3 ann"], changes);
    }

    [Fact]
    public void A_request_to_join_as_another_user_is_ignored()
    {
        var ann = _world.Join("ann");
        // As a guest ann leaves the visitor's place free. Otherwise ben would be kept out merely
        // because the world is full, and the test would prove nothing.
        _world.SetGuests("ann");
        ann.Messages.CreateProtobufPipe<Protobuf.JoinWorldMatchRequest>(WorldMessageSendType.Owner, WorldMessageType.JoinWorldMatchRequest)
            .SendMessage(WorldMatchMember.InvalidMemberId, new() { PumloId = "ben" });
        _world.App.Seconds(1);
        Assert.DoesNotContain("ben", _world.Owner.Members);
    }

    /// <summary>Seen by somebody who only watches, because the world is full.</summary>
    private (SceneObject Owner, SceneObject Moon) LeadOwnerToTelescope()
    {
        // ann fills the only place, so eve, whose Match is bound below, has no member of her own.
        _world.Join("ann");
        var container = new Container();
        container.Bind<WorldMatchManager>().ToInstance(_world.Join("eve").Match);
        // The manager gets null for both arguments, so code that these tests reach must not use
        // them.
        container.Bind<WorldCameraManager>().ToInstance(new WorldCameraManager(null!, null!));
        var owner = new SceneObject("Owner").Add<WorldPlayer>();
        owner.SetupWorldPlayer(new("owner", 1, WorldMatchMemberRole.Owner), isMyAvatar: false);
        var telescope = container.Instantiate(App.Assets.Load<ObjectTemplate>("Telescope")!);
        telescope.Require<WorldRecommendCamera>().TriggerEvent(true, owner);
        return (owner.Owner, telescope.Find("Moon")!);
    }
}
