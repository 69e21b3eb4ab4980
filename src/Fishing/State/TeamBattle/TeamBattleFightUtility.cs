namespace Tesmira.Fishing;

/// <summary>The formulas of a fight, by a player's status. Single precision and the order of the steps decide results near a whole number.</summary>
public static class TeamBattleFightUtility
{
    private const float AttributeMultiplaySame = 2;
    private const float AttributeMultiplayDifferent = 1;
    private const int DefaultCastTimes = 10;

    /// <summary>By the number of players, so that a crew of any size has 35 to 40 casts together.</summary>
    private static readonly float[] MaxCastTimesByPlayerNum = [1, 3.5f, 1.8f, 1.3f, 1];

    public static long CalcDamage(PlayerStatusEntity playerStatus, string? fishAttribute, bool isBoss)
    {
        var factor = playerStatus.Attribute == fishAttribute ? AttributeMultiplaySame : AttributeMultiplayDifferent;
        return (long)(factor * (isBoss ? playerStatus.StrPoint * 1.2f + Curve(playerStatus.DexPoint) : Curve(playerStatus.StrPoint)));

        static float Curve(float points) => points * 6.0098f + points * points * -0.0195f + 94.01f;
    }

    public static float CalcScore(float fishDamage, float scoreCoeff) => (scoreCoeff == 0 ? 1 : scoreCoeff) * fishDamage;

    /// <summary>Seconds between two attacks.</summary>
    public static float CalcAttackCoolTime(PlayerStatusEntity playerStatus) =>
        playerStatus.AgiPoint * 0.00008f * playerStatus.AgiPoint + playerStatus.AgiPoint * -0.0155f + 1.01f;

    /// <summary>Seconds that a fight may last.</summary>
    public static float CalcFightTime(PlayerStatusEntity playerStatus) =>
        (float)playerStatus.DexPoint * playerStatus.DexPoint * -0.00007f + playerStatus.DexPoint * -0.0371f + 5.96f;

    /// <summary>Depends on the number of players alone, not on the status.</summary>
    public static int CalcMaxCastTimes(PlayerStatusEntity? playerStatus, int playerNum) =>
        (int)((playerNum >= 0 && playerNum < MaxCastTimesByPlayerNum.Length ? MaxCastTimesByPlayerNum[playerNum] : 1) * DefaultCastTimes);
}
