namespace Tesmira.Features;

// A gift is loaded when the first of its kind arrives.
public sealed partial class GiftManager
{
    /// <summary>The loads by gift, so that many gifts of one kind share one.</summary>
    private readonly Dictionary<int, Task> _loads = [];
    private readonly BooleanCounter _isLoading = new();

    /// <summary>Null for a gift that no bundle holds.</summary>
    public Dictionary<int, ObjectTemplate?> GiftAssets { get; } = [];

    /// <summary>Null for a gift that does not animate the avatar.</summary>
    public Dictionary<int, AnimationParameter?> GiftMotions { get; } = [];

    public IReadOnlyDictionary<int, bool> LoadFailedGiftAssets { get; private set; } = new Dictionary<int, bool>();

    /// <returns>The first gift that has no template, or 0.</returns>
    public int CheckGift(IReadOnlyList<MGift> list)
    {
        LoadFailedGiftAssets = list.DistinctBy(gift => gift.Id).ToDictionary(gift => gift.Id, gift => !MyResources.CheckGift(gift.Id));
        return list.FirstOrDefault(gift => LoadFailedGiftAssets[gift.Id])?.Id ?? 0;
    }

    /// <summary>Loads the gift if necessary. Null for one that is not listed or cannot be shown.</summary>
    public async Task<MGift?> FindGiftById(int mGiftId, CancellationToken token)
    {
        if (_box.TryGetValue(mGiftId, out var box))
            return box.Master;
        return _master?.FirstOrDefault(gift => gift.Id == mGiftId) is { } listed && await DynamicInitGift(listed, token) == 0 ? listed : null;
    }

    /// <summary>Loads a gift and makes its box.</summary>
    /// <returns>0; in production the gift's id if it has no template, and so gets no box.</returns>
    public async Task<int> DynamicInitGift(MGift gift, CancellationToken token)
    {
        if (!_loads.TryGetValue(gift.Id, out var load) || load.IsFaulted)
        {
            load = LoadAsync(gift, GetGiftManagerSpawnCancelToken());
            _loads[gift.Id] = load;
        }
        await load.WaitAsync(token);
        var template = GiftAssets.GetValueOrDefault(gift.Id);
        if (template == null && _configuration.Env == DeploymentTarget.Production)
            return gift.Id;
        if (_box.ContainsKey(gift.Id))
            return 0;
        var groupName = MotionOf(gift.Id) != null ? MobileGiftType.EmoteGroup : gift.MobileType;
        if (MobileGiftType.IsGroup(groupName))
            _boxGroup.TryAdd(groupName, new GiftBoxGroup(gift));
        _box[gift.Id] = new GiftBox(gift, template, _boxGroup.GetValueOrDefault(groupName));
        return 0;
    }

    /// <summary>
    /// Viewers ignore records of a gift that is loading, because the stream repeats them, and the last ones of a gift whose wearer has left: the owner
    /// would seem to put it on.
    /// </summary>
    private bool CanFollow(GiftMotion record) =>
        record.EntityId != 0
        && (!_loads.TryGetValue(record.GiftId, out var load) || load.IsCompleted)
        && (record.TargetPumloId == "" || IsPresent(record.TargetPumloId));

    private AnimationParameter? MotionOf(int giftId) => GiftMotions.GetValueOrDefault(giftId);

    /// <summary>If the servers lack the file for a while, this waits for it: somebody has paid for the gift.</summary>
    private async Task LoadAsync(MGift gift, CancellationToken token)
    {
        using var loading = _isLoading.Increment();
        var template = await MyResources.LoadGift(gift.Id, _unLoader, token);
        if (template == null)
            _errorLog.SendOnce(gift.Id, GiftLoadErrorType.Spawn, $"{gift.ToTemplateName()} cannot be loaded");
        var motion = await MyResources.LoadGiftAnimationAsync(gift.Id, _unLoader, token);
        token.ThrowIfCancellationRequested();
        GiftAssets[gift.Id] = template;
        GiftMotions[gift.Id] = motion;
    }
}
