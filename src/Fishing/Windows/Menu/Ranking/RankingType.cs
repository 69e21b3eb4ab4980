/*
 * Names the kinds of ranking and maps each to a string key, with an empty string for None and for
 * values without a case.
 */
namespace Tesmira.Fishing;

public enum RankingType
{
    None,
    Medal,
    CollaborationPoint,
    TeamBattleWin,
}

public static class RankingTypeExtension
{
    public static string GetRankingTypeKey(this RankingType type) =>
        type switch
        {
            RankingType.Medal => "FISH_MEDAL",
            RankingType.CollaborationPoint => "COLLAB_POINT",
            RankingType.TeamBattleWin => "BATTLE_WIN",
            _ => "",
        };
}
