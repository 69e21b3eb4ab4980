/*
 * Builds fixed responses about the user: login, bets, items, skins, presents, invitations, bonuses
 * and banners. It also holds what the other samples build on: Range, which includes both ends, so
 * that 0 to 9 gives ten entries, and Now, the clock for times that have to be current. The methods
 * keep no state and can be called in any order. Local functions fill in the values that the
 * entries of one list share.
 */
namespace Tesmira.Fishing;

/// <summary>Sample responses, with which screens can be opened without a server. Each call creates new objects.</summary>
internal static partial class Samples
{
    public const string IconUrl = "https://example.com/sample-icon.png";

    /// <summary>
    /// Goes through the default time provider of the observables instead of the system clock, so
    /// replacing that provider also moves the times in the samples.
    /// </summary>
    private static DateTimeOffset Now => ObservableSystem.DefaultTimeProvider.GetUtcNow();

    /// <summary>One entry for each number from the first to the last.</summary>
    public static List<T> Range<T>(int first, int last, Func<int, T> entry) => [.. Enumerable.Range(first, last - first + 1).Select(entry)];

    public static GetUserResponse User() =>
        new()
        {
            UserId = "sampleuser0123456789abcdefg",
            Medal = 100,
            Level = 2,
            CurrentLocationId = 2,
            CurrentLocationPhaseId = 1,
            CurrentRodSkinId = 1,
            CurrentShipSkinId = 2,
            InviteStatus = 1,
        };

    public static UserLoginResponse Login()
    {
        // The id 1 occurs for a medal, an item and a status point, so a bonus is identified by its
        // type and id together. The avatar item's id is large but still fits an int, which ends at
        // 2,147,483,647.
        return new()
        {
            ReceivedMedalNum = 1_000_000,
            MedalRewardWhenInvite = 200_000,
            InvitationRewardInfo = new()
            {
                RewardId = 1,
                RewardType = "ITEM",
                Nickname = "ああああああ",
            },
            LoginBonusReward =
            [
                Bonus(1, 1_000_000, "MEDAL", "fishing_medal", "fishing_medal_flavor_text"),
                Bonus(2022110004, 1, "AVATAR_ITEM", "avatar_name_2022110004", "avatar_flavor_text_2022110004"),
                Bonus(1, 999, "ITEM", "item_name_1", "item_flavor_text_1"),
                Bonus(2, 1, "SHIP_SKIN", "ship_name_2", "ship_flavor_text_2"),
                Bonus(1, 123, "STATUS_POINT", "status_point", "status_point_flavor_text"),
            ],
        };

        // The common message key is the same for all bonuses, while the name and message keys
        // belong to each one.
        static LoginBonusReward Bonus(int id, int amount, string type, string name, string message) =>
            new()
            {
                ItemId = id,
                Amount = amount,
                RewardType = type,
                RewardNameLangKey = name,
                RewardMessageLangKey = message,
                RewardCommonMessageLangKey = "reward_common_message_lang_key",
            };
    }

    public static GetUserBetListResponse Bets()
    {
        // The last cost, 123,456,789,012, is beyond the range of an int, so costs have to stay
        // long all the way to the screen. It also tries out the layout with a very long number.
        return new() { UserBetList = [Bet(1, 1000, 1), Bet(2, 5000, 4.5f), Bet(3, 200_000, 8), Bet(4, 123_456_789_012, 20)] };

        static Bet Bet(int id, long cost, float ratio) =>
            new()
            {
                BetId = id,
                Cost = cost,
                BossGaugeRatio = ratio,
            };
    }

    /// <summary>
    /// The number sets the id, the effect and all amounts, and is padded to three digits in the
    /// name: 7 gives dummy_name_lang_key_007. The maxima stay at 99, so a number above that gives
    /// an item over its own limit.
    /// </summary>
    public static UserItemData Item(int n) =>
        new()
        {
            ItemId = n,
            ItemType = "EXP_BOOST",
            NameLangKey = $"dummy_name_lang_key_{n:D3}",
            UseType = "ACCUMULATE",
            Effect = n,
            MaxNum = 99,
            MaxUsingNum = 99,
            Amount = n,
            UsingAmount = n,
            UsingEffect = n,
        };

    public static BoatSkinListResponse Boats()
    {
        // The text key is separate from the id: skins 3, 23 and 32 share the key 152 and so show
        // the same name and description.
        return new()
        {
            UserShipSkinList = [Boat(1, 0, 150, 1662383157), Boat(2, 2, 151, 3), Boat(3, 3, 152, 0), Boat(23, 3, 152, 0), Boat(32, 3, 152, 0)],
        };

        // The description key puts a 1 before the number, so 150 leads to
        // ship_skin_description_1150 but to ship_skin_name_150.
        static BoatSkin Boat(int id, int level, int key, long obtained) =>
            new()
            {
                ShipSkinId = id,
                RequiredUserLevel = level,
                ShipNameLangKey = $"ship_skin_name_{key}",
                ShipDescriptionLangKey = $"ship_skin_description_1{key}",
                ObtainedDateTimestamp = obtained,
            };
    }

    /// <summary>
    /// Five rods whose ids, type and name all follow from the number, so rod 3 is
    /// EQUIPMENT_ROD_TYPE_3.
    /// </summary>
    public static GetUserEquippedSkinResponse Skins() =>
        new()
        {
            UserSkins = Range(
                1,
                5,
                n => new UserSkin
                {
                    UserSkinId = n,
                    SkinId = n,
                    Category = "EQUIPMENT",
                    SubCategory = "EQUIPMENT_ROD",
                    SubSubCategory = $"EQUIPMENT_ROD_TYPE_{n}",
                    Name = $"釣り竿Type{n}",
                }
            ),
        };

    public static GetPresentBoxResponse Presents()
    {
        const string Time = "2021-10-01T09:42:59.095Z";
        // Both presents carry the same text for the time they were opened and the time they were
        // created, so sorting by either leaves their order open.
        return new() { PresentBoxes = [Present(1, "MEDAL", "メダル", 200), Present(2, "BOOST_ITEM", "魚影アップ", 1)] };

        static PresentBox Present(int id, string category, string name, int amount) =>
            new()
            {
                UserPresentBoxId = id,
                RouteCategory = "",
                RouteId = 111,
                ItemCategory = category,
                ItemId = 1,
                Name = name,
                Amount = amount,
                OpenedTimestamp = Time,
                Ctime = Time,
            };
    }

    public static UserInvitationListResponse Candidates()
    {
        // Ten people, of whom numbers 0, 4 and 8 count as having played.
        var people = Range(
            0,
            9,
            n => new UserInvitationListData
            {
                Uid = $"[pumloId of No.{n}]",
                Nickname = $"[nickname of No.{n}]",
                IconUrl = IconUrl,
                IsPlayed = n % 4 == 0,
            }
        );
        // Both lists are the same object, so a change to one, such as removing a person, also
        // changes the other. Two invitations of at most five are left, fewer than the people
        // listed.
        return new()
        {
            InvitationPossibleCount = 2,
            MaxInvitationPossibleCount = 5,
            ViewerList = people,
            MutualFollowList = people,
        };
    }

    public static InvitationRewardListResponse InvitationRewards()
    {
        // The count of 12 lies between the needs of the first and second reward, so the list shows
        // a reached one and two that are still open.
        return new()
        {
            EstablishedCount = 12,
            MaxCount = 20,
            RewardCount = 3,
            RewardList = [Reward(0, 5), Reward(3, 15), Reward(5, 20)],
        };

        // The 12 repeats EstablishedCount above, and both have to change together: needing 5
        // counts as received, needing 15 or 20 does not.
        static InvitationRewardItem Reward(int id, int needed) =>
            new()
            {
                RewardId = id,
                FlavorTextLangKey = $"invitation_reward_{id}",
                NeededCount = needed,
                IsReceived = needed <= 12,
            };
    }

    /// <summary>
    /// Gives nineteen entries with 9 to 27 points. The nickname subtracts 8 and so counts from 1 to
    /// 19, and its emoji takes two chars in a string, which tries out how names are cut and drawn.
    /// </summary>
    public static CollabBonusResponse Collabs() =>
        new()
        {
            CollabBonusList = Range(
                9,
                27,
                n => new CollabBonus
                {
                    UserId = "",
                    CollabPoint = n,
                    Nickname = $"test🥺_{n - 8}",
                    IconUrl = IconUrl,
                    LastCollabTime = Now.ToUnixTimeSeconds(),
                }
            ),
        };

    public static BannerListResponse Banners() =>
        new() { BannerList = [new(0, "banner_l_001", 2, 20, 0, 0), new(1, "banner_l_002", 2, 10, 0, 0), new(2, "Small_Banner_Dummy", 2, 5, 0, 0)] };
}
