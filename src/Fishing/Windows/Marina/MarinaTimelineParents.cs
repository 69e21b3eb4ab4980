/*
 * Holds the harbour's timelines and the graphics they show, and makes them reachable from outside
 * the scene. On creation it registers itself in the shared MarinaScene, through which other
 * screens find the timelines and the medal effect; on destruction it withdraws. Until it has
 * registered, and after it has withdrawn, those screens get null.
 */
namespace Tesmira.Fishing;

/// <summary>The harbour's timelines, with the texts and pictures that are filled before they play.</summary>
public sealed class MarinaTimelineParents : TimeLinesParentBase
{
    [Inject]
    private readonly MarinaScene _marina;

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

    [Authored]
    public Image AreaLocationUnlockImage { get; private set; }

    [Authored]
    public TextGraphic AreaLocationUnlockInfoText { get; private set; }

    [Authored]
    public TextGraphic AreaLocationUnlockLocationName { get; private set; }

    [Authored]
    public TextGraphic InvitationRewardText { get; private set; }

    [Authored]
    public Image PictureBookCompleteImage { get; private set; }

    [Authored]
    public TextGraphic PictureBookCompleteMedalNum { get; private set; }

    [Authored]
    public TextGraphic PictureBookCompleteAreaName { get; private set; }

    /// <summary>Medals that rain whenever a screen over the harbour hands some out.</summary>
    [Authored]
    public ParticleSystem MedalShower { get; private set; }

    /// <summary>
    /// These five names all return the one MedalShower, so playing or stopping it through one of
    /// them affects the others.
    /// </summary>
    public ParticleSystem MedalWithdrawalInMedalChargeView => MedalShower;
    public ParticleSystem MedalPurchaseInMedalChargeView => MedalShower;
    public ParticleSystem MedalWithdrawalInMedalQuickChargeView => MedalShower;
    public ParticleSystem MedalPurchaseInProductItem => MedalShower;
    public ParticleSystem MedalWithdrawalInInvited => MedalShower;

    /// <summary>
    /// The latest harbour to be created wins, even if an earlier one still exists.
    /// </summary>
    protected override void OnCreate() => _marina.Timelines = this;

    /// <summary>
    /// If harbour B is created before A is destroyed, the entry is B by then, and A's end leaves it
    /// alone.
    /// </summary>
    protected override void OnDestroy()
    {
        // The next harbour may have registered already.
        if (_marina.Timelines == this)
            _marina.Timelines = null;
    }
}
