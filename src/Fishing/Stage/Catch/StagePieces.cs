namespace Tesmira.Fishing;

/// <summary>The great shadow that announces a boss, in each kind that there is.</summary>
public sealed class BigBossShadow : Component
{
    [Authored]
    private readonly List<SceneObject> _bossShadows = [];

    public void DisableAllShadow() => _bossShadows.ForEach(shadow => shadow.Active = false);

    public void SetActiveBossShadow(int index) => (_bossShadows.ElementAtOrDefault(index) ?? _bossShadows[0]).Active = true;
}

/// <summary>The card of a spot that has just opened. Who watches sees the owner's, and may be far from its level: it says who can sail there.</summary>
public sealed class LocationUnlockDirect : Component
{
    [Inject]
    private readonly PlayerManager _playerManager;

    [Authored]
    private readonly Image _locationSprite;

    [Authored]
    private readonly TextGraphic _locationName;

    [Authored]
    private readonly TextGraphic _gotoLocation;

    public void SetLocationDetail(LocationEntity entity, Sprite? sprite)
    {
        _locationName.Text = GameLocalizer.GetString(entity.NameLangKey ?? "");
        _locationSprite.Sprite = sprite;
        SetGoToLocationLabel(entity);
    }

    public void SetGoToLocationLabel(LocationEntity entity) =>
        _gotoLocation.Text =
            entity.IsOpen && _playerManager.IsAudience
                ? GameLocalizer.GetFormattedString("common_ui_location_unlock_of_owner", _playerManager.HostNickName)
            : entity.IsOpen ? GameLocalizer.GetString("common_ui_location_unlock")
            : GameLocalizer.GetFormattedString(
                "common_ui_location_unlock_before_start",
                DateTimeUtility.GetJSTStringWithTimeZone(entity.StartTime, "yyyy/M/d H:mm")
            );
}

/// <summary>The bet that another player has just chosen.</summary>
public sealed class PlayerBetUI : Component
{
    [Authored]
    private readonly TextGraphic _betNum;

    [Authored]
    private readonly SceneObject _power;

    [Authored]
    private readonly SceneObject _maxPower;

    public void SetUpBet(BetEntity bet)
    {
        _betNum.Text = $"{bet.BetCost:N0}";
        _power.Active = !bet.IsMaxBetCost;
        _maxPower.Active = bet.IsMaxBetCost;
    }
}

/// <summary>The level that another player has just reached.</summary>
public sealed class CollabPlayerLevelUpUI : Component
{
    [Authored]
    private readonly TextGraphic _levelText;

    public void SetUpLevel(int level) => _levelText.Text = $"{level:N0}";
}
