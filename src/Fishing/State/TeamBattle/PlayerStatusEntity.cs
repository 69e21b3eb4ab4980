namespace Tesmira.Fishing;

/// <summary>A player's strengths in team battles. <c>StatusPoint</c> counts all points, including those already given to the strengths.</summary>
public sealed record PlayerStatusEntity(
    string PumloId,
    int StatusPoint,
    int StrPoint,
    int DexPoint,
    int AgiPoint,
    int LucPoint,
    int BattleCount,
    int Win,
    string? Attribute,
    bool IsEnableStatusReset,
    int StatusPointMax = 100
);
