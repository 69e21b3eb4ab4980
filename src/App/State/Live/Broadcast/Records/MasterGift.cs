namespace Tesmira.Features;

/// <summary>A kind of gift, as the server's catalogue has it.</summary>
/// <param name="MobileType">Where it goes and how it behaves on stage.</param>
/// <param name="MobileExpireSecond">How long it stays.</param>
/// <param name="MobileMaxExists">How many of it may be on stage at once.</param>
/// <param name="MobileQueueLength">How many more may wait.</param>
public sealed record MasterGift(
    int GiftId,
    string Name,
    ConsumptionType ConsumptionType,
    string MobileType,
    int MobileExpireSecond,
    int MobileMaxExists,
    int MobileQueueLength,
    string IconUrl
)
{
    public static MasterGift ToMasterGift(Api.GiftMasterListResponse.Types.MasterGift gift) =>
        new(
            (int)gift.GiftId,
            gift.Name,
            Enum.IsDefined(gift.ConsumptionType) ? (ConsumptionType)gift.ConsumptionType : ConsumptionType.None,
            gift.MobileType,
            (int)gift.MobileExpireSecond,
            (int)gift.MobileMaxExists,
            (int)gift.MobileQueueLength,
            gift.IconUrl
        );
}

/// <summary>What a gift is paid with.</summary>
public enum ConsumptionType
{
    None,
    Coin,
    Point,
    AvatarPoint,
}

/// <summary>One gift that a live has received.</summary>
/// <param name="MediaGiftId">Grows within the live.</param>
public sealed record MediaGift(int MediaGiftId, string SentByPumloId, string SenderName, int GiftId);
