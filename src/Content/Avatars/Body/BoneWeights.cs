/*
 * Computes the bones and weights for a point of the drawn body from its position alone. At divides
 * a total of 1 between arm, legs and trunk; each helper divides its part further along its chain
 * of bones, and Strongest keeps the best four and scales them back to 1. The helpers share one
 * span with a slot per bone, indexed by the skeleton's numbering. Any change to a helper must keep
 * the sum of its parts equal to the share it was given.
 */
namespace Tesmira.Content;

/// <summary>
/// Which bones move a point, as a formula of its position in the T-pose. Skin and the cloth above it use the same one,
/// so both always move together.
/// </summary>
internal sealed class BoneWeights(BodyShape body, Skeleton skeleton)
{
    public BoneMix Rigid(string bone) => new(skeleton[bone], 0, 0, 0, new(1, 0, 0, 0));

    /// <summary>The four strongest bones at a point as it was drawn, before <see cref="BodyShape.Fit"/>.</summary>
    public BoneMix At(Vector3 p)
    {
        Span<float> weights = stackalloc float[skeleton.Bones.Count];
        // The helpers add to slots and Strongest scans all of them, so leftovers would count as
        // weights.
        weights.Clear();
        var side = p.X >= 0 ? "Left" : "Right";
        var arm = Arm(p);
        if (arm > 0)
            AddArm(weights, p, side, arm);
        // Arms need a height above 1.03 and legs one below .80, so the two never overlap. At Y =
        // .74 the legs get .5 and the trunk, here the hips, the other .5.
        var leg = LegAt(p.Y) * (1 - arm);
        if (leg > 0)
            AddLegs(weights, p, leg);
        AddTrunk(weights, p, side, 1 - arm - leg);
        return Strongest(weights);
    }

    /// <summary>How much a point at a height follows the legs; the rest follows the hips.</summary>
    public static float LegAt(float y) => SmoothStep(.80f, .68f, y);

    private static float Arm(Vector3 p)
    {
        var x = MathF.Abs(p.X);
        // Both factors must be above zero, which leaves the side of the chest below the armpit to
        // the trunk.
        var arm = SmoothStep(.060f, .150f, x) * SmoothStep(1.03f, 1.125f, p.Y);
        // Above the shoulder and close to the neck the arm's share fades out, so that a raised arm
        // does not drag the neck along.
        return p.Y > 1.20f && x < .09f ? arm * SmoothStep(1.24f, 1.20f, p.Y) : arm;
    }

    private void AddArm(Span<float> weights, Vector3 p, string side, float arm)
    {
        var x = MathF.Abs(p.X);
        var upper = SmoothStep(.075f, .165f, x);
        var lower = SmoothStep(.275f, .345f, x);
        var hand = SmoothStep(.480f, .520f, x);
        weights[skeleton[side + "Shoulder"]] = arm * (1 - upper);
        weights[skeleton[side + "Arm"]] = arm * upper * (1 - lower);
        // Needs no factor "upper", which has reached 1 at .165, long before "lower" starts at
        // .275. At x = .31 Arm and ForeArm get half each.
        weights[skeleton[side + "ForeArm"]] = arm * lower * (1 - hand);
        var rest = arm * hand;
        // The thumb's weights start from zero at .504 and the fingers' at .546, so skipping the
        // costly search closer to the body causes no jump.
        if (x > .504f)
        {
            var (finger, first, second, third) = HandShape.FingerWeights(BodyShape.InArm(p));
            weights[skeleton[$"{side}Hand{finger}1"]] = rest * first;
            weights[skeleton[$"{side}Hand{finger}2"]] = rest * second;
            weights[skeleton[$"{side}Hand{finger}3"]] = rest * third;
            rest *= 1 - first - second - third;
        }
        weights[skeleton[side + "Hand"]] = rest;
    }

    private void AddLegs(Span<float> weights, Vector3 p, float leg)
    {
        // Below the crotch each leg moves by itself.
        var seam = Lerp(.0005f, .022f, SmoothStep(.62f, .72f, p.Y));
        // The blend between the legs is .044 wide at the crotch and .001 further down. At Y = .72
        // a point at X = .011 follows the left leg by .84 and the right by .16.
        var left = SmoothStep(-seam, seam, p.X);
        var knee = SmoothStep(.455f, .375f, p.Y);
        var foot = SmoothStep(.105f, .060f, p.Y);
        // Multiplied by foot, so that "foot - toe" below cannot become negative.
        var toe = SmoothStep(.035f, .075f, p.Z) * foot;
        foreach (var (side, share) in (ReadOnlySpan<(string, float)>)[("Left", leg * left), ("Right", leg * (1 - left))])
        {
            weights[skeleton[side + "UpLeg"]] += share * (1 - knee);
            weights[skeleton[side + "Leg"]] += share * knee * (1 - foot);
            weights[skeleton[side + "Foot"]] += share * (foot - toe);
            weights[skeleton[side + "ToeBase"]] += share * toe;
        }
    }

    private void AddTrunk(Span<float> weights, Vector3 p, string side, float share)
    {
        if (body.Bust && p.Z > 0)
        {
            var bust = share * .55f * Gaussian((OnLeftSide(p) - new Vector3(.048f, 1.078f, .090f)).Length(), .030f);
            weights[skeleton[side + "Breast1"]] += bust * .5f;
            weights[skeleton[side + "Breast2"]] += bust * .5f;
            // Taken away before the spine divides the rest, which keeps the total.
            share -= bust;
        }
        // Each step is complete before the next begins, so at most two neighbouring bones share a
        // point here. At Y = 1.205 Spine1 and Neck get half each.
        var spine = SmoothStep(.83f, .95f, p.Y);
        var chest = SmoothStep(.95f, 1.08f, p.Y);
        var neck = SmoothStep(1.175f, 1.235f, p.Y);
        var head = SmoothStep(1.255f, 1.305f, p.Y);
        weights[skeleton["Hips"]] += share * (1 - spine);
        weights[skeleton["Spine"]] += share * spine * (1 - chest);
        weights[skeleton["Spine1"]] += share * chest * (1 - neck);
        weights[skeleton["Neck"]] += share * neck * (1 - head);
        weights[skeleton["Head"]] += share * head;
    }

    /// <summary>
    /// Takes the largest weight four times and clears it each time, so the span is used up
    /// afterwards. Slots that stay empty keep bone 0 with no weight.
    /// </summary>
    private static BoneMix Strongest(Span<float> weights)
    {
        Span<int> bones = stackalloc int[4];
        Span<float> shares = stackalloc float[4];
        for (var k = 0; k < 4; k++)
        {
            var best = 0;
            for (var i = 1; i < weights.Length; i++)
                if (weights[i] > weights[best])
                    best = i;
            // Files store weights in steps of 1/255, and this would be less than one.
            if (weights[best] < .004f)
                continue;
            bones[k] = best;
            shares[k] = weights[best];
            weights[best] = 0;
        }
        // Makes up for what was dropped: .5, .3 and .196 add up to .996 and become about .502,
        // .301 and .197.
        var sum = shares[0] + shares[1] + shares[2] + shares[3];
        return new(bones[0], bones[1], bones[2], bones[3], new Vector4(shares[0], shares[1], shares[2], shares[3]) / sum);
    }
}
