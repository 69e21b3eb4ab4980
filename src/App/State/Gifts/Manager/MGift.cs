namespace Tesmira.Features;

/// <summary>A kind of gift.</summary>
/// <param name="MobileType">Its placement, one of <see cref="MobileGiftType"/>.</param>
/// <param name="MobileMaxExists">How many of it, or of its group, may be on stage at once.</param>
/// <param name="MobileQueueLength">How many may wait for a full stage before the oldest ends early.</param>
public sealed record MGift(
    int Id,
    MGift.LocalizeName Name,
    ConsumptionType ConsumptionType,
    string MobileType,
    int MobileExpireSecond,
    int MobileMaxExists,
    int MobileQueueLength,
    string IconUrl
)
{
    public bool IsEquipGift => MobileType.StartsWith(MobileGiftType.AccPrefix, StringComparison.Ordinal);

    public bool FallsOnHead => MobileType is MobileGiftType.HeadFall or MobileGiftType.HeadFallDesk;

    public string ToTemplateName() => $"Gift{Id:0000000}";

    public sealed record LocalizeName(string Ja);
}

/// <summary>Placement codes. Any other is placed like <see cref="FixedPosition"/>.</summary>
public static class MobileGiftType
{
    public const string FrontFall = "FRONT_FALL";
    public const string FixedPosition = "FIXED_POSITION";
    public const string BackGroupKakejiku = "BACK_GROUP_KAKEJIKU";
    public const string BackGroupKabegami = "BACK_GROUP_KABEGAMI";
    public const string BackGroupStand = "BACK_GROUP_STAND";
    public const string LikeBackFall = "LIKE_BACK_FALL";
    public const string HeadFall = "HEAD_FALL";
    public const string HeadFallDesk = "HEAD_FALL_DESK";
    public const string TowardCamera = "TOWARD_CAMERA";
    public const string CardGroup = "CARD_GROUP";

    /// <summary>The group of all gifts that make an avatar act, whatever their codes.</summary>
    public const string EmoteGroup = "EMOTE_GROUP";

    /// <summary>Prefix of the codes of worn gifts, which are the names of the avatar's locators.</summary>
    public const string AccPrefix = "ACC_";

    public static bool IsLikeGift(string code) => code == LikeBackFall;

    /// <summary>Whether all gifts with this code share one queue and one limit.</summary>
    public static bool IsGroup(string code) => code is BackGroupKakejiku or BackGroupKabegami or BackGroupStand or CardGroup or EmoteGroup;
}
