/*
 * Answers the calls about a user's own record and turns the angler's state into replies. Map ties
 * each path to a handler: those that only look use anglers.Read, and those that alter something
 * run inside anglers.Change, where they check, modify and build the reply in one go. The rules of
 * levels, bank and stock lie in Angler, while names, prices and limits come from the tables.
 * Refused equipment is reported as success = false and leaves the angler as they were.
 */
namespace Tesmira.LocalServers;

/// <summary>The user's own record: signing in, medals and the bank, bets, items, boats and rods.</summary>
internal sealed class AnglerRoutes(FishingCalls calls, StoredAnglers anglers, FishingTables tables) : IFeature
{
    private const int PresentsPerPage = 10;

    /// <summary>A notice without a reward keeps the harbour from showing anything about invitations.</summary>
    private static readonly InvitationNotice NoInvitations = new(new Reward("", 0, 0), "");

    private FishingRules Rules => tables.Rules;

    /// <summary>
    /// Calls that would pay or consume again if repeated, such as login, emptying the bank and
    /// using an item, are registered with PostIdempotent. Equipping merely sets the same value
    /// again, so a plain Post is enough.
    /// </summary>
    public void Map(Routes routes)
    {
        var api = calls.On(routes);
        // Login takes the form of Change that hands over a lookup, because it may alter the
        // inviters' records as well as the user's own.
        api.PostIdempotent("user/login", call => anglers.Change(anglerOf => LogIn(call.User, anglerOf)));
        api.Get("user/get", call => Describe(anglers.Read(call.User.Id)));
        api.PostIdempotent("user/generator/receive", call => anglers.Change(call.User.Id, EmptyBank));
        api.Get(
            "user/bet/list",
            call => new
            {
                user_bet_list = anglers.Read(call.User.Id).BetsAt(tables.Spots.Get(call.Number("location_id"))).Select(bet => bet.ToReply()),
            }
        );
        api.Get("user/item/list", call => Items(anglers.Read(call.User.Id)));
        api.PostIdempotent<ItemUse>(
            "user/item/use",
            (call, use) => anglers.Change(call.User.Id, angler => Use(angler, tables.Items.Get(use.ItemId), use.Amount))
        );
        api.Get("user/ship_skin/list", call => Boats(anglers.Read(call.User.Id)));
        api.Post<BoatRequest>("user/ship_skin/equip", (call, boat) => anglers.Change(call.User.Id, angler => EquipBoat(angler, boat.ShipSkinId)));
        api.Post<RodRequest>("user/rod/equip", EquipRod);
        api.Post<RodRequest>("user/skin/equip", EquipRod);
        api.Get("user/skin/getEquipped", EquippedRod);
        api.Get("medal/calculate", Presents);
        // The balance is not set below what is staked, since a fight deducts its stake only when
        // it ends. With 500 staked, an amount of 200 sets 500.
        routes.Commands.Add("medals", (User user, uint amount) => anglers.Change(user.Id, angler => angler.Medals = Math.Max(amount, angler.Staked)));
    }

    private object LogIn(User user, Func<string, Angler> anglerOf)
    {
        var angler = anglerOf(user.Id);
        // The welcome is due only at the first login of someone who was invited. It must be worked
        // out before HasPlayed is set below, or it would come to 0 for everybody.
        var welcome = !angler.HasPlayed && angler.InvitedBy.Count > 0 ? Rules.InvitedMedals : 0;
        if (welcome > 0)
        {
            angler.Give(new Reward(Reward.Medal, 1, welcome), "INVITED");
            // Each inviter is credited in the same branch as the welcome, so a later login does
            // not credit them again.
            foreach (var inviter in angler.InvitedBy)
                anglerOf(inviter).EstablishInvitation(user.Name);
        }
        angler.HasPlayed = true;
        // One notice is shown per login and then removed, so three waiting notices take three
        // logins.
        var notice = angler.InvitationNotices.FirstOrDefault();
        if (notice is not null)
            angler.InvitationNotices.RemoveAt(0);
        Reward[] gifts = angler.TakeLoginBonus() is { } gift ? [gift] : [];
        // The invitation part has three cases: a waiting notice is shown first; without one, a new
        // angler who got no welcome receives the empty notice; everyone else gets null.
        return new
        {
            received_medal_num = welcome,
            medal_reward_when_invite = angler.InvitationMedals,
            team_battle_area_id = Rules.TeamBattleArea,
            invitation_reward_info = Describe(notice ?? (angler.IsNew && welcome == 0 ? NoInvitations : null)),
            season_info = new
            {
                season_id = angler.Season.Id,
                name_lang_key = FishingCalendar.NameKeyOfSeason(angler.Season.Id),
                start_time = angler.SeasonStart.ToUnixTimeSeconds(),
                end_time = angler.SeasonEnd.ToUnixTimeSeconds(),
            },
            login_bonus_reward = gifts.Select(reward => new
            {
                item_id = reward.Id,
                amount = reward.Amount,
                reward_type = reward.Category,
                reward_name_lang_key = reward.NameKey,
                reward_message_lang_key = reward.TextKey,
                reward_common_message_lang_key = angler.IsNew ? "login_bonus_first_message" : "login_bonus_message",
            }),
        };
    }

    private static object? Describe(InvitationNotice? notice) =>
        notice is null
            ? null
            : new
            {
                reward_id = notice.Reward.Id,
                reward_type = notice.Reward.Category,
                nickname = notice.Nickname,
            };

    private object Describe(Angler angler)
    {
        // If the tables have no spot with the stored id, the first one stands in, and the phase
        // below is then that spot's, too.
        var spot = tables.Spots.Find(angler.Spot) ?? tables.Spots[0];
        return new
        {
            user_id = angler.Id,
            level = angler.Season.Level,
            exp = angler.Season.Exp,
            medal = angler.Medals,
            max_medal_num = Rules.MostMedals,
            receivable_medal_num = Rules.ReceivableMedals,
            generator = angler.Bank,
            max_generator_num = angler.BankCapacity,
            generator_time_spacing = Rules.BankStepTime,
            generator_increase = angler.BankIncrease,
            generator_max_to_time = angler.BankFullAt.ToUnixTimeSeconds(),
            generator_max_remain_time = (long)angler.BankTimeLeft.TotalMilliseconds,
            current_location_id = spot.Id,
            current_location_phase_id = spot.PhaseId(tables.PhaseAt(angler.At(spot).GaugePoints)),
            current_rod_skin_id = angler.Rod,
            current_ship_skin_id = angler.Boat,
            invite_status = angler.InvitedBy.Count > 0 ? 1 : 0,
            level_info = new
            {
                level = angler.Season.Level,
                exp = angler.Season.Exp,
                need_exp = angler.LevelRow.Exp,
                next_level_reward_medal = Reward.MedalsIn(angler.NextRewards),
                next_level_reward_ship_skin = angler.NextBoat(),
            },
        };
    }

    private static object EmptyBank(Angler angler)
    {
        // Emptied first, because the response contains the values after it.
        var taken = angler.EmptyBank();
        return new
        {
            diff_medal = taken,
            medal = angler.Medals,
            generator_max_to_time = angler.BankFullAt.ToUnixTimeSeconds(),
            generator_max_remain_time = (long)angler.BankTimeLeft.TotalMilliseconds,
        };
    }

    /// <summary>
    /// Goes through the item table rather than the angler's stock, so the list has one entry for
    /// each item that exists.
    /// </summary>
    private object Items(Angler angler) => new { user_item_list = tables.Items.Select(item => Describe(item, angler.StockOf(item.Id))) };

    /// <summary>
    /// The members are evaluated from left to right, so the item is used before its stock is read.
    /// In the opposite order the reply would show the amounts from before the use.
    /// </summary>
    private static object Use(Angler angler, ItemRow item, int count) =>
        new { success = angler.TryUse(item, count), user_item = Describe(item, angler.StockOf(item.Id)) };

    /// <summary>
    /// The effects of items in use add up: three in use with an effect of 20 give a using_effect of
    /// 60.
    /// </summary>
    private static object Describe(ItemRow item, ItemStock stock) =>
        new
        {
            item_id = item.Id,
            item_type = "EXP_BOOST",
            name_lang_key = item.NameKey,
            flavor_text_lang_key = item.TextKey,
            use_type = item.Use,
            effect = item.Effect,
            max_num = item.Most,
            max_using_num = item.MostInUse,
            amount = stock.Held,
            using_amount = stock.InUse,
            using_effect = stock.InUse * item.Effect,
        };

    private object Boats(Angler angler) => new { user_ship_skin_list = tables.Boats.Select(boat => tables.Boat(boat.Id, angler)) };

    private static object EquipBoat(Angler angler, int boat)
    {
        // Only a boat that the angler owns can be equipped; otherwise the current one stays.
        var success = angler.Boats.ContainsKey(boat);
        if (success)
            angler.Boat = boat;
        return new { success };
    }

    private object EquipRod(FishingCall call, RodRequest rod) =>
        anglers.Change(
            call.User.Id,
            angler =>
            {
                // Rods are not owned but open by level, and the best level counts, not the
                // season's: with a best of 12, a level 10 rod can be equipped even at season level
                // 3. For an unknown id the comparison is with null and therefore false.
                var success = tables.Rods.Find(rod.SkinId)?.Level <= angler.BestLevel;
                if (success)
                    angler.Rod = rod.SkinId;
                return new { success };
            }
        );

    private object EquippedRod(FishingCall call)
    {
        // Relies on the stored rod being in the table. EquipRod keeps to this by storing only ids
        // that it has found there.
        var rod = tables.Rods.Get(anglers.Read(call.User.Id).Rod);
        // As rods have no record of ownership, the rod's id serves both as the user's skin and as
        // the skin itself.
        var skin = new
        {
            user_skin_id = rod.Id,
            skin_id = rod.Id,
            category = "EQUIPMENT",
            sub_category = "EQUIPMENT_ROD",
            sub_sub_category = $"EQUIPMENT_ROD_TYPE_{rod.Id}",
            name = call.IsJapanese ? rod.NameJa : rod.Name,
        };
        return new { user_skins = new[] { skin } };
    }

    /// <summary>Rewards are handed over at once, so the present box only lists what was given. Its pages count from 1.</summary>
    private object Presents(FishingCall call)
    {
        var texts = tables.Texts(call.IsJapanese);
        // With 25 presents, page 1 holds the first ten and page 3 the last five, in stored order.
        // Page 4 is past the end and gives an empty list, while page 0 is treated as page 1.
        var page = anglers.Read(call.User.Id).Presents.Chunk(PresentsPerPage).ElementAtOrDefault(Math.Max(0, call.Number("page_num") - 1)) ?? [];
        return new
        {
            present_boxes = page.Select(present => new
            {
                user_present_box_id = present.Number,
                route_category = present.Reason,
                item_category = present.Reward.Category,
                item_id = present.Reward.Id,
                name = texts[present.Reward.NameKey],
                amount = present.Reward.Amount,
                opened = true,
                opened_timestamp = present.Time.UtcDateTime,
                ctime = present.Time.UtcDateTime,
            }),
        };
    }

    private sealed record ItemUse(long ItemId, int Amount);

    private sealed record BoatRequest(int ShipSkinId);

    private sealed record RodRequest(int SkinId);
}
