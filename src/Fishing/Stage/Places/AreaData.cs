/*
 * Describes an area's sounds, kind and boss shadow, and holds the area in use. AreaDataPresenter
 * stands between that data and its readers: until SetAreaData is called, and again after Dispose,
 * it answers with empty strings and false, so readers need no null check of their own.
 */
namespace Tesmira.Fishing;

public enum BossAppearFishShadowType
{
    Kajiki,
    Crocodile,
}

/// <summary>An area's kind, the shadow that announces its bosses, its music and its sea.</summary>
public sealed class AreaData : DataAsset
{
    [Authored]
    public BossAppearFishShadowType AreaBossAppearFishShadowType { get; set; }

    [Authored]
    public AreaType StageAreaType { get; set; }

    [Authored]
    public string BgmNormal { get; set; } = "";

    [Authored]
    public string BgmBoss { get; set; } = "";

    [Authored]
    public string BgmBattle { get; set; } = "";

    [Authored]
    public string BossBattle { get; set; } = "";

    [Authored]
    public string Ambience { get; set; } = "";

    public string GetNormalBGM(bool isBoss) => isBoss ? BgmBoss : BgmNormal;

    /// <summary>
    /// Battles have their own pair of tracks: a boss battle gets BossBattle, not BgmBoss, which
    /// GetNormalBGM returns.
    /// </summary>
    public string GetBattleBGM(bool isBoss) => isBoss ? BossBattle : BgmBattle;
}

/// <summary>Holds the data of the area where the players are.</summary>
public sealed class AreaDataPresenter : IDisposable
{
    public AreaData? CurrentAreaData { get; set; }
    public string Ambience => CurrentAreaData != null ? CurrentAreaData.Ambience : "";
    public bool IsTeamBattle => CurrentAreaData != null && CurrentAreaData.StageAreaType == AreaType.TeamBattle;

    public void SetAreaData(AreaData areaData) => CurrentAreaData = areaData;

    /// <summary>
    /// LocationManager starts no music for an empty id, so without an area the current track is
    /// left alone.
    /// </summary>
    public string GetNormalBGM(bool isBoss) => CurrentAreaData != null ? CurrentAreaData.GetNormalBGM(isBoss) : "";

    public void Dispose() => CurrentAreaData = null;
}
