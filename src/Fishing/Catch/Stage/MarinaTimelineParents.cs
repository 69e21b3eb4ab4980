/*
 * Gives other code one place to reach the timelines, images, texts and particle systems of the
 * harbour's cut scenes. It has no logic of its own beyond the lookup in Instance: the references
 * are authored, and their private setters keep callers from replacing them. Callers work on the
 * referenced objects themselves.
 */
namespace Tesmira.Fishing;

/// <summary>The cut scenes of the harbour, and what they show.</summary>
public sealed class MarinaTimelineParents : TimeLinesParentBase
{
    /// <summary>
    /// Searches the scene anew at each access, and also finds the component while its object is
    /// inactive. Null when the scene has none, so callers have to check.
    /// </summary>
    public static MarinaTimelineParents? Instance => App.Scene.Get<MarinaTimelineParents>(inactiveToo: true);

    [Authored]
    public TimelinePlayer PictureBookCompleteTimeline { get; private set; }

    [Authored]
    public TimelinePlayer PictureBookUnlockTimeline { get; private set; }

    [Authored]
    public TimelinePlayer BoatChangeTimeline { get; private set; }

    [Authored]
    public TimelinePlayer BankBreakTimeLine { get; private set; }

    [Authored]
    public TimelinePlayer InviteRewardTimeline { get; private set; }

    [Authored]
    public TimelinePlayer LoginBonusTimeline { get; private set; }

    /// <summary>
    /// An Image, in spite of its name, as is the one for the completed picture book.
    /// </summary>
    [Authored]
    public Image AreaLocationUnlockSpriteRenderer { get; private set; }

    [Authored]
    public Image PictureBookCompleteSpriteRenderer { get; private set; }

    [Authored]
    public TextGraphic AreaLocationUnlockInfoText { get; private set; }

    [Authored]
    public TextGraphic AreaLocationUnlockLocationName { get; private set; }

    [Authored]
    public TextGraphic InvitationRewardText { get; private set; }

    [Authored]
    public TextGraphic PictureBookCompleteMedalNum { get; private set; }

    [Authored]
    public TextGraphic PictureBookCompleteAreaName { get; private set; }

    [Authored]
    public ParticleSystem MedalWithdrawalInMedalChargeView { get; private set; }

    [Authored]
    public ParticleSystem MedalPurchaseInMedalChargeView { get; private set; }

    [Authored]
    public ParticleSystem MedalWithdrawalInMedalQuickChargeView { get; private set; }

    [Authored]
    public ParticleSystem MedalPurchaseInProductItem { get; private set; }

    [Authored]
    public ParticleSystem MedalWithdrawalInInvited { get; private set; }
}
