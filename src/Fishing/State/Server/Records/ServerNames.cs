/*
 * Defines the enumerations that mirror the server's names, and converts between the two.
 * ServerName derives the text from the member's own name, so renaming a member changes what is
 * sent and what is recognised. GetItemCategory goes the other way by comparing each member's
 * derived name with the text. PhaseCategory also converts to and from an array index.
 */
using System.Text.Json;

namespace Tesmira.Fishing;

public enum APIResponseItemCategory
{
    /// <summary>
    /// Has to stay the member with value 0, since GetItemCategory relies on that default when
    /// nothing matches.
    /// </summary>
    None,
    Medal,
    StatusPoint,
    Item,
    AvatarItem,
    AvatarPoint,
    Badge,
    Frame,
    Point,
    GachaTicket,
    ShipSkin,
    SeasonPass,
    Location,
}

public enum APIResponseItemType
{
    None,
    ExpBoost,
}

public enum APIResponseItemUseType
{
    Accumulate,
    NotUsable,
    OnlyOnce,
}

public enum APIResponsePaymentType
{
    TesmiraCoin,
    Medal,
}

/// <summary>Sent as a number. "Dairy" is the daily sale.</summary>
public enum APIResponseCampaignType
{
    None,
    Dairy,
    Season,
}

public enum PeriodType
{
    Before,
    During,
    After,
}

public enum PhaseCategory
{
    /// <summary>
    /// Counts from 1, so a phase is one more than its array index, and an unset phase (0) isn't a
    /// defined member.
    /// </summary>
    FirstHalf = 1,
    SecondHalf,
    Boss,
    Isekai,
}

public enum RewardType
{
    AvatarItem,
    Frame,
}

/// <summary>The server writes the members of these enumerations in capitals, such as "SHIP_SKIN".</summary>
public static class ServerNames
{
    /// <summary>
    /// ShipSkin becomes "SHIP_SKIN". A value that isn't a member becomes its digits, which is why
    /// the methods below check IsDefined first.
    /// </summary>
    public static string ServerName(this Enum value) => JsonNamingPolicy.SnakeCaseUpper.ConvertName(value.ToString());

    /// <summary>The category with exactly this name, or None.</summary>
    public static APIResponseItemCategory GetItemCategory(string? type) =>
        Array.Find(Enum.GetValues<APIResponseItemCategory>(), category => category.ServerName() == type);

    /// <summary>The text key of the category's name; empty for those that are never shown.</summary>
    public static string ItemCategoryNameKey(this APIResponseItemCategory itemCategory) =>
        itemCategory switch
        {
            APIResponseItemCategory.Medal => "common_ui_fishing_medal_name",
            APIResponseItemCategory.Item => "common_label_item",
            APIResponseItemCategory.AvatarItem => "common_label_avatar",
            APIResponseItemCategory.Frame => "common_label_frame",
            APIResponseItemCategory.GachaTicket => "common_label_gacha_ticket",
            APIResponseItemCategory.ShipSkin => "common_label_ship_skin",
            APIResponseItemCategory.SeasonPass => "common_label_season_pass",
            APIResponseItemCategory.Location => "common_label_spot",
            _ => "",
        };

    public static string PeriodTypeName(this PeriodType periodType) => Enum.IsDefined(periodType) ? periodType.ServerName() : "DURING";

    public static string PhaseCategoryName(this PhaseCategory phase) => Enum.IsDefined(phase) ? phase.ServerName() : "NONE";

    public static string RewardTypeName(this RewardType rewardType) => Enum.IsDefined(rewardType) ? rewardType.ServerName() : "AVATAR_ITEM";

    /// <summary>
    /// Index 0 gives FirstHalf and 3 gives Isekai. The range isn't checked: 4 gives the undefined
    /// value 5, which PhaseCategoryName calls "NONE".
    /// </summary>
    public static PhaseCategory IndexToPhaseCategory(int index) => (PhaseCategory)(index + 1);

    /// <summary>
    /// The inverse of IndexToPhaseCategory: Boss is 3 and gives 2. An unset phase gives -1, which
    /// no array accepts.
    /// </summary>
    public static int ToArrayIndex(this PhaseCategory phase) => (int)phase - 1;
}
