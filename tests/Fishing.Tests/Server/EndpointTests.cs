/*
 * Sends the game's requests through the real client classes to servers that a new Harbour starts
 * for each test, and checks replies and stored state. Ask passes frames until a reply is there, so
 * calls written one after another also run in that order. Debug calls and Harbour.Command bring
 * the servers into the needed state, and the debug calls need a session signed in with debug.
 * KeyCollector and LosesOneReply hook into the raw replies, to gather text keys or to spoil one
 * reply.
 */
using Tesmira.LocalServers;

namespace Tesmira.Fishing;

/// <summary>The real clients against the real REST server.</summary>
public class EndpointTests
{
    [Fact]
    public void A_newcomer_finds_a_harbour_in_which_every_key_has_a_text()
    {
        using var harbour = new Harbour();
        var anna = harbour.SignIn("anna", language: "ja");
        var texts = anna.Ask(api => api.GetLanguageTextList(default)).LanguageTextList!;
        var keys = new KeyCollector();
        // Added after the texts are loaded and before the other calls, so that the replies Api
        // receives from here on are searched for keys.
        anna.Api.UseTextResponsePreProcessor(keys);

        var login = anna.Ask(api => api.PostUserLogin(null, default));
        Assert.Equal(
            ("MEDAL", 500, "login_bonus_first_message"),
            login.LoginBonusReward!.Select(gift => (gift.RewardType, gift.Amount, gift.RewardCommonMessageLangKey)).Single()
        );
        Assert.InRange(DateTimeOffset.UtcNow.ToUnixTimeSeconds(), login.SeasonInfo!.StartTime, login.SeasonInfo.EndTime);
        // A newcomer owns 4350 medals, and the login above added its bonus of 500.
        Assert.Equal((4850, 1, 35, 1), (anna.Me.Medal, anna.Me.Level, anna.Me.LevelInfo!.NeedExp, anna.Me.CurrentShipSkinId));
        Assert.Equal([false, true], anna.Ask(api => api.GetAreaList(default)).Area!.Select(area => area.Locked));
        var spots = anna.Ask(api => api.GetAreaLocationList(1, anna.Id, default));
        Assert.Equal([(0, false), (1, true), (2, true)], spots.Select(spot => (spot.AreaLocationIndex, spot.Locked)));
        Assert.Equal((13, 1200, 100), (spots[0].TotalFishNum, spots[0].BossFeatureInfo!.MedalNum, spots[0].LocationBetInfo!.Cost));
        // The same 13 as TotalFishNum of the first spot above. None has been caught yet, and each
        // needs a rarity.
        Assert.Equal(13, anna.Ask(api => api.GetLocationFishList(1)).LocationPhaseFishList!.Count(fish => fish is { Fished: false, Rarity: > 0 }));
        Assert.Equal(12, anna.Ask(api => api.GetPictureBookLocationList(1, 1, default)).LocationFish![^1].FishId);
        Assert.Equal(100, anna.Ask(api => api.GetUserBetList(1, default)).UserBetList!.Single().Cost);
        // Pairs of required level and ownership: a newcomer owns just the boat of level 1.
        Assert.Equal(
            [(1, true), (5, false), (12, false), (20, false)],
            anna.Ask(api => api.GetBoatSkinList(default)).UserShipSkinList!.Select(boat => (boat.RequiredUserLevel, boat.ObtainedDateTimestamp > 0))
        );
        Assert.Empty(anna.Ask(api => api.GetBannerList(BannerDisplayPlace.MarinaLarge, default)).BannerList!);
        // The same list is asked for before and after this command, which shows that the banners
        // depend on it.
        harbour.Command("fishing-days 2", anna);
        Assert.Equal(
            [true, true],
            anna.Ask(api => api.GetBannerList(BannerDisplayPlace.MarinaLarge, default))
                .BannerList!.Select(banner => banner.ImageUrl!.StartsWith("banner_l") && banner.RemainTimeMillisec > 0)
        );
        Assert.Equal(5, anna.Ask(api => api.GetHowToPlayList(default)).HowToPlayList!.Count);
        Assert.Equal(
            30,
            anna.Ask(api => api.GetLevelRewardList(default))
                .LevelRewardList!.Count(level => level is { RewardList.Count: > 0, SpRewardList.Count: > 0 })
        );
        Assert.Equal(4, anna.Ask(api => api.GetShopList(default)).ShopList![0].ShopItemList!.Count);
        Assert.Equal(10, anna.Ask(api => api.GetExchangeCoinRate(default)).ExchangeCoinRate);
        Assert.Equal(2, anna.Ask(api => api.GetUserItemList(default)).UserItemList!.Count);
        Assert.Equal(4, anna.Ask(api => api.GetUserBattle(default)).AttributeList!.Count);
        Assert.Equal(4, anna.Ask(api => api.GetUserBattleAttribute(default)).AttributeList!.Count(entry => entry.ExplainLangKey is not null));
        Assert.Equal(10, anna.Ask(api => api.GetInvitationRewardList(default)).MaxCount);
        // The period must start and end at midnight in Japan on the first day of a month.
        Assert.Matches(
            @"^\d{4}/\d+/1 0:00\(JST\) ~ \d{4}/\d+/1 0:00\(JST\)$",
            anna.Ask(api => api.GetRankingInfoList("BATTLE_WIN", default)).Single().GetOpenPeriodText()
        );
        // This request and the next go straight to the manager, so Finish has to pass the frames
        // that Ask would otherwise pass.
        Assert.Equal(
            "竹の釣り竿",
            harbour.Finish(anna.Manager.Request(new GetUserEquippedSkinApi { Request = new(null, "ja") })).UserSkins!.Single().Name
        );
        Assert.Equal(
            [500, 150],
            harbour.Finish(anna.Manager.Request(new GetPresentBoxApi { Request = new(1) })).PresentBoxes!.Select(present => present.Amount)
        );

        Assert.Equal("シーラカンス", texts["fish_name_726"]);
        // Guards the next check, which would also succeed if the collector had found no keys at
        // all.
        Assert.InRange(keys.Keys.Count, 50, 1000);
        Assert.Empty(keys.Keys.Except(texts.Keys));
    }

    [Fact]
    public void A_purchase_is_charged_once_at_the_servers_price_or_refused()
    {
        using var harbour = new Harbour();
        var anna = harbour.SignIn("anna");
        var wallet = harbour.Get<Wallet>();
        var medals = anna.Me.Medal;
        // The item id is the product id modulo 100, so products 101 and 1 both sell item 1, at 50
        // and at 100.
        ShopBuyResult Buy(int id, long price, long amount = 1000) =>
            anna.Ask(api => api.PostShopBuy(1, id, "TESMIRA_COIN", price, "MEDAL", id % 100, amount, default)).Result!;
        var lostReply = new LosesOneReply();
        anna.Api.UseTextResponsePreProcessor(lostReply);
        // Answers the question whether to try again with yes. Without it the purchase with the
        // lost reply would not be repeated.
        anna.Api.SetRetryPrompt(_ => Task.FromResult(true));

        // The first reply is lost and the request sent again. The balance has still grown by 1000
        // and not by 2000.
        Assert.Equal(medals + 1000, Buy(101, 50).BuyItemInfo!.AfterAmount);
        Assert.True(lostReply.HasLost);
        // Refused in turn: product 101 a second time, a wrong price, a wrong amount and an unknown
        // product. The balances below show that none of them was charged.
        Assert.All(
            [Buy(101, 50), Buy(1, 1), Buy(1, 100, amount: 9999), Buy(77, 100)],
            result => Assert.Equal("shop_error_changed", result.ErrorMessageLangKey)
        );
        Assert.True(Buy(4, 5000, 65_000).Success);
        // After 50 and 5000 coins 4950 are left, 50 too few for the same offer.
        Assert.Equal("shop_error_short", Buy(4, 5000, 65_000).ErrorMessageLangKey);
        Assert.True(anna.Ask(api => api.PostShopBuy(2, 5, "MEDAL", 300, "ITEM", 1, 1, default)).Result!.Success);
        // 1000 and 65,000 medals were bought and 300 spent on the item, which makes 65,700.
        Assert.Equal((4950, medals + 65_700), (wallet.Balance(anna.Id), anna.Me.Medal));

        harbour.Command("angler-level 5", anna);
        var pass = anna.Ask(api => api.GetLevelRewardList(default)).SeasonPass!.SeasonPassId;
        // The id of another season is refused, even if the user could pay for it.
        Assert.False(anna.Ask(api => api.PostSeasonPassBuy(pass - 1, default)).Success);
        // At level 5 the pass hands out five rewards at once. The second purchase gives none, and
        // the balance below, 1500 coins lower, shows a single charge.
        Assert.Equal([5, 0], Enumerable.Range(0, 2).Select(_ => anna.Ask(api => api.PostSeasonPassBuy(pass, default)).ReceivedRewardList!.Count));
        Assert.Equal((3450, medals + 65_700 + 6500), (wallet.Balance(anna.Id), anna.Me.Medal));
    }

    [Fact]
    public void A_request_that_is_repeated_after_a_lost_reply_is_carried_out_once()
    {
        using var harbour = new Harbour();
        var anna = harbour.SignIn("anna", debug: true);
        // Starts as if a reply had been lost already, so that the preparing calls go through
        // undisturbed. AskTwice arms it again.
        var line = new LosesOneReply { HasLost = true };
        anna.Api.UseTextResponsePreProcessor(line);
        anna.Api.SetRetryPrompt(_ => Task.FromResult(true));
        // Fills the bank, so that there is something to withdraw below. The six items and level 5
        // prepare the later calls in the same way.
        anna.Ask(api => api.FullGeneratorByDebug());
        anna.Ask(api => api.GrantItemByDebug(1, 6));
        harbour.Command("angler-level 5", anna);
        var pass = anna.Ask(api => api.GetLevelRewardList(default)).SeasonPass!.SeasonPassId;

        // A login carried out twice would answer the repetition with no gift, so the one gift
        // shows that the first result was returned again.
        Assert.Single(AskTwice(api => api.PostUserLogin(null, default)).LoginBonusReward!);
        Assert.InRange(AskTwice(api => api.PostUserGeneratorReceive(default)).DiffMedal, 1, long.MaxValue);
        // Two of the six items are in use and four are left. If the repetition counted, the
        // numbers would differ.
        Assert.Equal((4, 2), AskTwice(api => api.PostUserItemUse(1, 2, default)).UserItem is { } item ? (item.Amount, item.UsingAmount) : default);
        Assert.Equal(5, AskTwice(api => api.PostSeasonPassBuy(pass, default)).ReceivedRewardList!.Count);
        // A second reset is normally refused, so success here means that the repetition was
        // recognised.
        Assert.True(AskTwice(api => api.PostUserBattleStatusReset(default)).Success);

        // The call is made once, but its first reply is spoiled and the client repeats the
        // request. The check of HasLost makes sure that this really happened.
        T AskTwice<T>(Func<VodoAPIAdapter, Task<T>> call)
        {
            line.HasLost = false;
            var reply = anna.Ask(call);
            Assert.True(line.HasLost);
            return reply;
        }
    }

    [Fact]
    public void The_bank_the_login_bonus_and_the_season_follow_the_users_own_clock()
    {
        using var harbour = new Harbour();
        var anna = harbour.SignIn("anna", debug: true);
        var ben = harbour.SignIn("ben", debug: true);
        var noon = new DateTimeOffset(2035, 5, 1, 12, 0, 0, TimeSpan.FromHours(9));
        // Moves anna's clock to a number of hours after noon in Japan. The cast to int holds
        // because the seconds of 2035 are still below its maximum, which is reached in 2038.
        void At(double hours) => anna.Ask(api => api.SetTimeByDebug((int)noon.AddHours(hours).ToUnixTimeSeconds(), ""));
        // Joins the kinds of gifts into one text, which is empty when the login brings none.
        string Gifts(Harbour.Client client) =>
            string.Concat(client.Ask(api => api.PostUserLogin(null, default)).LoginBonusReward!.Select(gift => gift.RewardType));
        long Withdraw() => anna.Ask(api => api.PostUserGeneratorReceive(default)).DiffMedal;

        At(0);
        // The second login on the same day brings anna nothing. Ben's own first login is not
        // affected by hers.
        Assert.Equal(["MEDAL", "", "MEDAL"], [Gifts(anna), Gifts(anna), Gifts(ben)]);
        anna.Ask(api => api.FullGeneratorByDebug());
        // The full bank pays 2400 and is then empty.
        Assert.Equal([2400, 0], [Withdraw(), Withdraw()]);
        At(1.1);
        // Reading the amount does not empty the bank, so the withdrawal still pays the same 300.
        Assert.Equal([300, 300], [anna.Me.Generator, Withdraw()]);
        At(24);
        // A day has passed for anna but not for ben, whose clock was never set and is compared
        // with the real time below.
        Assert.Equal(["MEDAL", ""], [Gifts(anna), Gifts(ben)]);
        Assert.InRange(ben.Ask(api => api.GetTimeByDebug()).CurrentTime - DateTimeOffset.UtcNow.ToUnixTimeSeconds(), -600, 600);

        anna.Ask(api => api.ChangeLevelUntilAllLocationOpenByDebug());
        Assert.Equal(20, anna.Me.Level);
        // Seventy days later another season runs. The level falls from 20 back to 1, but the spots
        // that were opened stay open.
        At(24 * 70);
        Assert.Equal(1, anna.Me.Level);
        Assert.DoesNotContain(anna.Ask(api => api.GetAreaLocationList(2, anna.Id, default)), spot => spot.Locked);
    }

    [Fact]
    public void Stock_points_and_equipment_are_checked()
    {
        using var harbour = new Harbour();
        var anna = harbour.SignIn("anna", debug: true);
        bool Use(int count) => anna.Ask(api => api.PostUserItemUse(1, count, default)).Success;
        // Sends the complete distribution of points, not the change. The two statuses that are not
        // parameters stay at 1.
        bool Give(int str, int dex, string attribute) =>
            anna.Ask(api => api.PostUserBattleStatusUpdate(new(anna.Id, 0, str, dex, 1, 1, 0, 0, attribute, false), default)).Success;
        // The 7 points are the four statuses at 1 each and the 3 that are granted below.
        bool Reset() => anna.Ask(api => api.PostUserBattleStatusReset(default)) is { Success: true, Dex: 1, StatusPoint: 7 };
        bool Equip() => anna.Ask(api => api.PostBoatSkinEquip(3, default)).Success;

        anna.Ask(api => api.GrantItemByDebug(1, 6));
        // With six in stock, seven are too many. Six at once and a negative number are refused
        // too, and two are accepted.
        Assert.Equal([false, false, false, true], [Use(7), Use(6), Use(-1), Use(2)]);
        Assert.True(anna.Ask(api => api.GetUserItemList(default)).UserItemList![0] is { Amount: 4, UsingAmount: 2, UsingEffect: 40 });
        anna.Ask(api => api.AddStatusPointByDebug(3));
        // Dex 5 would need four points where three are free. Dex 4 fits, but only with
        // ATTRIBUTE_2, which belongs to the highest status. The last one is refused because it
        // would take points back from Dex without a reset.
        Assert.Equal(
            [false, false, true, false],
            [Give(1, 5, "ATTRIBUTE_2"), Give(1, 4, "ATTRIBUTE_1"), Give(1, 4, "ATTRIBUTE_2"), Give(4, 1, "ATTRIBUTE_1")]
        );
        // One reset is allowed, and the next works only after the debug call below enables it.
        Assert.Equal([true, false], [Reset(), Reset()]);
        anna.Ask(api => api.EnableResetStatusByDebug());
        Assert.True(Reset() && anna.Ask(api => api.PostUserBattleAttributeUpdate("ATTRIBUTE_4", default)).Success);
        // Both must fail for this to hold, so the second call is always made when the first is
        // refused.
        Assert.False(Equip() || anna.Ask(api => api.PostRodEquip(2)).Success);
        anna.Ask(api => api.GrantShipSkinByDebug(3));
        // No call grants rod 2, so it is the level that makes it available.
        anna.Ask(api => api.ChangeLevelByDebug(8, 0));
        Assert.True(Equip() && harbour.Finish(anna.Manager.Request(new UserSkinEquipApi { Request = new(2) })).Success);
        Assert.Equal((3, 2), (anna.Me.CurrentShipSkinId, anna.Me.CurrentRodSkinId));
    }

    [Fact]
    public void A_complete_picture_book_is_rewarded_once_and_its_notices_are_removed_when_confirmed()
    {
        using var harbour = new Harbour();
        var anna = harbour.SignIn("anna", debug: true);
        var medals = anna.Me.Medal;
        int NewFish() => anna.Ask(api => api.GetPictureBookLocationList(1, 1, default)).LocationFish!.Sum(fish => fish.IsNew);
        anna.Ask(api => api.ChangeLevelWithTargetLocationIdByDebug(2, 0));

        // By the third time there are three of each fish, for which missions pay.
        foreach (var (shortage, prize) in new[] { (1, 0), (0, 20_000), (0, 30_000) })
        {
            // The prizes are totals since the start. One fish short pays nothing, the complete
            // book pays 20,000, and completing it again adds just the 10,000 of the missions, not
            // the book's prize.
            anna.Ask(api => api.CompletePictureBookByDebug([1], [], shortage, 0, "complete-picturebook"));
            Assert.Equal(medals + prize, anna.Me.Medal);
        }

        Assert.True(anna.Ask(api => api.GetPictureBookFish(1, 1, 1, default)) is { FishNum: 2, MaxSize: 24, MaxWeight: 180, RegisteredDate: > 0 });
        Assert.Equal(12, NewFish());
        // Two notices wait to be confirmed, one for the opened location 2 and one for the prize.
        Assert.True(
            anna.Ask(api => api.GetPictureBookCompleteList(default))
                is { LocationList: [{ LocationId: 2, AreaLocationId: 1 }], ItemList: [{ Amount: 20_000 }] }
        );
        Assert.True(
            anna.Ask(api => api.PostPictureBookUnlockLocation(1, 2, default)).Success
                && anna.Ask(api => api.PostPictureBookRewardReceive(1, default)).Success
        );
        Assert.True(anna.Ask(api => api.GetPictureBookCompleteList(default)) is { LocationList: [], ItemList: [] });
        // The prize was paid on completion. Confirming its notice must not pay it again.
        Assert.Equal(medals + 30_000, anna.Me.Medal);
    }

    [Fact]
    public void An_invitation_counts_when_the_invited_user_plays()
    {
        using var harbour = new Harbour();
        var anna = harbour.SignIn("anna");
        var ben = harbour.SignIn("ben");
        var eve = harbour.SignIn("eve");
        var users = harbour.Get<Users>();
        // Makes ben a viewer of the live. Eve is not one, which is why her invitation as Audience
        // is refused below.
        harbour.Get<Lives>().AddViewer(harbour.Live, ben.Id);
        bool Invite(Harbour.Client whom) => anna.Ask(api => api.PostUserInvitationSend(whom.Id, InvitationTargetType.Audience, default)).Success;
        UserInvitationListResponse List(InvitationTargetType type) => anna.Ask(api => api.GetUserInvitationList(type, 0, 50, default))!;
        int Established() => anna.Ask(api => api.GetInvitationRewardList(default)).EstablishedCount;

        Assert.Equal([true, false, false], [Invite(ben), Invite(ben), Invite(eve)]);
        // One of five invitations is used up. The two refused ones cost nothing.
        Assert.True(List(InvitationTargetType.Audience) is { InvitationPossibleCount: 4, ViewerList: [{ Nickname: "ben", IsPlayed: false }] });
        Assert.Empty(List(InvitationTargetType.MutualFollowers).MutualFollowList!);
        // Follows in both directions, because one direction alone does not make the two mutual
        // followers.
        foreach (var (follower, followed) in new[] { (anna.Id, ben.Id), (ben.Id, anna.Id) })
            harbour.Get<Follows>().Follow(users.Get(follower), users.Get(followed));
        Assert.Single(List(InvitationTargetType.MutualFollowers).MutualFollowList!);
        Assert.Equal([ben.Id], anna.Ask(api => api.GetUserInvitationInvitedList(default)).InvitedUserIdList);
        Assert.Equal(0, Established());

        // Ben's first login is what counts as playing. It pays him 2000 medals once and raises
        // anna's count from 0 to 1.
        Assert.Equal([2000, 0], Enumerable.Range(0, 2).Select(_ => ben.Ask(api => api.PostUserLogin(null, default)).ReceivedMedalNum));
        Assert.Equal(1, Established());
        // Anna is told of ben at her next login, and not again at the one after.
        Assert.Equal(
            ["ben", ""],
            Enumerable.Range(0, 2).Select(_ => anna.Ask(api => api.PostUserLogin(null, default)).InvitationRewardInfo?.Nickname ?? "")
        );
    }

    [Fact]
    public void Rankings_come_in_ranges_and_the_leaderboard_keeps_what_it_has_read()
    {
        using var harbour = new Harbour();
        var anna = harbour.SignIn("anna");
        // Two neighbours share a score because n / 2 drops the remainder: n of 58 and 59 have 129,
        // 56 and 57 have 128, and anna has 100 together with n = 1. ToList is needed to run the
        // lazy Select, without which no score would be set.
        harbour
            .Get<StoredAnglers>()
            .Change(of =>
                Enumerable
                    .Range(0, 60)
                    .Select(n => of(harbour.Get<Users>().FindOrMake(n == 0 ? "anna" : $"rival {n}").Id).Season.MedalsWon = 100 + n / 2)
                    .ToList()
            );
        using var board = new VodoRankingRepository(anna.Gateway);

        // Places 2 to 4 are the second of the pair on rank 1 and the two on rank 3, since a tie
        // uses up the rank after it.
        Assert.Equal([1, 3, 3], anna.Ask(api => api.GetRankingList("FISH_MEDAL", 2, 4, default)).RankingList!.Select(row => row.Rank));
        Assert.True(anna.Ask(api => api.GetSelfRankingData("FISH_MEDAL", default)) is { Rank: 59, Score: 100, Nickname: "anna" });
        var own = harbour.Finish(board.GetSelfData())!;
        Assert.Equal((59, "anna"), (own.Rank, own.NickName));
        Assert.True(harbour.Finish(new Core.HttpClient().GetBinaryAsync(own.IconUrl!)).Ok);

        // While the server fails, the board answers with null or an empty list and does not throw.
        harbour.Command("fault leaderboard=500");
        Assert.Null(harbour.Finish(board.GetSelfData()));
        Assert.Empty(harbour.Finish(board.GetRankingData(1, 50)));
        harbour.Command("well");
        // Both ranges are requested at the same time. Of places 41 to 100 just 20 exist.
        var both = harbour.Finish(Task.WhenAll(board.GetRankingData(1, 10), board.GetRankingData(41, 100)));
        Assert.Equal([10, 20], both.Select(rows => rows.Count));
        harbour.Command("fault leaderboard=500");
        // The server fails again, yet 60 different users come back, so the board must have kept
        // places 11 to 40 too, which neither call above returned.
        Assert.Equal(60, harbour.Finish(board.GetRankingData(1, 100)).Values.DistinctBy(row => row.PumloId).Count());
    }

    [Fact]
    public void Developer_calls_answer_debug_sessions_only()
    {
        using var harbour = new Harbour();
        // Two sessions of the same user, one with debug. What the developer changes can therefore
        // be seen through the ordinary session.
        var developer = harbour.SignIn("anna", debug: true);
        var user = harbour.SignIn("anna");
        var stops = developer.Api.OnStopMultiGame.ToLiveList();
        // Creates the match that the boss gauge calls refer to. The list below is carried out in
        // order on one user: 50 medals make 4400 out of the initial 4350, and the call that resets
        // everything comes last because it would spoil the earlier expectations.
        developer.Ask(api => api.PostMatchCreate(Harbour.MatchId, 1, null, default));
        (Func<VodoAPIAdapter, Task> Call, Func<bool>? Shows)[] calls =
        [
            (api => api.GrantMedalByDebug(50), () => user.Me.Medal == 4400),
            (api => api.ChangeExpByDebug(20), () => user.Me.Exp == 20),
            (api => api.ChangeLevelByDebug(3, isJustBefore: 1), () => user.Me is { Level: 2, Exp: 89 }),
            (api => api.SetInvitePossibleCountByDebug(9), () => InvitationsLeft() == 9),
            (api => api.ResetInvitePossibleByDebug(), () => InvitationsLeft() == 5),
            (
                api => api.UpdateInviteEstablishedCountByDebug(3),
                () => user.Ask(api => api.GetInvitationRewardList(default)).RewardList!.Count(reward => reward.IsReceived) == 2
            ),
            (
                api => api.UpdateBannerByDebug("hide"),
                () => user.Ask(api => api.GetBannerList(BannerDisplayPlace.MarinaSmall, default)).BannerList is []
            ),
            (
                api => api.SetBossGaugeProgressByDebug(Harbour.MatchId, 30),
                () => user.Ask(api => api.GetMatchLocationPhaseList(Harbour.MatchId, default)).BossGaugeInfo!.CurrentPercent == 30
            ),
            (api => api.SetFishingSuccessModeByDebug(2, 0), () => harbour.Get<StoredAnglers>().Read(user.Id).Debug.LandsFish == false),
            (api => api.UpdateShopByDebug("reset"), null),
            (api => api.UpdateCollabBonusByDebug("reset"), null),
            (api => api.ResetSeasonPassByDebug(), null),
            (api => api.FullGeneratorByDebug(), () => user.Me.Generator == user.Me.MaxGeneratorNum),
            (api => api.GrantItemByDebug(1, 1), null),
            (api => api.GrantShipSkinByDebug(2), null),
            (api => api.GetTimeByDebug(), null),
            (api => api.Alpha1InitByDebug(), () => user.Me is { Medal: 4350, Level: 1 }),
        ];

        foreach (var (index, (call, shows)) in calls.Index())
        {
            // The same call is first refused to the ordinary session and then made by the
            // developer. Where Shows is null, it is enough that the developer's call succeeds.
            Assert.Equal(403, user.Refusal(call));
            harbour.Finish(call(developer.Api));
            Assert.True(shows?.Invoke() ?? true, $"call {index}");
        }

        // Counts the stop events of the developer's client alone, to which two of the calls lead.
        Assert.Equal(2, stops.Count);

        // Asks for an empty range of users, since just the count is of interest.
        int InvitationsLeft() => user.Ask(api => api.GetUserInvitationList(InvitationTargetType.Audience, 0, 0, default))!.InvitationPossibleCount;
    }

    private sealed class KeyCollector : ITextResponsePreProcessor
    {
        public HashSet<string> Keys { get; } = [];

        public string Process(string rawBody)
        {
            // Searches the raw text for fields whose names end in _lang_key, so a key is found
            // however deep it lies. Null and empty values do not match, and the set drops
            // repetitions.
            Keys.UnionWith(System.Text.RegularExpressions.Regex.Matches(rawBody, "_lang_key\":\"([^\"]+)").Select(match => match.Groups[1].Value));
            return rawBody;
        }
    }

    /// <summary>
    /// Spoils one reply after the server has already carried out the request, which looks to the
    /// client like a broken connection. While HasLost is true, replies pass unchanged, and setting
    /// it to false spoils the next one.
    /// </summary>
    private sealed class LosesOneReply : ITextResponsePreProcessor
    {
        public bool HasLost { get; set; }

        public string Process(string rawBody)
        {
            // Ten characters are not a complete reply, so the client cannot read it. A body
            // shorter than that would throw here.
            var body = HasLost ? rawBody : rawBody[..10];
            HasLost = true;
            return body;
        }
    }
}
