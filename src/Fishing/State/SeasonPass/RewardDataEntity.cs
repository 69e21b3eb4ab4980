/*
 * Pairs a reward with flags that can be changed without touching the server's data. Where the
 * reward is null, ItemId and Amount read -1 and the texts null.
 */
namespace Tesmira.Fishing;

/// <summary>One reward as the screens handle it.</summary>
public sealed class RewardDataEntity(RewardData? rewardData, bool isFeature, bool isReceived)
{
    public RewardData? RewardData => rewardData;
    public bool IsFeature { get; set; } = isFeature;
    public bool IsReceived { get; set; } = isReceived;
    public string? ItemCategory => rewardData?.ItemCategory;
    public long ItemId => rewardData?.ItemId ?? -1;
    public long Amount => rewardData?.Amount ?? -1;
    public string? ItemNameLangKey => rewardData?.ItemNameLangKey;
    public string? ItemFlavorTextLangKey => rewardData?.ItemFlavorTextLangKey;
}
