/*
 * Switches an area's scenery between phases and moves the land so that the chosen spot lies at the
 * boat. ChangePhase shows one phase's objects, then has that phase's LocationMaterialReplacer
 * apply the materials of the remembered spot. The phase index and the spot index are shared by
 * these methods, so a change of either keeps the other. On the host, phase changes and moves also
 * restart the check of which directings may play.
 */
namespace Tesmira.Fishing;

public enum LocationEnvironment
{
    Cloud,
}

/// <summary>The scenery of an area: where each spot lies in it, and what shows in each phase.</summary>
public sealed class LocationController : Component
{
    private int _currentPhaseIndex;
    private int _currentLocationIndex;

    [Authored]
    private readonly SceneObject _firstHalf;

    [Authored]
    private readonly SceneObject _secondHalf;

    [Authored]
    private readonly SceneObject _boss;

    /// <summary>The boat stays where it is; the land is moved around it.</summary>
    [Authored]
    private readonly SceneObject _areaTransform;

    [Authored]
    private readonly LocationDirectingController _locationDirectingController;

    [Authored]
    private readonly List<LocationEnvironmentObject> _locationEnvironments = [];

    /// <summary>
    /// One for each phase, in the order given by ToArrayIndex, because _currentPhaseIndex picks
    /// from this list.
    /// </summary>
    [Authored(Count = 3)]
    private readonly List<LocationMaterialReplacer> _locationMaterialReplacers = [];

    [Authored]
    public List<SceneObject> Locator { get; private set; } = [];

    public void Initialize(int locationIndex)
    {
        _currentLocationIndex = locationIndex;
        _locationMaterialReplacers[_currentPhaseIndex].SetMaterialArray(locationIndex);
    }

    /// <summary>
    /// A spot without materials of its own in this phase uses the first set: with 3 sets, index 2
    /// stays 2 and index 3 becomes 0.
    /// </summary>
    public void SetLocationMaterial(int locationIndex) =>
        Initialize(locationIndex < _locationMaterialReplacers[_currentPhaseIndex].LocationMaterialViews.Count ? locationIndex : 0);

    public void SetLocationTransform(int locatorIndex, bool isHost)
    {
        if (Locator.ElementAtOrDefault(locatorIndex) is not { } locator)
            return;
        // The locator's local pose becomes the land's pose in the scene, so a locator holds where
        // the land must lie, not where the boat would be.
        _areaTransform.Position = locator.LocalPosition;
        _areaTransform.Rotation = locator.LocalRotation;
        // Not awaited, because the directings first wait for a running screen slide to end.
        if (isHost)
            _locationDirectingController.ChangePhaseDirecting(ServerNames.IndexToPhaseCategory(_currentPhaseIndex)).Forget();
    }

    /// <summary>Hides all scenery and returns false for a phase that has none.</summary>
    public bool ChangePhase(PhaseCategory phase, bool isHost)
    {
        SetAllLocationsInActive();
        if (GetLocationObject(phase) is not { } scenery)
            return false;
        scenery.Active = true;
        // Must be set before the materials, which are looked up by this index. A phase without
        // scenery returned earlier and leaves the index as it was.
        _currentPhaseIndex = phase.ToArrayIndex();
        SetLocationMaterial(_currentLocationIndex);
        if (isHost)
            _locationDirectingController.ChangePhaseDirecting(phase).Forget();
        return true;
    }

    public SceneObject? GetLocationObject(PhaseCategory phase) =>
        phase switch
        {
            PhaseCategory.FirstHalf => _firstHalf,
            PhaseCategory.SecondHalf => _secondHalf,
            PhaseCategory.Boss => _boss,
            _ => null,
        };

    public void SetAllLocationsInActive() => _firstHalf.Active = _secondHalf.Active = _boss.Active = false;

    public void SetEnableLocationExecute(bool enable) => _locationDirectingController.SetEnableLocationExecute(enable);

    /// <summary>
    /// The first match in the list wins. Null means that no piece of this kind passes its test at
    /// the moment.
    /// </summary>
    public SceneObject? GetTargetEnvironment(LocationEnvironment environment) =>
        _locationEnvironments.Find(candidate => candidate.IsActiveTargetEnvironment(environment))?.Owner;
}

/// <summary>A piece of scenery that cut scenes may move.</summary>
public sealed class LocationEnvironmentObject : Component
{
    [Authored]
    private readonly LocationEnvironment _locationEnvironment;

    [Authored]
    private readonly SceneObject? _activeJudgeObject;

    [Authored]
    private readonly bool _isActiveJudge = true;

    /// <summary>
    /// With _isActiveJudge off, the kind alone decides. With it on, the judge object must be set
    /// and active, so a piece without one never matches.
    /// </summary>
    public bool IsActiveTargetEnvironment(LocationEnvironment environment) =>
        environment == _locationEnvironment && (!_isActiveJudge || (_activeJudgeObject != null && _activeJudgeObject.Active));
}
