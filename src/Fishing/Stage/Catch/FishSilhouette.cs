/*
 * Describes a boss and shows it on a board, and puts the notice of its mission into the scene. The
 * factories of the item leave its sprite null, so the caller has to set it before SetFishImage,
 * which copies the values once and doesn't follow later changes.
 */
namespace Tesmira.Fishing;

/// <summary>The boss that is coming; a silhouette until it has been landed once.</summary>
public sealed record FishSilhouetteItem(int FishId, string FishName, bool IsSilhouette, long MedalNum)
{
    private const int FirstBossId = 12;

    public Sprite? SilhouetteSprite { get; set; }

    /// <summary>
    /// Without a location, or without boss data in it, the result is boss 12 as a silhouette with a
    /// prize of 0. The name is empty either way, so a board with a name label shows a blank there.
    /// </summary>
    public static FishSilhouetteItem CreateFishSilhouetteItem(LocationEntity? location) =>
        location?.BossFeatureInfo is { } boss ? new(boss.FishId, "", !boss.Fished, boss.MedalNum) : new(FirstBossId, "", true, 0);

    public static FishSilhouetteItem GetRandom() =>
        new(App.Random.Range(0, 100), "ボス魚", App.Random.Range(0, 100) < 20, App.Random.Range(10, 1000));

    public static FishSilhouetteItem GetBoss() => new(FirstBossId, "BOSS", false, 250);
}

/// <summary>The board that shows a boss and the least that it pays.</summary>
public sealed class FishSilhouette : Component
{
    [Authored]
    private readonly Image _fishImage;

    [Authored]
    private readonly Image _fishSilhouetteImage;

    [Authored]
    private readonly SceneObject _fishImageSilhouette;

    [Authored]
    private readonly TextGraphic _coinText;

    [Authored]
    private readonly TextGraphic? _fishNameText;

    public void SetFishImage(FishSilhouetteItem item)
    {
        // Both images get the same sprite, and the flag then shows just one of them.
        _fishImage.Sprite = item.SilhouetteSprite;
        _fishSilhouetteImage.Sprite = item.SilhouetteSprite;
        _fishImage.Owner.Active = !item.IsSilhouette;
        _fishImageSilhouette.Active = item.IsSilhouette;
        _coinText.Text = $"{Defines.CoinTag}{item.MedalNum:N0}<sprite name=\"Up\">";
        if (_fishNameText != null)
            _fishNameText.Text = item.FishName;
    }
}

/// <summary>The notice of the mission that the coming boss counts for.</summary>
public sealed class FishSilhouetteEventInfo : Component
{
    [Authored]
    private readonly TextGraphic _infoText;

    [Authored]
    private readonly Image _promoteImage;

    public static void SetProgressEventMission(Sprite? sprite, string text)
    {
        // Hidden notices are written too, so that they hold the right mission when they appear.
        foreach (var notice in App.Scene.GetAll<FishSilhouetteEventInfo>(inactiveToo: true))
        {
            notice._promoteImage.Sprite = sprite;
            notice._promoteImage.Enabled = sprite is not null;
            notice._infoText.Text = text;
        }
    }
}
