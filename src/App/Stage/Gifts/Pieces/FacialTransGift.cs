/*
 * Listens to the blend shapes of the wearer's face and, on each update, writes the rates of the
 * rules that match. Rules run in list order, so if two that match share a particle system, the
 * later one wins. A rule that stops matching resets nothing: the rates stay until another rule
 * sets them.
 */
namespace Tesmira.Features;

/// <summary>Sets the rates of particles whenever the avatar's face is within a range. Rules of a group act only when all of them match.</summary>
public sealed class FacialTransGift : GiftBehaviour
{
    /// <summary>
    /// Assigning a new subscription disposes the former, so after Rebind only the present wearer's
    /// face is followed.
    /// </summary>
    private readonly SerialDisposable _following = new();

    [Authored]
    private readonly List<FacialTransObject> _facialTransObjects = [];

    /// <summary>
    /// Needs a target; SetUp checks that before its own call.
    /// </summary>
    public override void Rebind() => _following.Disposable = Gift.Target!.Controller.GetCurrentBlendShape().Subscribe(Follow);

    protected override bool SetUp()
    {
        if (Gift.Target == null)
            return false;
        Rebind();
        return true;
    }

    protected override void OnDestroy() => _following.Dispose();

    private void Follow(IReadOnlyDictionary<string, float> face)
    {
        foreach (var rule in _facialTransObjects)
            if (rule.Particles != null && Matches(rule, face))
            {
                rule.Particles.Rate = rule.RateOverTime;
                rule.Particles.RateOverDistance = rule.RateOverDistance;
            }
    }

    private bool Matches(FacialTransObject rule, IReadOnlyDictionary<string, float> face)
    {
        // Both bounds are included, and a shape missing from the face counts as 0. If one rule of
        // a group needs 0.5 to 1 and gets 0.7, but another needs 0.3 to 1 and gets 0.1, neither
        // acts.
        foreach (var member in _facialTransObjects)
            if (
                (member == rule || (rule.GroupingName != "" && member.GroupingName == rule.GroupingName))
                && face.GetValueOrDefault(member.BlendShapeLocation) is var value
                && (value < member.Min || value > member.Max)
            )
                return false;
        return true;
    }

    public sealed class FacialTransObject
    {
        [Authored]
        public string BlendShapeLocation { get; set; } = "";

        [Authored]
        public string GroupingName { get; set; } = "";

        [Authored]
        public float Min { get; set; }

        [Authored]
        public float Max { get; set; } = 1;

        [Authored]
        public float RateOverTime { get; set; }

        [Authored]
        public float RateOverDistance { get; set; }

        /// <summary>Null for a rule that is only a condition for its group.</summary>
        [Authored]
        public ParticleSystem? Particles { get; set; }
    }
}
