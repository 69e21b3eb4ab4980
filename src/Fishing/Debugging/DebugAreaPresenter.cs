/*
 * Steps through a list of areas and, within the current one, through phases and backgrounds. The
 * buttons only change an index; the subscriptions made in OnStart pass it to SetPhaseIndex or
 * SetBg, which apply it to the area and store it in the preferences. An index out of range is set
 * back to its first value instead.
 */
namespace Tesmira.Fishing;

/// <summary>Shows the areas, their phases and their spots without playing, and remembers the last choice.</summary>
public sealed class DebugAreaPresenter : Component
{
    private const string DebugAreaKey = "DEBUG_Area_Key";
    private const string DebugAreaLocationKey = "DEBUG_Area_Location_Key";
    private const string DebugAreaBGKey = "DEBUG_Area_BG_Key";

    private readonly ReactiveProperty<int> _currentPhaseIndex = new(1);
    private readonly ReactiveProperty<int> _currentBgIndex = new();
    private int _currentAreaIndex;

    [Authored]
    private readonly List<LocationController> _locationControllers = [];

    [Authored]
    private readonly CanvasGroup _panel;

    private LocationController Area => _locationControllers[_currentAreaIndex];

    public void SetUIVisible() => _panel.Alpha = 1 - _panel.Alpha;

    public void NextArea()
    {
        // The new area has not yet received the phase and background, whose indices stay the same,
        // so both are notified by force.
        ShowArea(_currentAreaIndex + 1);
        _currentPhaseIndex.ForceNotify();
        _currentBgIndex.ForceNotify();
    }

    public void NextPhase() => _currentPhaseIndex.Value++;

    /// <summary>
    /// Steps the phase back, not a material. From 1 it reaches 0, which SetPhaseIndex turns into 1
    /// again, so it doesn't wrap to the last phase.
    /// </summary>
    public void PrevMaterial() => _currentPhaseIndex.Value--;

    public void NextBg() => _currentBgIndex.Value++;

    protected override void OnStart()
    {
        // The area comes first, since both handlers act on it. The saved indices are set before
        // subscribing, so that no handler stores the initial 1 and 0 over them.
        ShowArea(App.Preferences.Get(DebugAreaKey, 0));
        _currentPhaseIndex.Value = App.Preferences.Get(DebugAreaLocationKey, 1);
        _currentBgIndex.Value = App.Preferences.Get(DebugAreaBGKey, 0);
        _currentPhaseIndex.Subscribe(SetPhaseIndex).AddTo(this);
        _currentBgIndex.Subscribe(SetBg).AddTo(this);
        // Each button's object is found by the name of its method, so renaming a method means
        // renaming that object too.
        foreach (var press in (Action[])[SetUIVisible, NextArea, NextPhase, PrevMaterial, NextBg])
            Owner.Find(press.Method.Name)!.Require<Button>().Clicked.Subscribe(_ => press()).AddTo(this);
    }

    private static void Store(string key, int value)
    {
        App.Preferences.Set(key, value);
        App.Preferences.Save();
    }

    private void ShowArea(int index)
    {
        // Wraps past the end: with 3 areas, index 3 gives 0. The list must not be empty.
        _currentAreaIndex = index % _locationControllers.Count;
        Store(DebugAreaKey, _currentAreaIndex);
        _locationControllers.ForEach(area => area.Owner.Active = area == Area);
    }

    private void SetPhaseIndex(int index)
    {
        if (index < 1 || !Enum.IsDefined((PhaseCategory)index))
        {
            _currentPhaseIndex.Value = 1;
            return;
        }
        Area.ChangePhase((PhaseCategory)index, isHost: true);
        Store(DebugAreaLocationKey, index);
    }

    private void SetBg(int index)
    {
        if (index >= Area.Locator.Count)
        {
            // The next area may have fewer backgrounds than the index left from the last one.
            _currentBgIndex.Value = 0;
            return;
        }
        Area.SetLocationTransform(index, isHost: true);
        Area.SetLocationMaterial(index);
        Store(DebugAreaBGKey, index);
    }
}
