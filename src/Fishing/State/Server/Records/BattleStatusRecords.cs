/*
 * Holds the battle status of a user and the replies that carry it. BattleStatus is a base class,
 * so the get and reset replies have its properties at their own top level, not in a nested object.
 * The two update replies report through SuccessResponse only.
 */
namespace Tesmira.Fishing;

public class BattleStatus
{
    public string? UserId { get; set; }

    /// <summary>All points that the user owns, including those assigned to the four below.</summary>
    public int StatusPoint { get; set; }
    /// <summary>
    /// Points left to assign are StatusPoint minus these four: with 10 owned and 3, 2, 1 and 0
    /// assigned, 4 remain.
    /// </summary>
    public int Str { get; set; }
    public int Dex { get; set; }
    public int Agi { get; set; }
    public int Luc { get; set; }
    public string? Attribute { get; set; }
    public int BattleCount { get; set; }
    public int Win { get; set; }
    public int InterruptLose { get; set; }
    public long LastResetTime { get; set; }
    public bool IsEnableStatusReset { get; set; }
}

public sealed class GetUserBattleResponse : BattleStatus, IResponse
{
    public List<AttributeInfo>? AttributeList { get; set; }
    public string? StatusDescriptionLangKey { get; set; }
    public int StatusMax { get; set; }
}

public sealed class UserBattleStatusResetResponse : BattleStatus, IResponse
{
    public bool Success { get; set; }
}

public sealed class AttributeInfo
{
    public string? Attribute { get; set; }
    public string? NameLangKey { get; set; }
    public string? DescriptionLangKey { get; set; }
}

public sealed class GetUserBattleAttributeResponse : IResponse
{
    public string? Attribute { get; set; }
    public List<AttributeExplanation>? AttributeList { get; set; }
}

/// <summary>
/// Close to AttributeInfo, but its text key is ExplainLangKey instead of DescriptionLangKey, so the
/// two cannot be merged without changing a property name.
/// </summary>
public sealed class AttributeExplanation
{
    public string? Attribute { get; set; }
    public string? NameLangKey { get; set; }
    public string? ExplainLangKey { get; set; }
}

public sealed class UserBattleStatusUpdateResponse : SuccessResponse;

public sealed class UserBattleAttributeUpdateResponse : SuccessResponse;
