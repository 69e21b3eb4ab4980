/*
 * Tracks the phase and spot of the match and plays the music that fits. ChangePhase sets the
 * phase, which starts the music through a subscription made in Initialize, and then hands the
 * visible change to the OnChangPhaseView handlers. The current spot and the list of spots are
 * synchronized values read from the host's side; Initialize creates them, so it must run before
 * SetLocationEntity, UpdateLocationListAsync or LocationListOfHost is used.
 * AreaChangePhaseNotification is a separate signal that carries a phase to its subscribers.
 */
namespace Tesmira.Fishing;

/// <summary>The spot of the match, the list of all spots, the phase and its music.</summary>
public sealed class LocationManager(VodoAPIAdapter apiAdapter, SoundManager soundManager, AreaDataPresenter areaDataPresenter) : IDisposable
{
    private const float CrossFadeSeconds = 0.5f;

    /// <summary>
    /// Without a comparer an equal value is emitted too, so setting the same phase again still
    /// reaches the subscribers.
    /// </summary>
    private readonly ReactiveProperty<int> _currentPhaseCategory = new((int)PhaseCategory.FirstHalf, equalityComparer: null);
    private readonly ReactiveProperty<int> _currentLocationIndex = new();
    private SynchronizedValue<LocationEntity?>? _currentLocationEntity;
    private SynchronizedValue<List<LocationEntity>?>? _locationList;
    private IDisposable? _musicSubscription;

    [Inject]
    private readonly PlayerManager _playerManager;

    /// <summary>Shows a phase, at once or behind a slide.</summary>
    public event Func<PhaseCategory, bool, Task>? OnChangPhaseView;

    public PhaseCategory CurrentPhaseCategory => (PhaseCategory)_currentPhaseCategory.Value;

    /// <summary>Also emits when the same phase is set again.</summary>
    public ReadOnlyReactiveProperty<int> CurrentPhaseCategoryNum => _currentPhaseCategory;
    public ReadOnlyReactiveProperty<int> CurrentLocationIndex => _currentLocationIndex;
    public ReactiveProperty<bool> EnableArea { get; } = new(true);
    public Observable<bool> EnableAreaAsObservable => EnableArea;
    public LocationController? CurrentLocationController { get; set; }
    public LocationEntity? CurrentLocationEntity => _currentLocationEntity?.GetReactivePropertyOfHost().CurrentValue;
    public ReadOnlyReactiveProperty<List<LocationEntity>?> LocationListOfHost => _locationList!.GetReactivePropertyOfHost();

    public void Initialize()
    {
        _currentLocationEntity = new("LocationManager_locationEntity", isRemained: true, allowViewerSending: false, null);
        _locationList = new("LocationManager_LocationList", isRemained: true, allowViewerSending: false, null);
        // Pairwise needs two values, so the starting phase plays nothing by itself. The first
        // ChangePhase after this gives the first pair, with FirstHalf as its previous phase if
        // none was set before.
        _musicSubscription = _currentPhaseCategory
            .Pairwise()
            .Where(_ => _playerManager.IsSelfPlayerExistFishing)
            .Subscribe(phases => PlayFishingBGM((PhaseCategory)phases.Previous, (PhaseCategory)phases.Current));
    }

    public void SetLocationEntity(LocationEntity entity) => _currentLocationEntity!.SetValue(entity);

    public void SetLocationIndex(int index) => _currentLocationIndex.Value = index;

    /// <summary>Null for a viewer, and when the server lists no areas.</summary>
    public async Task<List<LocationEntity>?> UpdateLocationListAsync(CancellationToken cancel)
    {
        // The audience test comes first, so a viewer sends no request.
        if (_playerManager.IsAudience || (await apiAdapter.Quietly.GetAreaList(cancel)).Area is not { } areas)
            return null;
        var locations = new List<LocationEntity>();
        foreach (var area in areas)
            locations.AddRange(await apiAdapter.Quietly.GetAreaLocationList(area.AreaId, _playerManager.GetHostVodoPumloId(), cancel));
        // Set once, after all areas have been fetched, so a request that throws or is cancelled
        // midway leaves the previous list in place.
        _locationList!.SetValue(locations);
        return locations;
    }

    public Task ChangePhase(PhaseCategory phase, bool immediate)
    {
        _currentPhaseCategory.Value = (int)phase;
        // The task lets the caller wait for the view. If several handlers are attached, it is the
        // task of the last one, and with none it is already complete.
        return OnChangPhaseView?.Invoke(phase, immediate) ?? Task.CompletedTask;
    }

    public void PlayAmbience() => soundManager.PlayAmbience(areaDataPresenter.Ambience);

    public void PlayFishingBGM() => PlayFishingBGM(CurrentPhaseCategory);

    public void PlayFishingBGM(PhaseCategory phase) => Play(GetPlayFishingBGMId(phase), CrossFadeSeconds);

    /// <summary>
    /// Both halves share the normal track, so going from FirstHalf to SecondHalf uses a fade of 0.
    /// Going on to Boss fades over 0.5 seconds, unless the area names the same track for both.
    /// </summary>
    public void PlayFishingBGM(PhaseCategory previous, PhaseCategory current) =>
        Play(GetPlayFishingBGMId(current), GetPlayFishingBGMId(current) == GetPlayFishingBGMId(previous) ? 0 : CrossFadeSeconds);

    public string GetPlayFishingBGMId(PhaseCategory phase) => areaDataPresenter.GetNormalBGM(phase == PhaseCategory.Boss);

    public void Dispose() => _musicSubscription?.Dispose();

    private void Play(string id, float crossFade)
    {
        // An empty id comes from a missing area or an unset track, and leaves the present music
        // playing.
        if (id != "")
            soundManager.PlayBGM(id, 0, resumeBgm: true, crossFade).Forget();
    }
}

/// <summary>Reports when the scenery has changed to another phase.</summary>
public sealed class AreaChangePhaseNotification : IDisposable
{
    /// <summary>
    /// Emits repeats as well, so each Send is reported even when the phase is the same as before.
    /// </summary>
    private readonly ReactiveProperty<PhaseCategory> _notify = new(default, equalityComparer: null);

    public ReadOnlyReactiveProperty<PhaseCategory> Notify => _notify;

    public void Send(PhaseCategory category)
    {
        // A phase change may still finish after disposal; its report is then dropped.
        if (!_notify.IsDisposed)
            _notify.Value = category;
    }

    public void Dispose() => _notify.Dispose();
}
