/*
 * Carries a reward's category, which may be null, and its amount.
 */
namespace Tesmira.Fishing;

public sealed class RewardList
{
    public string? RewardCategory { get; set; }
    public int Amount { get; set; }
}
