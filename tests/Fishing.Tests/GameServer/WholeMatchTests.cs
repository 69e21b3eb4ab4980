/*
 * Plays matches against the local servers as a client would, over the real link and the REST calls
 * together. StartMatch signs in the host anna and the guest ben, creates the match and returns a
 * connected Fisher for each. The tests then fish, break connections, restart the servers or send
 * broken frames, and compare what both players and the accounts show afterwards. Messages arrive
 * while the harbour runs, so the checks wait through Last, Until or Finish.
 */
using System.Net.Sockets;
using System.Text;
using Tesmira.LocalServers;

namespace Tesmira.Fishing;

public class WholeMatchTests
{
    [Fact]
    public void Owner_and_guest_sign_in_and_play_both_halves_and_the_boss_with_a_reconnection()
    {
        using var harbour = new Harbour();
        var (anna, ben, _) = StartMatch(harbour);
        var annasMedals = anna.Client.Me.Medal;
        var bensMedals = ben.Client.Me.Medal;
        using var viewer = new VodoDedicatedGameService(new Preference());
        var relay = new Subject<string?>();
        var seenByViewer = new List<string>();
        // The viewer has no connection of its own: what anna's link passes on reaches it through
        // the relay.
        anna.Link.EnableProxyServer(relay.OnNext);
        viewer.EnableProxyClient(relay);
        foreach (var key in new[] { "custom_property", "event_list", "snap_shot" })
            viewer.DgsObservable(key).Subscribe(_ => seenByViewer.Add(key));

        anna.Link.SendKeyValueParam("custom_property", Cast(anna.Client.Id));
        // The sender gets the property back too, with the z that Cast put in.
        Assert.All(
            [anna, ben],
            fisher => Assert.Equal(-2, (float)DGSCustomProperty.GetResponse(fisher.Last("custom_property"))!.Data!["position"]!["z"]!)
        );
        // Ben can help once the list of players to support has exactly one entry.
        harbour.Until(() => CollabBonusButtonList.GetResponse(ben.Last("collab_bonus_player_list"))!.Players is [_]);
        ben.Link.SendKeyValueParam("collab_bonus_update", ben.Client.Id);
        var bonus = CollabBonusUpdateResponse.GetResponse(anna.Last("collab_bonus_update_response"))!;
        Assert.Equal((true, 10, bensMedals + 500), (bonus.Success, bonus.DiffBossGaugePercent, bonus.Medal));
        Assert.Equal([200, 200], BossGaugeControlList.GetResponse(ben.Last("boss_gauge_control_list"))!.Controls!.Select(control => control.Medal));

        FishUntil(GameEventType.SecondHalfPhaseStart);
        // This fish is hooked but not landed when the connection breaks. The catch sent for it
        // after the reconnection must have no effect, which is checked at the end.
        var lost = anna.Hook();
        anna.Link.Disconnect();
        // Waits until the server has noticed the loss and tells ben of a single remaining player.
        harbour.Until(() => PlayerList.GetResponse(ben.Last("player_list"))!.Players is [_]);
        // Without this, Last would return the snapshot of the first connection at once.
        anna.All("snap_shot").Clear();
        anna.Connect();
        anna.Link.SendKeyValueParam("fish_catch", new { lost.FishShadowId, BetId = 1 });
        var snapshot = SnapShot.GetResponse(anna.Last("snap_shot"))!;
        Assert.Equal(PhaseCategory.SecondHalf, snapshot.CurrentPhase);
        // The gauge must have survived the break: it stands where anna's last catch left it.
        Assert.Equal(anna.Catches.Last().BossGaugeInfo!.CurrentPoint, snapshot.NormalBossGauge!.CurrentPoint);

        FishUntil(GameEventType.BossPhaseStart);
        Assert.Equal(75_000, CountDownGaugeInfo.GetResponse(ben.Last("count_down_gauge_info"))!.BossPhaseTimeMs);
        var missions = ProgressEventMissionDictionary.GetResponse(
            ben.Events.Single(played => played.EventType == GameEventType.BossPhaseChangeEnd).Payload
        )!;
        Assert.Equal(3, missions.ProgressEventMissionList![ben.Client.Id].Single().NeedFishNum);
        // The checks below need this fish to be landed, so the command comes before it is hooked.
        harbour.Command("fish-land true", anna.Client);
        var shadow = anna.Hook();
        var boss = anna.Land(shadow);
        Assert.True(FishInfo.IsFishBoss(FishInfo.GetFishSizeType(shadow.ShadowSize)));
        // One fish counts towards ben's mission, which needs 3.
        Assert.Equal(("fish_name_12", 1), (boss.FishInfo!.NameLangKey, boss.ProgressEventMissionList!.Single().FishNum));
        // After the boss the match starts over with the first half.
        harbour.Until(() => ben.Events[^1].EventType == GameEventType.FirstHalfPhaseStart);
        harbour.Finish(anna.Link.SendMatchResult());

        // The phases run once round and back to 3, where they began. Types from 16 up are left
        // out, as they do not belong to this sequence.
        Assert.Equal([3, 4, 5, 6, 7, 8, 9, 1, 2, 3], ben.Events.Select(played => (int)played.EventType).Where(type => type < 16));
        Assert.DoesNotContain(ben.Catches, result => result.FishShadowId == lost.FishShadowId);
        // The account holds the rewards for new levels as well, while the balance in the match
        // result counts the catches alone.
        Assert.Equal(annasMedals + anna.Catches.Sum(result => result.DiffMedal + result.LevelInfo!.ReceivedRewardMedal), anna.Client.Me.Medal);
        // Ben lands nothing, so the medals come from the collaboration: 500 for the help and a
        // share in the boss.
        Assert.Equal(bensMedals + 500 + boss.BossCollaboBonus!.Single().DiffMedal, ben.Client.Me.Medal);
        Assert.Equal(
            anna.Catches.Sum(result => result.DiffMedal),
            MatchResult.GetResponse(anna.Last("match_result_response"))!.ResultInfo![0].Result!.BalanceMedal
        );
        Assert.Contains(anna.Catches, result => result.UnlockedBetInfo is [{ Cost: 200 }] && result.LevelInfo is { BeforeLevel: 1, Level: > 1 });
        // Anna received a snapshot on reconnecting, but the viewer subscribed to that key in vain:
        // it is not relayed. Order sorts the keys, so their time of arrival does not matter.
        Assert.Equal(["custom_property", "event_list"], seenByViewer.Distinct().Order());
        Assert.Equal("ok", anna.Client.Ask(api => api.SendMatchResult(Harbour.MatchId, 0)));
        // The 15 points show up on both sides: for ben as anna's partner, and in ben's own total.
        Assert.Equal(
            (ben.Client.Id, 15),
            anna.Client.Ask(api => api.GetCollabBonusList(default, 0, 10))
                .CollabBonusList!.Select(partner => (partner.UserId, partner.CollabPoint))
                .Single()
        );
        Assert.Equal(15, ben.Client.Ask(api => api.GetSelfCollabBonus(default)).TotalCollabPoint);

        // The last fish of the second half fills the gauge; the next one would be the boss.
        void FishUntil(GameEventType phaseStart)
        {
            // Does all its work in the condition. It stops at the first catch that brings the
            // gauge to 50 percent, or to 100 before the boss, so at 48 percent one more fish is
            // landed.
            while (anna.Land(anna.Hook()).BossGaugeInfo!.CurrentPercent < (phaseStart == GameEventType.BossPhaseStart ? 100 : 50)) { }
            harbour.Until(() => anna.Events.Exists(played => played.EventType == phaseStart));
        }
    }

    [Fact]
    public void After_a_crash_between_bet_and_result_the_servers_have_saved_what_they_reported_and_charged_nothing_else()
    {
        using var harbour = new Harbour();
        var (anna, _, _) = StartMatch(harbour);
        var result = anna.Land(anna.Hook());
        // This fish is bet on but has no result when the servers stop.
        anna.Hook();
        // Collected from before the restart, so the broken connection cannot be missed.
        var failures = anna.Link.OnError.ToLiveList();

        harbour.Restart();

        var again = harbour.SignIn("anna");
        // The medals are those after the first catch, so the open bet has cost nothing.
        Assert.Equal(result.LatestMedalNum, again.Me.Medal);
        // A match with another id takes over the saved gauge.
        Assert.Equal(result.BossGaugeInfo!.CurrentPoint, again.Ask(api => api.PostMatchCreate("next", 1, null, default)).BossGaugeInfo!.CurrentPoint);
        harbour.App.Seconds(6);
        harbour.Until(() => failures.Count > 0);
        // One report, with false; a connection refused for a removed member reports true instead.
        Assert.Equal([false], failures);
    }

    [Fact]
    public void Invalid_frames_and_foreign_user_ids_affect_no_other_player()
    {
        using var harbour = new Harbour();
        var (anna, ben, server) = StartMatch(harbour);
        // Ben's own link is closed, and a raw socket then speaks with ben's valid token.
        var token = ben.Client.Ask(api => api.PostUserTokenCreate(Harbour.MatchId)).AuthToken;
        ben.Link.Disconnect();
        // The doubled dollar makes double braces the holes, so single ones stay part of the JSON.
        // The zero byte ends the frame.
        string Hello(string user) => $$"""{"auth_token":"{{token}}","user_id":"{{user}}","env":"dev2"}""" + '\0';
        // Three dollars are needed here because the JSON itself ends in two closing braces.
        string Reel(string user) =>
            $$$"""{"key":"custom_property","value":{"user_id":"{{{user}}}","command_id":2,"data":{"pumloId":"{{{anna.Client.Id}}}","isStart":true} }}"""
            + '\0';
        // Anna holds this fish while ben's socket claims it below, and must still be able to land
        // it at the end.
        var fish = anna.Hook();

        // None of these may get a single byte in answer: broken or empty frames, an endless one
        // without a zero byte, anna's id with ben's token, and ben's id with a wrong token.
        foreach (
            var stranger in new[]
            {
                "not json\0",
                "\0",
                "[]\0",
                new string('x', 100_000),
                Hello(anna.Client.Id),
                Hello(ben.Client.Id).Replace(token!, "guess"),
            }
        )
            Assert.Equal("", Talk(stranger));
        var claims = string.Concat(
            "fish_pick fish_hit fish_catch event_pop fish_check_list custom_property collab_bonus_update"
                .Split(' ')
                .SelectMany(
                    key => new[] { "null", "[]", "7", "\"\\ud800\"", $$"""{"fish_shadow_id":{{fish.FishShadowId}},"bet_id":1}""" },
                    (key, value) => $$"""{"key":"{{key}}","value":{{value}}}""" + '\0'
                )
        );
        // The login is cut after 20 characters, so the server has to join what arrives in pieces.
        // The frames after it must not end the connection before the two reels at the end are
        // handled.
        var answers = Talk(
            Hello(ben.Client.Id)[..20],
            Hello(ben.Client.Id)[20..]
                + "junk\0\0{}\0"
                + claims
                + "{\"key\":\"match_result\",\"value\":null}\0"
                + Reel(anna.Client.Id)
                + Reel(ben.Client.Id),
            new string('[', 100_000)
        );

        Assert.Contains("snap_shot", answers);
        Assert.DoesNotContain("\"error\"", answers);
        var relayed = DGSCustomProperty.GetResponse(anna.Last("custom_property"))!;
        // Of all the custom properties sent, one reaches anna: ben's own. The frame named anna in
        // pumloId, and the server has put the sender's id there instead.
        Assert.Equal((ben.Client.Id, ben.Client.Id, 1), (relayed.UserId, (string?)relayed.Data!["pumloId"], anna.All("custom_property").Count));
        Assert.True(anna.Land(fish).Success);

        // Sends the pieces one by one, and reads until the server hangs up.
        string Talk(params string[] pieces)
        {
            // NoDelay sends each piece at once instead of holding small ones back. The timeout of
            // a minute keeps a silent server from hanging the test.
            using var socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true, ReceiveTimeout = 60_000 };
            socket.Connect(server.Address!, server.Port);
            var heard = new StringBuilder();
            var buffer = new byte[65_536];
            try
            {
                foreach (var (index, piece) in pieces.Index())
                {
                    // The third piece waits until the relayed property has come back, since it may
                    // end the connection and take the answers with it.
                    while (index == 2 && !heard.ToString().Contains("custom_property") && Hear()) { }
                    socket.Send(Encoding.UTF8.GetBytes(piece));
                }
                // Reading ends when the server closes. A reset counts as closing too, but a
                // timeout is not caught and fails the test.
                while (Hear()) { }
            }
            catch (SocketException error) when (error.SocketErrorCode != SocketError.TimedOut) { }
            return heard.ToString();

            // Receiving 0 bytes means closed. The comparison of the length only turns the
            // appending into a condition.
            bool Hear() => socket.Receive(buffer) is > 0 and var count && heard.Append(Encoding.UTF8.GetString(buffer, 0, count)).Length > 0;
        }
    }

    [Fact]
    public void Host_and_members_are_checked_against_the_live()
    {
        using var harbour = new Harbour();
        var anna = harbour.SignIn("anna");
        var ben = harbour.Guest("ben");
        // Eve signs in separately and is not a guest of anna's live.
        var eve = harbour.SignIn("eve");
        var server = anna.Ask(api => api.PostDedicatedGameServerAllocate());

        // A guest may not create a match, and the host may not use location 2.
        Assert.Equal(400, ben.Refusal(api => api.PostMatchCreate(Harbour.MatchId, 1, [ben.Id], default)));
        Assert.Equal(400, anna.Refusal(api => api.PostMatchCreate(Harbour.MatchId, locationId: 2, [anna.Id], default)));
        anna.Ask(api => api.PostMatchCreate(Harbour.MatchId, 1, [anna.Id, ben.Id, eve.Id], default));
        // Being named in the member list is not enough: eve does not belong to the live and gets
        // no token.
        Assert.Equal(400, eve.Refusal(api => api.PostUserTokenCreate(Harbour.MatchId)));
        Assert.Equal(400, eve.Refusal(api => api.GetAreaLocationList(1, anna.Id, default)));
        Assert.Equal(400, ben.Refusal(api => api.PostMatchMemberUpdate(Harbour.MatchId, [ben.Id], default)));
        Assert.Equal("ok", ben.Ask(api => api.SendMatchResult(Harbour.MatchId, 0)));
        // Fetched while ben is still a member. The removal that follows must make even this token
        // useless for connecting.
        var token = ben.Ask(api => api.PostUserTokenCreate(Harbour.MatchId));

        anna.Ask(api => api.PostMatchMemberUpdate(Harbour.MatchId, [anna.Id], default));
        ben.Link.SetDGSConnectParam(server.Address!, server.Port);
        var connecting = ben.Link.ConnectToGameServer(token.AuthToken!, ben.Id);
        // Subscribed before Finish lets the connection attempt run to its end.
        var failures = ben.Link.OnError.ToLiveList();
        Assert.False(harbour.Finish(connecting));
        Assert.Equal([true], failures);
    }

    [Fact]
    public void A_maintenance_or_the_end_of_the_live_reaches_the_players()
    {
        using var harbour = new Harbour();
        var (anna, ben, server) = StartMatch(harbour);

        harbour.Command("fishing-maintenance 0 600");
        Assert.True(FactoryMaintenance.CreateEntityByResponse(ben.Last("error").ToJsonString())!.IsMaintenance);

        harbour.Command("fishing-open");
        anna.Client.Ask(api => api.PostMatchCreate(Harbour.MatchId, 1, null, default));
        // The new Fisher starts with empty lists, so its Last waits for a signal that arrives on
        // this connection.
        anna = new Fisher(harbour, anna.Client, server);
        anna.Connect();
        harbour.Get<Lives>().Finish(harbour.Live, anna.Client.Id);
        Assert.Equal("quit", Signal.GetResponse(anna.Last("signal"))!.Name);
    }

    [Fact]
    public void A_fight_can_be_read_and_ended_over_REST()
    {
        using var harbour = new Harbour();
        var (anna, _, _) = StartMatch(harbour);
        var manager = anna.Client.Manager;
        harbour.Command("fish-land true", anna.Client);
        var fish = anna.Hook();

        Assert.Contains(
            harbour.Finish(manager.Request(new MatchGetApi { Request = new(Harbour.MatchId) })).FishShadow!,
            shadow => shadow.FishShadowId == fish.FishShadowId && shadow.ShadowSize == fish.ShadowSize
        );
        Assert.Equal(
            "FIRST_HALF",
            harbour
                .Finish(manager.Request(new MatchUpdateApi { Request = new(Harbour.MatchId, 1, LocationPhaseId: 13) }))
                .CurrentLocationPhaseCategory
        );
        // The same request goes out twice. The second must report no catch and leave the medals as
        // they were.
        var ending = new MatchFishApi { Request = new(Harbour.MatchId, fish.FishShadowId, "en", 0) };
        var first = harbour.Finish(manager.Request(ending));
        var second = harbour.Finish(manager.Request(ending));

        Assert.Equal((true, false, first.LatestMedalNum), (first.Caught, second.Caught, second.LatestMedalNum));
        // Landing the fish over the link after the REST call gives the same fish value, so both
        // ways lead to one result.
        Assert.Equal(first.FishInfo!.MedalNum, anna.Land(fish).FishInfo!.MedalNum);
    }

    private static (Fisher Anna, Fisher Ben, DedicatedGameServerAllocateResponse Server) StartMatch(Harbour harbour)
    {
        var owner = harbour.SignIn("anna");
        var guest = harbour.Guest("ben");
        // The order matters from here on: both log in, the host allocates a server and creates the
        // match, and only then can each Fisher get its token for that match and connect.
        Array.ForEach([owner, guest], client => client.Ask(api => api.PostUserLogin(null, default)));
        var server = owner.Ask(api => api.PostDedicatedGameServerAllocate());
        var created = owner.Ask(api => api.PostMatchCreate(Harbour.MatchId, 1, [owner.Id, guest.Id], default));
        Assert.Equal(PhaseCategory.FirstHalf, created.CurrentLocationPhase.GetPhaseCategory());
        Assert.Equal(40, guest.Ask(api => api.GetMatchLocationPhaseList(Harbour.MatchId, default)).BossBoostInfo!.BossBoost);
        var anna = new Fisher(harbour, owner, server);
        var ben = new Fisher(harbour, guest, server);
        anna.Connect();
        ben.Connect();
        return (anna, ben, server);
    }

    /// <summary>
    /// A property message as a client sends it when casting; the test reads back the z of -2.
    /// </summary>
    private static DGSCustomProperty Cast(string user) =>
        new()
        {
            UserId = user,
            CommandId = 1,
            Data = new()
            {
                ["isCast"] = true,
                ["position"] = new System.Text.Json.Nodes.JsonObject
                {
                    ["x"] = -1,
                    ["y"] = 0,
                    ["z"] = -2,
                },
            },
        };
}
