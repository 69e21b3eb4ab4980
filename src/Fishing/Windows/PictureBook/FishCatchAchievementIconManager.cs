/*
 * Chooses an icon by comparing a catch count with the threshold of each authored entry.
 */
namespace Tesmira.Fishing;

/// <summary>Picks the badge that the picture book shows for how often a fish was caught.</summary>
public sealed class FishCatchAchievementIconManager : Component
{
    [Authored]
    private readonly List<AchievementIconDisplayConditionData> _listAchievementIcons = [];

    public bool IsActive => _listAchievementIcons.Count > 0;

    /// <summary>
    /// Sorts upwards because GetAchievementIcon takes the last entry that matches. With thresholds
    /// 10, 50 and 100, a count of 60 gives the icon for 50, and a count of 9 gives null.
    /// </summary>
    public void Initialize() => _listAchievementIcons.Sort((a, b) => a.ConditionsRequiredForDisplay.CompareTo(b.ConditionsRequiredForDisplay));

    public Sprite? GetAchievementIcon(int numberOfCatchFish) =>
        _listAchievementIcons.FindLast(icon => icon.IsMeetDisplayCondition(numberOfCatchFish))?.IconImage;
}

public sealed class AchievementIconDisplayConditionData
{
    [Authored]
    public Sprite IconImage { get; set; }

    [Authored]
    public int ConditionsRequiredForDisplay { get; set; }

    public bool IsMeetDisplayCondition(int numberOfCatchFish) => numberOfCatchFish >= ConditionsRequiredForDisplay;
}
