namespace Tesmira.Fishing;

public sealed record MarinaAreaEntity(int AreaId, string? AreaNameKey, bool Limited, PeriodType PeriodType = PeriodType.During)
{
    public string AreaName => string.IsNullOrEmpty(AreaNameKey) ? "" : GameLocalizer.GetString(AreaNameKey);

    public static MarinaAreaEntity GetDefaultEntity() => new(2, "", false);
}

public sealed record MarinaSelectedStage(int AreaId, int LocationIndex);

/// <summary>What the owner has chosen in the harbour, as every device sees it.</summary>
public sealed class MarinaDataRepository
{
    private readonly ReactiveProperty<MarinaAreaEntity?> _currentArea = new();

    /// <summary>The spots of the area in view, as the server gave them to this device.</summary>
    private List<LocationEntity> _locations = [];
    private SynchronizedValue<List<MarinaAreaEntity>?>? _areas;
    private SynchronizedValue<LocationEntity?> _currentLocation = null!;

    public SynchronizedValue<bool> SynchronizedIsWaitingCountDown { get; private set; } = null!;
    public SynchronizedValue<bool> SynchronizedIsSelectingLocation { get; private set; } = null!;
    public SynchronizedValue<int> SynchronizedMarinaLocationSelectDirection { get; private set; } = null!;
    public SynchronizedValue<int> SynchronizedActivePlayerCount { get; private set; } = null!;
    public SynchronizedValue<bool> SynchronizedIsHostInMarina { get; private set; } = null!;
    public SynchronizedValue<MarinaSelectedStage?> CurrentSelectedStage { get; private set; } = null!;

    public ReadOnlyReactiveProperty<List<MarinaAreaEntity>?> SynchronizedMarinaAreaEntityList => _areas!.GetReactivePropertyOfHost();
    public ReadOnlyReactiveProperty<LocationEntity?> CurrentLocation => _currentLocation.GetReactivePropertyOfHost();

    /// <summary>A guest's own view of the spot, with their own boost.</summary>
    public ReadOnlyReactiveProperty<LocationEntity?> CurrentLocationPlayerSelf => _currentLocation.GetReactivePropertyOfPlayer();

    /// <summary>The owner's choice, with the own fish and bet of a guest whose device has loaded them.</summary>
    public LocationEntity? ShownLocation =>
        CurrentLocationPlayerSelf.CurrentValue is { } own && own.LocationId == CurrentLocation.CurrentValue?.LocationId
            ? own
            : CurrentLocation.CurrentValue;
    public ReadOnlyReactiveProperty<MarinaAreaEntity?> CurrentArea => _currentArea;
    public MarinaSelectedStage? StageOfHost => CurrentSelectedStage.GetReactivePropertyOfHost().CurrentValue;
    public int LocationCount => _locations.Count;

    /// <summary>Creates the shared values. Later calls do nothing.</summary>
    public void SetupMarinaDataRepository()
    {
        if (_areas is not null)
            return;
        _areas = Synchronized.Retained<List<MarinaAreaEntity>?>("MarinaUIModel_MarinaAreaEntityDictionary");
        _currentLocation = Synchronized.Retained<LocationEntity?>("MarinaUIModel_CurrentLocationEntity");
        SynchronizedIsWaitingCountDown = Synchronized.Retained<bool>("MarinaUIModel_IsWaitingCountDown");
        // Retained, so that it also reaches users who were disconnected when the selection closed: it would otherwise stay open for them.
        SynchronizedIsSelectingLocation = Synchronized.Retained<bool>("MarinaUIModel_IsSharing");
        SynchronizedMarinaLocationSelectDirection = Synchronized.Retained<int>("MarinaUIPresenter_MarinaLocationSelectDirection");
        SynchronizedActivePlayerCount = Synchronized.Retained<int>("MarinaUIPresenter_MarinaActivePlayerCount");
        SynchronizedIsHostInMarina = Synchronized.Retained<bool>("MarinaUIPresenter_IsHostInMarina");
        CurrentSelectedStage = Synchronized.Retained<MarinaSelectedStage?>("marina_selected_stage");
        // An owner who restarts the game closes what the others still have open.
        SynchronizedIsWaitingCountDown.SetValue(false);
        SynchronizedIsSelectingLocation.SetValue(false);
    }

    /// <summary>Publishes the areas whose time is not over.</summary>
    public List<MarinaAreaEntity> CreateMarinaDataList(AreaListResponse response)
    {
        List<MarinaAreaEntity> areas =
        [
            .. from area in response.Area ?? []
            where area.PeriodType != "AFTER"
            select new MarinaAreaEntity(
                area.AreaId,
                area.NameLangKey,
                area.Limited,
                area.PeriodType == "BEFORE" ? PeriodType.Before : PeriodType.During
            ),
        ];
        _areas!.SetValue(areas);
        return areas;
    }

    public void SetLocationEntityByLocationIndex(int locationIndex)
    {
        var location = _locations.Nearest(locationIndex) ?? LocationEntity.GetDefaultEntity();
        CurrentSelectedStage.SetValue(new(location.AreaId, location.AreaLocationIndex));
        SetLocationEntity(location);
    }

    public void SetLocationEntity(LocationEntity location) => _currentLocation.SetValue(location);

    public LocationEntity? GetLocationEntityByIndex(int index) => _locations.ElementAtOrDefault(index) ?? _locations.FirstOrDefault();

    public void SetLocationEntityList(List<LocationEntity> locations) => _locations = locations;

    public void InitializeValues() => _locations = [];

    public void SetCurrentArea(MarinaAreaEntity? area) => _currentArea.Value = area;

    /// <summary>Called as a trip starts, also for a viewer who has not seen the harbour.</summary>
    public void SetCurrentArea(int areaId)
    {
        SetupMarinaDataRepository();
        SetCurrentArea(SynchronizedMarinaAreaEntityList.CurrentValue?.Find(area => area.AreaId == areaId));
    }
}
