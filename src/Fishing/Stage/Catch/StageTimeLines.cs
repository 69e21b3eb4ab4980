/*
 * Gathers the timelines of a fishing trip so that other code can reach each by name. The
 * properties have private setters and are filled through the Authored attribute; the class itself
 * starts, stops and orders nothing. Sound comes from the base class, whose OnStart searches the
 * objects below the owner instead of reading these properties. A timeline placed below the owner
 * therefore gets its sounds with no further wiring, while one assigned here from elsewhere in the
 * scene would play without the base class's marker sounds.
 */
namespace Tesmira.Fishing;

/// <summary>The cut scenes of a trip. Each is inactive until it plays.</summary>
public sealed class StageTimeLines : TimeLinesParentBase
{
    [Authored]
    public TimelinePlayer GameStartTimeline { get; private set; }

    [Authored]
    public TimelinePlayer BigFishStartTimeline { get; private set; }

    [Authored]
    public TimelinePlayer BossStartTimeline { get; private set; }

    /// <summary>
    /// Separate from BossStartTimeline, so whoever starts a boss scene has to choose between the
    /// two; nothing here falls back from one to the other.
    /// </summary>
    [Authored]
    public TimelinePlayer BossStartShortTimeline { get; private set; }

    [Authored]
    public TimelinePlayer AnotherWorldWarpTimeline { get; private set; }

    [Authored]
    public TimelinePlayer AnotherWorldBossStartTimeline { get; private set; }

    [Authored]
    public TimelinePlayer MarinaTimeline { get; private set; }

    [Authored]
    public TimelinePlayer ChanceTimeline { get; private set; }

    [Authored]
    public TimelinePlayer FishingResultSmallTimeline { get; private set; }

    [Authored]
    public TimelinePlayer FishingBattleResultSmallTimeline { get; private set; }

    [Authored]
    public TimelinePlayer FishingBattleBossResultSmallTimeline { get; private set; }

    [Authored]
    public TimelinePlayer MissionStart { get; private set; }

    /// <summary>
    /// Success has one timeline for solo play and another for collaboration, while MissionStart and
    /// MissionFailure have no such split.
    /// </summary>
    [Authored]
    public TimelinePlayer MissionSuccessSolo { get; private set; }

    [Authored]
    public TimelinePlayer MissionSuccessCollaboration { get; private set; }

    [Authored]
    public TimelinePlayer MissionFailure { get; private set; }

    [Authored]
    public TimelinePlayer MissionCoinGet { get; private set; }

    [Authored]
    public TimelinePlayer RouletteStartTimeline { get; private set; }

    [Authored]
    public TimelinePlayer BankTimeline { get; private set; }

    [Authored]
    public TimelinePlayer BankInTimeline { get; private set; }

    [Authored]
    public TimelinePlayer CatchTimeline { get; private set; }

    [Authored]
    public TimelinePlayer CelebrateTimeline { get; private set; }

    [Authored]
    public TimelinePlayer RodSelectZoomInTimeline { get; private set; }

    [Authored]
    public TimelinePlayer RodSelectZoomOutTimeline { get; private set; }

    [Authored]
    public TimelinePlayer LocationUnlockTimeline { get; private set; }

    [Authored]
    public TimelinePlayer PictureBookCompleteTimeline { get; private set; }

    [Authored]
    public TimelinePlayer LevelUpTimeline { get; private set; }

    [Authored]
    public TimelinePlayer BoatUnlockTimeLine { get; private set; }

    [Authored]
    public TimelinePlayer KamomeNoTorbelSanWinTimeline { get; private set; }

    /// <summary>
    /// Code that refers to this property must use the name exactly as it is spelled here, which
    /// differs from its Win counterpart.
    /// </summary>
    [Authored]
    public TimelinePlayer KamomeNoTorbelSanLoseimeline { get; private set; }

    [Authored]
    public TimelinePlayer BattleWinTimeline { get; private set; }

    [Authored]
    public TimelinePlayer BattleLoseTimeline { get; private set; }

    [Authored]
    public TimelinePlayer BattleStartTimeline { get; private set; }

    [Authored]
    public TimelinePlayer BattleFinishTimeline { get; private set; }
}
