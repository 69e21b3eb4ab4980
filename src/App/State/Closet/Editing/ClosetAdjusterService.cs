namespace Tesmira.Features;

/// <summary>Knows which worn item can be moved now, and remembers how each was moved, even after it is taken off.</summary>
public sealed class ClosetAdjusterService(ClosetAdjusterRepository repository, ClosetService closetService, ClosetStatus closetStatus)
{
    private readonly Dictionary<int, AdjustedTransform> _cache = [];
    private readonly ReactiveProperty<PartsSet?> _target = new();
    private IDisposable? _subscriptions;

    public ReadOnlyReactiveProperty<PartsSet?> CurrentTargetPartsSet => _target;

    public void Init()
    {
        DeInit();
        LoadAdjustedTransformFromPrefs();

        // The look's own values come first, or what is stored would be applied over them.
        var merging = closetService.SelectedAdjustedTransforms.Subscribe(all => all.ToList().ForEach(UpdateAdjustedTransformList));

        // Follows the catalogue, which is published when an edit is complete: the worn items also change while a look is half loaded.
        var choosing = closetService
            .PartsSets.CombineLatest(closetStatus.DisplayedCategory, static (_, category) => category)
            .Subscribe(ChooseTarget);
        _subscriptions = Disposable.Combine(merging, choosing);
    }

    public void DeInit() => _subscriptions?.Dispose();

    public void Update(AdjustedTransform adjusted)
    {
        if (_target.Value is { } target)
            closetService.UpdateAdjustedTransform(adjusted with { PartsSetId = target.Id });
    }

    public AdjustedTransform GetCurrentAdjustedTransform() => _cache.GetValueOrDefault(_target.Value?.Id ?? 0) ?? new();

    public void Apply(int partsSetId) => closetService.UpdateAdjustedTransform(_cache.GetValueOrDefault(partsSetId));

    public void ApplyPrefsSavedTransform() => Apply(_target.Value?.Id ?? 0);

    public void UpdateAdjustedTransformList(AdjustedTransform adjusted) => _cache[adjusted.PartsSetId] = adjusted;

    public void LoadAdjustedTransformFromPrefs()
    {
        _cache.Clear();
        foreach (var adjusted in repository.LoadAdjustedTransforms())
            UpdateAdjustedTransformList(adjusted);
    }

    public void SaveAdjustedTransformToPrefs() => repository.SaveAdjustedTransformToPrefs([.. _cache.Values]);

    private void ChooseTarget(PartsSetCategory category)
    {
        var worn = closetService.SelectedPartsSets.CurrentValue;
        var candidate = closetService.LastSelectedPartsSet is { } last
            ? worn.FirstOrDefault(set => set.Id == last.Id)
            : closetService.ListInCategoryByMode(worn, category).LastOrDefault();
        if (candidate is not { AdjusterSettings.IsAdjustable: true })
            candidate = null;
        else if (candidate.Id != _target.Value?.Id)
            Apply(candidate.Id);
        _target.Value = candidate;
    }
}

/// <summary>The adjustments on this device. It keeps those of one user.</summary>
public sealed class ClosetAdjusterRepository(Preference preference, AppDataHolder appDataHolder)
{
    public void SaveAdjustedTransformToPrefs(IReadOnlyList<AdjustedTransform> list)
    {
        preference.SetJson(PreferenceKey.AdjustedTransformCache, new AdjustedTransformContainer(appDataHolder.PumloId, list));
        preference.SyncSave();
    }

    public IReadOnlyList<AdjustedTransform> LoadAdjustedTransforms() =>
        preference.GetJson<AdjustedTransformContainer>(PreferenceKey.AdjustedTransformCache) is { AdjustedTransformList: { } list } stored
        && stored.PumloId == appDataHolder.PumloId
            ? list
            : [];
}
