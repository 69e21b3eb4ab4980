/*
 * Holds the season's rewards by rank and answers what a rank grants, whether it was received and
 * which rank grants an item. Fetch reads the list through a guard shared with MarkAsBought, and
 * Apply then replaces the whole state from the reply. Lookups work only on what the last Apply
 * stored, so InitializeAsync has to finish before they find anything. Sprites are passed on to
 * VodoResourceManager.
 */
namespace Tesmira.Fishing;

/// <summary>Which rank grants an item. The free track has the pass id -1.</summary>
public sealed record NecessaryConditionsForReceiveReward(
    APIResponseItemCategory ItemCategory,
    long ItemId,
    string? ItemNameLangKey,
    int SeasonPassId,
    string SeasonPassNameLangKey,
    int Rank
)
{
    /// <summary>
    /// Find gives premium rewards the id 0 when the pass data is missing, so they still don't count
    /// as free.
    /// </summary>
    public bool IsFreeReward => SeasonPassId < 0;
}

/// <summary>The season's rewards on their two tracks, the free one and that of the pass. A viewer's stay empty.</summary>
public sealed class SeasonPassManager(VodoAPIAdapter apiAdapter, PlayerManager playerManager, VodoResourceManager resources)
{
    private readonly StaleReadGuard _changes = new();
    /// <summary>
    /// Keyed by rank and sorted, which lets Find walk the ranks in rising order by position.
    /// </summary>
    private SortedList<int, RankRewards> _free = [];
    private SortedList<int, RankRewards> _premium = [];

    public bool IsBoughtSeasonPass { get; private set; }
    public SeasonPassProductionData? SeasonPassProductionInfo { get; private set; }
    /// <summary>
    /// 0 before the first reply, and -1 after one that holds no rewards lists.
    /// </summary>
    public int MaxRank { get; private set; }

    public Task InitializeAsync(CancellationToken cancel) => Fetch(apiAdapter, cancel);

    public Task UpdateRewardListAsync(CancellationToken cancel) => Fetch(apiAdapter.Quietly, cancel);

    /// <summary>Marks the pass as bought at once, while the new list is still loading.</summary>
    public void MarkAsBought()
    {
        // Fetch applies only what this guard returns, so the guard has to know of a change made
        // here while a read is running.
        _changes.MarkChanged();
        IsBoughtSeasonPass = true;
    }

    /// <summary>
    /// Null for a rank that isn't on the track; an empty list for one that is there without
    /// rewards.
    /// </summary>
    public List<RewardDataEntity>? GetRewardFree(int rank) => _free.GetValueOrDefault(rank)?.Rewards;

    public List<RewardDataEntity>? GetRewardPremium(int rank) => _premium.GetValueOrDefault(rank)?.Rewards;

    /// <summary>
    /// An unknown rank counts as not received.
    /// </summary>
    public bool GetRewardReceivedFree(int rank) => _free.GetValueOrDefault(rank) is { IsReceived: true };

    public bool GetRewardReceivedPremium(int rank) => _premium.GetValueOrDefault(rank) is { IsReceived: true };

    public Task<Sprite?> GetRewardSpriteTask(RewardDataEntity reward, CancellationToken cancel) =>
        GetRewardSpriteTask(reward.ItemCategory, reward.ItemId, cancel);

    public Task<Sprite?> GetRewardSpriteTask(string? rewardItemCategory, long itemId, CancellationToken cancel) =>
        resources.GetRewardSpriteTask(rewardItemCategory, itemId, cancel);

    public NecessaryConditionsForReceiveReward? GetNecessaryConditionsToReceiveReward(APIResponseItemCategory itemCategory, long itemId) =>
        Find(itemCategory, reward => reward.ItemId == itemId);

    /// <summary>
    /// A reward without a name key never matches, not even when the key searched for is null.
    /// </summary>
    public NecessaryConditionsForReceiveReward? GetNecessaryConditionsToReceiveRewardByItemNameLangKey(
        APIResponseItemCategory itemCategory,
        string? itemNameLangKey
    ) => Find(itemCategory, reward => reward.ItemNameLangKey is { } key && key == itemNameLangKey);

    /// <summary>Replaces everything from the previous response, which may belong to the last season.</summary>
    internal void Apply(LevelRewardListResponse reply)
    {
        // New track lists are built instead of clearing the old ones, so a list that a caller got
        // earlier stays as it was.
        IsBoughtSeasonPass = reply.IsBoughtSeasonPass;
        SeasonPassProductionInfo = reply.SeasonPass;
        _free = [];
        _premium = [];
        foreach (var rank in reply.LevelRewardList ?? [])
        {
            Add(_free, rank.Level, rank.RewardList, rank.IsFeature != 0, rank.IsReceived);
            Add(_premium, rank.Level, rank.SpRewardList, rank.IsSpFeature != 0, rank.IsSpReceived);
        }
        // The tracks may end at different ranks: with 30 on the free one and 50 on the other, this
        // is 50.
        MaxRank = _free.Keys.Concat(_premium.Keys).DefaultIfEmpty(-1).Max();

        static void Add(SortedList<int, RankRewards> track, int rank, List<RewardData>? rewards, bool isFeature, bool isReceived)
        {
            // A rank without a list stays off the track. Each reward of a rank starts with the
            // rank's own flags, and a rank that comes twice keeps the later list.
            if (rewards is not null)
                track[rank] = new(rewards.ConvertAll(reward => new RewardDataEntity(reward, isFeature, isReceived)), isReceived);
        }
    }

    /// <summary>Walks both tracks side by side, the free one first.</summary>
    private NecessaryConditionsForReceiveReward? Find(APIResponseItemCategory category, Predicate<RewardDataEntity> matches)
    {
        var name = category.ServerName();
        var pass = SeasonPassProductionInfo;
        // Positions are compared, not ranks. With free ranks 1 and 3 and premium ranks 1 and 2,
        // the second step looks at free rank 3 before premium rank 2.
        for (var position = 0; position < Math.Max(_free.Count, _premium.Count); position++)
            if ((At(_free, position, -1, "") ?? At(_premium, position, pass?.SeasonPassId ?? 0, pass?.NameLangKey ?? "")) is { } found)
                return found;
        return null;

        // Null past the end of the shorter track, so the search goes on with the longer one alone.
        NecessaryConditionsForReceiveReward? At(SortedList<int, RankRewards> track, int position, int passId, string passName) =>
            position < track.Count && track.Values[position].Rewards.Find(reward => reward.ItemCategory == name && matches(reward)) is { } match
                ? new(category, match.ItemId, match.ItemNameLangKey, passId, passName, track.Keys[position])
                : null;
    }

    private async Task Fetch(VodoAPIAdapter api, CancellationToken cancel)
    {
        // A viewer sends no request, which is why the lists stay empty.
        if (playerManager.IsPlayer)
            Apply(await _changes.ReadAsync(api.GetLevelRewardList, cancel));
    }

    /// <summary>
    /// Keeps the rank's received flag apart from its rewards, so a rank with an empty list can
    /// still count as received.
    /// </summary>
    private sealed record RankRewards(List<RewardDataEntity> Rewards, bool IsReceived);
}
