/*
 * Checks the components that start action chains: trigger areas, buttons, seats, timers, and
 * joining or leaving players. Start places the tested components on an object named It beside the
 * shared Scene. A dispatcher writes its out values into $a and $b and runs Tell, which appends
 * them to the list Told, so Told reads as a log of events in the order they happened. Tests cause
 * events through Cross, Join, Leave, Lock or passing time, and then compare that log.
 */
using static Tesmira.Worlds.WorldMatchMemberRole;

namespace Tesmira.Worlds;

public class DispatcherTests
{
    private const string Scene = """
        <Object name='Flag'><WorldBoolVariable /></Object>
        <Object name='Told'><WorldListObjectVariable /></Object>
        <Object name='Tell'><WorldListAnyAddAction list='@Told' item='$a' /><WorldListAnyAddAction list='@Told' item='$b' /></Object>
        <Object name='Seat'><WorldRidableItem targetPoint='.' /></Object>
        """;

    /// <summary>
    /// Player1 is the owner and Player2 a visitor; mine tells which one is local, with 0 for
    /// neither. Without attributes the restriction admits the local player, so mine 0 logs nothing.
    /// ViewOrControl then lets the owner through, and Other admits the player who is not local.
    /// </summary>
    [Theory]
    [InlineData("", 2, "Player2 True Player2 False")]
    [InlineData("", 0, "")]
    [InlineData("playerAttr='ViewOrControl'", 0, "Player1 True Player1 False")]
    [InlineData("playerAttr='Other'", 2, "Player1 True Player1 False")]
    [InlineData("playerAttr='All' playerRole='Visitor'", 1, "Player2 True Player2 False")]
    public void An_area_runs_its_actions_only_for_the_intended_players(string restriction, int mine, string expected)
    {
        using var script = Start(
            $"<WorldTriggerDispatcher enterAction='Tell' exitAction='Tell' outTriggerPlayer='$a' outIsEnter='$b'><TriggerPlayerRestriction {restriction} /></WorldTriggerDispatcher>"
        );

        // The array is built first, so both players have joined before the first one crosses.
        foreach (var player in new[] { script.Join(1, Owner, mine == 1), script.Join(2, Visitor, mine == 2) })
        {
            Cross(script, player, isEnter: true);
            Cross(script, player, isEnter: false);
        }

        Assert.Equal(expected, script.Read("Told"));
    }

    [Fact]
    public void An_area_counts_its_players_even_when_they_disappear()
    {
        using var script = Start(
            "<WorldCountPlayerTriggerDispatcher restriction='AllMember' action='Tell' outStayCount='$a' outIsEnter='$b'><TriggerPlayerRestriction playerAttr='All' playerRole='AllMember' /></WorldCountPlayerTriggerDispatcher>"
        );
        var me = script.Join(1, Owner, isMine: true);
        var other = script.Join(2, Visitor);

        Cross(script, me, isEnter: true);
        Cross(script, other, isEnter: true);
        // The departure and the late exit of the same player lower the count once, from 2 to 1.
        // The log also begins with 0 False, before anybody enters, and the flag stays True while
        // someone remains inside.
        script.Leave(other);
        Cross(script, other, isEnter: false);
        Cross(script, me, isEnter: false);

        Assert.Equal("0 False 1 True 2 True 1 True 0 False", script.Read("Told"));
    }

    [Fact]
    public void A_guest_who_becomes_a_visitor_loses_a_guests_button()
    {
        using var script = Start("<Button /><WorldActionButton restriction='OwnerOrCollabUser' action='Tell' />");
        Assert.False(script["It"].Active);

        var me = script.Join(2, WorldMatchMemberRole.CollabUser, isMine: true);
        Assert.True(script["It"].Active);

        // ChangeRole returns the changed member, and assigning it to the player is what makes the
        // button check its restriction again.
        me.Member = me.Member!.ChangeRole(Visitor);
        Assert.False(script["It"].Active);
    }

    [Fact]
    public void A_button_without_a_chain_is_there_until_the_user_may_not_use_it()
    {
        using var script = Start("<Button /><WorldActionButton restriction='Anonymous' />");
        Assert.True(script["It"].Active);

        script.Join(1, Owner, isMine: true);
        Assert.False(script["It"].Active);
    }

    [Fact]
    public void A_ride_button_works_while_a_seat_is_free_and_the_seat_reports_its_riders()
    {
        // With setInteractiveOnDisabled the button stays visible and loses its interactability
        // instead. Its action '.' is the ride action on the same object.
        using var script = Start(
            """
            <Button /><WorldActionButton restriction='AllMember' action='.' setInteractiveOnDisabled='true' /><WorldRidableItemRideListAction list='Seat' ride='true' />
            <WorldRidableItemTriggerDispatcher ridableItem='Seat' rideAction='Tell' getOffAction='Tell' outTriggerPlayer='$a' outIsRide='$b'><TriggerPlayerRestriction playerAttr='All' /></WorldRidableItemTriggerDispatcher>
            """
        );
        var seat = script["Seat"].Require<WorldRidableItem>();
        var button = script["It"].Require<Button>();
        // Collecting starts before the runs, so that a request made while the seat is taken would
        // show up as a second entry.
        var requests = script.Rides.OnRequestRide.ToLiveList();
        script.Join(1, Owner, isMine: true);
        var other = script.Join(2, Visitor);

        seat.Lock(other);
        script.Run("It");
        Assert.False(button.Interactable);
        seat.Unlock(other);
        script.Run("It");

        Assert.True(button.Interactable);
        Assert.Equal([seat], requests);
        Assert.Equal("Player2 True Player2 False", script.Read("Told"));
    }

    [Fact]
    public void Furniture_stops_for_everybody_when_its_rider_gets_off()
    {
        using var script = Start(
            "<RoomFurnitureAnimationObject itemAnimator='.' /><Animator /><RoomRidableSyncAnimator ridableItem='Seat' animationRoomFurniture='.' />"
        );
        var seat = script["Seat"].Require<WorldRidableItem>();
        var swing = script["It"].Require<RoomFurnitureAnimationObject>();
        var modes = swing.OnModeChanged.ToLiveList();
        var me = script.Join(1, Owner, isMine: true);
        script.App.Frames(2);

        seat.Lock(me);
        swing.SetMode(1, shouldNotifyToRemote: false);
        seat.Unlock(me);

        Assert.Equal(0, swing.Mode);
        // The mode goes from 0 to 1 and back, yet one change is reported, because the start was
        // set without notifying others.
        Assert.Equal([true], modes);
    }

    [Fact]
    public void An_interval_restarts_after_a_pause()
    {
        // Ticks at 1 s and 2 s log 0 and 1. The remaining 0.7 s is dropped by the pause: if it
        // were kept, the final 1.7 s would reach two ticks instead of one, and the count starts
        // again at 0.
        using var script = Start("<WorldIntervalDispatcher intervalSeconds='1' pause='@Flag' action='Tell' outCurrentCount='$a' />");

        script.App.Seconds(2.7f);
        script.Write("Flag", true);
        script.App.Seconds(2);
        script.Write("Flag", false);
        script.App.Seconds(1.7f);

        Assert.Equal("0 1 0", script.Read("Told"));
    }

    [Fact]
    public void Actions_run_when_players_join_and_leave()
    {
        // On awake $b is unset, so that event logs a single word.
        using var script = Start(
            """
            <WorldGameObjectEventDispatcher onAwake='.' /><WorldAssignStringAction left='$a' right='awake' nextAction='Tell' />
            <WorldPlayerSpawnTriggerDispatcher spawnAction='Tell' despawnAction='Tell' outTriggerPlayer='$a' outIsSpawn='$b'><TriggerPlayerRestriction playerAttr='All' /></WorldPlayerSpawnTriggerDispatcher>
            """
        );

        script.Leave(script.Join(1, Owner));

        Assert.Equal("awake Player1 True Player1 False", script.Read("Told"));
    }

    private static TestScript Start(string components) => new($"{Scene}<Object name='It'>{components}</Object>");

    private static void Cross(TestScript script, WorldPlayer player, bool isEnter)
    {
        script["It"].Require<WorldTriggerItemBase>().TriggerEvent(isEnter, player);
        // Frames pass after each crossing so that its report is in the log before the next one
        // begins.
        script.App.Frames(2);
    }
}
