/*
 * Announces screen changes through two streams: the screen itself, and for locations and battles
 * also the place to load. Each such load hands its subscribers a completion source and returns
 * that source's task, so the caller waits until a subscriber completes it.
 */
namespace Tesmira.Fishing;

public enum ScreenType
{
    /// <summary>
    /// The first value, and so the one a new ReactiveProperty starts with.
    /// </summary>
    Boot,
    Marina,
    Location,
    Battle,
}

public enum AreaType
{
    Normal,
    HighRoller,
    TeamBattle,
}

/// <summary>Holds the current screen. Subscribers load it when it changes.</summary>
public sealed class ScreenTransitionManager
{
    private readonly ReactiveProperty<ScreenType> _currentScreenType = new();
    private readonly Subject<(int AreaId, int LocationIndex, AreaType AreaType, TaskCompletionSource Loaded)> _areaLocation = new();

    public ReadOnlyReactiveProperty<ScreenType> CurrentScreenType => _currentScreenType;
    public Observable<(int AreaId, int LocationIndex, AreaType AreaType, TaskCompletionSource Loaded)> OnAreaLocation => _areaLocation;

    /// <summary>Whether the wave between two screens moves. It may cover the screen while it doesn't.</summary>
    public bool IsDoingSlide { get; set; }

    public void LoadMarinaScreen() => _currentScreenType.Value = ScreenType.Marina;

    public Task LoadLocationScreen(int areaId, int locationIndex) => Load(ScreenType.Location, areaId, locationIndex, AreaType.Normal);

    public Task LoadBattleScreen(int areaId, int locationIndex) => Load(ScreenType.Battle, areaId, locationIndex, AreaType.TeamBattle);

    private Task Load(ScreenType screen, int areaId, int locationIndex, AreaType areaType)
    {
        var loaded = new TaskCompletionSource();
        // The screen is set before the place is announced, so place subscribers already read the
        // new screen. Moving between two locations leaves this value equal and raises only the
        // second stream.
        _currentScreenType.Value = screen;
        _areaLocation.OnNext((areaId, locationIndex, areaType, loaded));
        return loaded.Task;
    }
}
