/*
 * Describes a fish shadow as the server sends it: its look, its path, the timing of the fight and
 * its current state. The size arrives as a word, which GetFishSizeType turns into an ordered enum;
 * whether the fish is a boss and whether its result is simple both follow from that order.
 * CopyFrom changes the existing object in place, so whoever holds a reference to it sees the
 * update.
 */
using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

/// <summary>One fish shadow in the water.</summary>
public sealed class FishInfo : DGSSchema<FishInfo>
{
    /// <summary>Unique in the match; 0 is no fish.</summary>
    public int FishShadowId { get; set; }
    public string? ShadowSize { get; set; }
    public string? ShadowColor { get; set; }
    public string? ShadowShape { get; set; }
    public float ShadowScale { get; set; }
    /// <summary>
    /// The path is given by X and Z alone; the payload has no height.
    /// </summary>
    public float StartX { get; set; }
    public float StartZ { get; set; }
    public float GoalX { get; set; }
    public float GoalZ { get; set; }

    /// <summary>A third of the time to tap, in milliseconds.</summary>
    public float HitDuration { get; set; }
    public int FeintNum { get; set; }
    public float MovingSpeed { get; set; }
    public float StrokePerSecond { get; set; }
    public int ResistTimes { get; set; }
    public int ResistDuration { get; set; }
    public float StayingTime { get; set; }
    public FishInfoState State { get; set; }
    public FishInfoStateReason StateReason { get; set; }
    /// <summary>
    /// CopyFrom leaves this and StateReason as they were, so a caller that wants the new values
    /// must set them itself.
    /// </summary>
    public string? LockedUserId { get; set; }
    public TeamBattleFishInfo? TeamBattleFishInfo { get; set; }

    /// <summary>
    /// Worked out from ShadowSize at each read, so it follows an update and has no place in the
    /// JSON.
    /// </summary>
    [JsonIgnore]
    public bool IsBoss => IsFishBoss(GetFishSizeType(ShadowSize));

    public const string SizeTypeTiny = "TINY";
    public const string SizeTypeSmall = "SMALL";
    public const string SizeTypeMedium = "MEDIUM";
    public const string SizeTypeLarge = "LARGE";
    public const string SizeTypeHuge = "HUGE";

    /// <summary>
    /// The order carries meaning, since the size checks compare with &lt; and &gt;. A new size has
    /// to go in at its rank.
    /// </summary>
    public enum FishSizeType
    {
        None,
        Tiny,
        Small,
        Medium,
        Large,
        Huge,
    }

    /// <summary>
    /// The match is exact: null, an unknown word or "large" in lower case gives None, which counts
    /// as no boss and as a simple result.
    /// </summary>
    public static FishSizeType GetFishSizeType(string? shadowSize) =>
        shadowSize switch
        {
            SizeTypeTiny => FishSizeType.Tiny,
            SizeTypeSmall => FishSizeType.Small,
            SizeTypeMedium => FishSizeType.Medium,
            SizeTypeLarge => FishSizeType.Large,
            SizeTypeHuge => FishSizeType.Huge,
            _ => FishSizeType.None,
        };

    /// <summary>
    /// Large and Huge are bosses; Medium is not.
    /// </summary>
    public static bool IsFishBoss(FishSizeType size) => size > FishSizeType.Medium;

    public static bool IsFishResultSimple(FishSizeType size) => size < FishSizeType.Large;

    /// <summary>Applies an update of the same fish, except for the user who holds it and the reason for its state.</summary>
    public void CopyFrom(FishInfo update)
    {
        // The id is overwritten too, without a check, so the caller must have matched the fish
        // beforehand.
        FishShadowId = update.FishShadowId;
        State = update.State;
        ShadowSize = update.ShadowSize;
        ShadowColor = update.ShadowColor;
        ShadowShape = update.ShadowShape;
        ShadowScale = update.ShadowScale;
        StartX = update.StartX;
        StartZ = update.StartZ;
        GoalX = update.GoalX;
        GoalZ = update.GoalZ;
        MovingSpeed = update.MovingSpeed;
        StrokePerSecond = update.StrokePerSecond;
        StayingTime = update.StayingTime;
        HitDuration = update.HitDuration;
        FeintNum = update.FeintNum;
        ResistTimes = update.ResistTimes;
        ResistDuration = update.ResistDuration;
        // Updates the fish's own object, which keeps its FightItemDuration. A fish without one
        // stays without, even if the update brings one; an update without one resets the hit
        // points, attribute and fight times to their defaults.
        TeamBattleFishInfo?.CopyFrom(update.TeamBattleFishInfo);
    }
}

public enum FishInfoState
{
    Idle,
    Move,
    Pick,
    Hit,
    Escape,
    Catch,
    Delete,
    TeamBattleDamage,
}

public enum FishInfoStateReason
{
    None,
    MoveTimeout,
    HitTimeout,
    CatchTimeout,
    CatchFailure,
    PhpaseChange,
    EndFishing,
    DeleteFish,
    Bellwick,
}
