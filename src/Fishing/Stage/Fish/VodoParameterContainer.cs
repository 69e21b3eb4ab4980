namespace Tesmira.Fishing;

/// <summary>The tuning of the fish, as the stage's template gives it.</summary>
public sealed class VodoParameterContainer : Component
{
    [Authored]
    public FishingStatus FishingStatus { get; set; } = new();

    [Authored]
    public List<FishBehaviourParam> FishBehaviourParams { get; set; } = [];

    /// <summary>Only bosses differ by shape; one without a record of its own swims like a shark.</summary>
    public FishBehaviourParam? GetFishBehaviourParam(string? shape, bool isBoss) =>
        isBoss
            ? FishBehaviourParams.Find(param => param.Shape == shape) ?? FishBehaviourParams.Find(param => param.Shape == "SHARK")
            : FishBehaviourParams.FirstOrDefault();
}

public sealed class FishingStatus
{
    /// <summary>Seconds before a fight begins to move.</summary>
    [Authored]
    public float FightDelay { get; set; }

    /// <summary>How far a resisting fish pulls aside at most.</summary>
    [Authored]
    public float FishResistanceRandomX { get; set; } = 0.75f;

    /// <summary>A fish disappears after this many seconds without a message about it from the server.</summary>
    [Authored]
    public float DGSTimeoutSeconds { get; set; } = 60;

    [Authored]
    public bool DbgForceDisableDGSTimeout { get; set; }
}

public sealed class FishBehaviourParam
{
    [Authored]
    public string Shape { get; set; } = "DEFAULT";

    [Authored]
    public float SwimTurnWeight { get; set; } = 0.5f;

    [Authored]
    public float SwimTurnAnimationSpeed { get; set; } = 0.5f;

    /// <summary>Seconds after a new goal at which the fish would face it within one step.</summary>
    [Authored]
    public float SwimRotInterporationCoeff { get; set; } = 20;

    /// <summary>Seconds in which its aim swings from the last goal to the new one.</summary>
    [Authored]
    public float SwimPosInterporationCoeff { get; set; } = 3;

    [Authored]
    public float SwimMoveSpeedMultiply { get; set; } = 1;

    [Authored]
    public float SwimRotGoalDist { get; set; } = 0.2f;

    [Authored]
    public bool SwimIgnoreNearMoveTarget { get; set; }

    [Authored]
    public Vector3 FishCenterOffset { get; set; }

    [Authored]
    public float EscapeSpeedMultiply { get; set; } = 20;

    [Authored]
    public Vector3 EscapePositionOffset { get; set; } = new(4, 0, -2);

    [Authored]
    public float EscapeTimeoutSeconds { get; set; } = 10;
}
