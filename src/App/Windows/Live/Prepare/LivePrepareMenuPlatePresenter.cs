namespace Tesmira.Features;

/// <summary>The categories of the preparation: a row of buttons, and the plate with their menus.</summary>
public sealed class LivePrepareMenuPlatePresenter : Component
{
    [Authored]
    private readonly LiveSettingsMenuPlateView _menuPlate;

    private LiveSettingsCategory _visibleCategories;

    public bool IsVisible => _menuPlate.Owner.Active;
    public bool IsLiveStartOk => Get<LiveSettingsMenuCollabPresenter>().IsLiveStartOk;
    public Observable<Unit> OnClosePlate => _menuPlate.OnPlateClosed;

    public T Get<T>() => _menuPlate.Get<T>();

    /// <summary>What is stored for a hidden category does not count.</summary>
    public bool IsCategoryVisibleAndEnabled(LiveSettingsCategory category) =>
        _visibleCategories.HasFlag(category) && MenuOf(category) is ILivePrepareSettingsMenu { IsEnabled: true };

    public void SaveSettings() => _menuPlate.SaveSettings();

    public void Init(LiveSettingsCategory visibleCategories, LiveGameForPrepare? roomLiveGame, LiveGameForPrepare? worldLobbyLiveGame)
    {
        _visibleCategories = visibleCategories;
        _menuPlate.Init();
        Get<LiveSettingsStreamingLocationPresenter>().Model.Init(roomLiveGame, worldLobbyLiveGame);

        // Guests and PC streaming exclude each other: switching one on switches the other off. PC streaming gives back what it has switched off.
        var collab = Get<LiveSettingsMenuCollabPresenter>();
        var pc = Get<LiveSettingsMenuPcStreamingPresenter>();
        collab.OnEnableValueChanged.Where(static isOn => isOn).Subscribe(_ => pc.SetEnable(false)).AddTo(this);
        pc.OnEnableValueChanged.Skip(1).Subscribe(isOn => PauseCollab(isOn, collab, pc.Model)).AddTo(this);

        // A menu that is one list has nothing more to ask after a choice.
        var choices = _menuPlate.Owner.GetAllBelow<LiveSettingsChoices>(inactiveToo: true).Select(static list => list.Chosen);
        Observable.Merge([_menuPlate.OnClickClose, .. choices]).Subscribe(_ => Close()).AddTo(this);
        Get<LiveSettingsMenuLiveTopicPresenter>().OnNamed.Subscribe(_ => UpdateCategoryIcons()).AddTo(this);
        foreach (var button in Owner.GetAllBelow<LivePrepareCategoryListButton>(inactiveToo: true))
        {
            button.Owner.Active = visibleCategories.HasFlag(button.Category);
            button.OnClick.Where(_ => _menuPlate.AnimateOpen()).Subscribe(_ => _menuPlate.ShowMenu(button.Category)).AddTo(this);
        }
        UpdateCategoryIcons();

        // The program may be killed while a menu is open.
        Observable.Merge(_menuPlate.Menus.Select(static menu => menu.Changed)).Subscribe(_ => SaveSettings()).AddTo(this);
    }

    private static void PauseCollab(bool isPcStreaming, LiveSettingsMenuCollabPresenter collab, LiveSettingsPcStreaming settings)
    {
        if (isPcStreaming)
        {
            settings.PausesCollab = collab.IsEnabled;
            collab.SetEnable(false);
        }
        else if (settings.PausesCollab)
            collab.SetEnable(true);
    }

    private LiveSettingsMenu MenuOf(LiveSettingsCategory category) => _menuPlate.Menus.First(menu => menu.Category == category);

    private void Close()
    {
        _menuPlate.AnimateClose();
        SaveSettings();
        UpdateCategoryIcons();
    }

    private void UpdateCategoryIcons()
    {
        foreach (var button in Owner.GetAllBelow<LivePrepareCategoryListButton>(inactiveToo: true))
        {
            var menu = MenuOf(button.Category);
            var label = menu is LiveSettingsMenuLiveTopicPresenter { IsEnabled: true } topic ? topic.TopicName : Localizer.GetString(menu.TitleId);
            button.Show(label, IsCategoryVisibleAndEnabled(button.Category), (menu as ILivePrepareSettingsMenu)?.IconIndex ?? 0);
        }
    }
}
