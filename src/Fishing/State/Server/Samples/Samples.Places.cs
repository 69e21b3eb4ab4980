/*
 * Builds fixed responses for areas, spots, matches and the picture book. Lists are made with
 * Range, whose entry number drives the values, so that neighbouring entries show different cases,
 * such as new and not new. The match samples share CommonShadows and the Shadow helper and differ
 * in the shadows they add around them. CatchOrMiss is the one sample here whose result depends on
 * chance.
 */
namespace Tesmira.Fishing;

// Areas, matches and the picture book.
internal static partial class Samples
{
    /// <summary>
    /// Area 1 is not new and has 80 of 100 fish caught; area 2 is new and has none.
    /// </summary>
    public static AreaListResponse Areas() =>
        new()
        {
            Area = Range(
                1,
                2,
                n => new Area
                {
                    AreaId = n,
                    NameLangKey = $"marina_area_{n}_name",
                    IsNew = n - 1,
                    CatchFishNum = n == 1 ? 80 : 0,
                    TotalFishNum = 100,
                }
            ),
        };

    /// <summary>
    /// Spot 1 is new with 1 of 10 fish caught, and spot 2 is not new with 2 of 20.
    /// </summary>
    public static AreaLocationListResponse Locations()
    {
        // The bet, phases, boss and gauge are built once per call, outside the entry function, so
        // both spots refer to the same objects. A change made through one spot shows in the other.
        var bet = new LocationBetInfo { BetId = 1, Cost = 1000 };
        List<LocationPhase> phases =
        [
            new() { LocationPhaseId = 1, PhaseCategory = "FIRST_HALF" },
            new() { LocationPhaseId = 2, PhaseCategory = "BOSS" },
        ];
        var boss = new BossFeatureInfo
        {
            Fished = true,
            FishId = 12,
            MedalNum = 250,
        };
        var gauge = new BossGaugeInfo { CurrentPercent = 55.24f };
        return new()
        {
            Location = Range(
                1,
                2,
                n => new Location
                {
                    AreaId = 1,
                    LocationId = n,
                    TotalFishNum = 10 * n,
                    CatchFishNum = n,
                    IsNew = 2 - n,
                    NameLangKey = "location_name_1",
                    FlavorTextLangKey = "location_flavor_text_1",
                    Type = "NORMAL",
                    Sort = 1,
                    StartTime = 1665053365,
                    EndTime = 1665053365,
                    LocationBetInfo = bet,
                    LocationPhase = phases,
                    BossFeatureInfo = boss,
                    BossGaugeInfo = gauge,
                }
            ),
        };
    }

    /// <summary>
    /// Gives five shadows with the ids 1 to 5. The first has a hit duration of 3, a tenth of the 30
    /// that the others have.
    /// </summary>
    public static MatchCreateResponse MatchCreated() =>
        new()
        {
            CurrentLocationPhaseId = 1,
            CurrentLocationPhaseCategory = "FIRST_HALF",
            BossGaugeInfo = new() { MaxPoint = 120 },
            FishShadow = [Shadow(1, "NORMAL", 3, 1, 4, 20), .. CommonShadows()],
        };

    /// <summary>
    /// Gives six shadows: the first now has a hit duration of 30, and a rainbow one with the id 6
    /// follows the common four.
    /// </summary>
    public static MatchGetResponse Match() =>
        new()
        {
            LocationId = 1,
            CurrentLocationPhaseId = 1,
            CurrentLocationPhaseCategory = "FIRST_HALF",
            FishShadow = [Shadow(1, "NORMAL", 30, 1, 4, 20), .. CommonShadows(), Shadow(6, "RAINBOW", 3, 2, 2, 50)],
        };

    /// <summary>
    /// Lists three shadows instead of using CommonShadows. Against Match, shadow 1 goes from 1
    /// feint to 2, shadow 3 goes from 3 to 2, shadow 2 stays the same, and the ids 4 to 6 are
    /// absent.
    /// </summary>
    public static MatchUpdateResponse MatchUpdated() =>
        new() { FishShadow = [Shadow(1, "NORMAL", 30, 2, 4, 20), Shadow(2, "GOLD", 30, 2, 3, 50), Shadow(3, "NORMAL", 30, 2, 2, 50)] };

    /// <summary>
    /// A draw below 0.5 gives a catch with all three records updated. Otherwise just the medal
    /// count is set, to 100, and the other properties keep their defaults, so a screen has to cope
    /// with a response whose fish details were not filled in.
    /// </summary>
    public static MatchFishResponse CatchOrMiss() =>
        App.Random.Range(0f, 1f) < 0.5f
            ? new()
            {
                LatestMedalNum = 300,
                Caught = true,
                LocationPhaseTime = 120,
                LocationId = 2,
                LocationPhaseId = 3,
                FishInfo = new()
                {
                    NameLangKey = "fish_name_1",
                    MedalNum = 100,
                    Weight = 200,
                    Size = 100,
                    MedalNumUpdated = true,
                    WeightUpdated = true,
                    SizeUpdated = true,
                },
            }
            : new() { LatestMedalNum = 100 };

    /// <summary>
    /// Fish 1 is both caught and new (2 - 1 = 1), and fish 2 is neither (2 - 2 = 0), so one page
    /// shows both looks.
    /// </summary>
    public static PictureBookLocationListResponse BookPage() =>
        new()
        {
            AreaLocationId = 1,
            LocationFish = Range(
                1,
                2,
                n => new PictureBookLocationFish
                {
                    FishId = n,
                    LocationId = 1,
                    Fished = 2 - n,
                    IsNew = 2 - n,
                    NameLangKey = $"fish_name_{n}",
                }
            ),
        };

    public static PictureBookFishGetResponse BookFish() =>
        new()
        {
            FishId = 1,
            FishNum = 1,
            NameLangKey = "fish_name_1",
            FlavorTextLangKey = "template_text",
            Rarity = 3,
            MaxSize = 100,
            MaxWeight = 100,
            MaxMedalNum = 100,
        };

    /// <summary>
    /// The two lists name different areas, 3 for the completed location and 1 for the item, so
    /// neither can be found through the area of the other.
    /// </summary>
    public static PictureBookCompleteListResponse BookNotices() =>
        new()
        {
            LocationList =
            [
                new()
                {
                    AreaId = 3,
                    AreaLocationId = 2,
                    LocationId = 1,
                    LocationNameLangKey = "location_name_1",
                },
            ],
            ItemList =
            [
                new()
                {
                    AreaId = 1,
                    AreaNameLangKey = "area_name_1",
                    ItemId = 1,
                    ItemNameLangKey = "item_name_1",
                    Amount = 123,
                },
            ],
        };

    /// <summary>
    /// The ids 2 to 5 leave 1 free for the shadow that callers put in front and 6 for one behind.
    /// Callers spread the array into their own list, and a new array is made for each call.
    /// </summary>
    private static FishShadow[] CommonShadows() =>
        [Shadow(2, "GOLD", 30, 2, 3, 50), Shadow(3, "NORMAL", 30, 3, 2, 50), Shadow(4, "GOLD", 30, 2, 3, 50), Shadow(5, "NORMAL", 30, 2, 2, 50)];

    /// <summary>
    /// The last four numbers are easily confused: 3, 2, 2, 50 means a hit duration of 3, 2 feints,
    /// a speed of 2 and a staying time of 50. Size and medals are the same for all shadows.
    /// </summary>
    private static FishShadow Shadow(int id, string color, float hit, int feints, float speed, float stay) =>
        new()
        {
            FishShadowId = id,
            ShadowSize = "MEDIUM",
            ShadowColor = color,
            HitDuration = hit,
            FeintNum = feints,
            Speed = speed,
            StayingTime = stay,
            MedalNum = 200,
            CurrentMedalNum = 200,
        };
}
