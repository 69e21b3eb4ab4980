/*
 * Checks the clips that MotionClip makes from the motions in the content folder, by reading the
 * numbers in their XML tracks. Both tests read a motion, fit it to the skeleton of a body shape,
 * and take the keys apart with NumbersOf.
 */
using System.Globalization;
using System.Numerics;
using Engine;

namespace Tesmira.Content;

public sealed class MotionClipTests
{
    [Theory]
    [InlineData("Hop")]
    [InlineData("BaseStandby")]
    public void Every_bone_turns_the_short_way_between_two_keys(string motion)
    {
        var folder = Path.Combine(ProjectFolder.Find(AppContext.BaseDirectory)!.Root, "content/avatars/motion");
        var clip = new MotionClip(Motion.Read(folder, motion), new BodySkeleton(BodyShape.F001)).Make();

        // Numbers three places apart are the same axis in two successive keys. A turn written as
        // 350 and then 10 would count as 340 and fail.
        var steps = clip.Elements("Track")
            .Select(track => NumbersOf(track.Attribute("keys")!.Value))
            .SelectMany(numbers => numbers.Zip(numbers.Skip(3)));

        Assert.InRange(steps.Max(step => MathF.Abs(step.First - step.Second)), 0, 90);
    }

    /// <summary>From the front nobody sees a bent knee, but from the side the avatar looks half seated.</summary>
    [Fact]
    public void Who_stands_has_straight_but_not_locked_knees()
    {
        var folder = Path.Combine(ProjectFolder.Find(AppContext.BaseDirectory)!.Root, "content/avatars/motion");
        foreach (var shape in (BodyShape[])[BodyShape.F001, BodyShape.M001])
        {
            var clip = new MotionClip(Motion.Read(folder, "BaseStandby"), new BodySkeleton(shape)).Make();
            foreach (var knee in clip.Elements("Track").Where(track => track.Attribute("object")!.Value is "LeftLeg" or "RightLeg"))
            {
                // The first three numbers are the first key, and the bend is measured as one
                // angle, whatever axis it turns about.
                var angles = NumbersOf(knee.Attribute("keys")!.Value);
                var bend = Quaternion.Identity.AngleTo(Rotations.FromAngles(angles[0], angles[1], angles[2]));
                Assert.InRange(bend, 3, 18);
            }
        }
    }

    /// <summary>
    /// Drops the time before each colon and joins the rest, so "0:1,2,3 1:4,5,6" becomes the
    /// numbers 1 to 6 in order.
    /// </summary>
    private static float[] NumbersOf(string keys) =>
        [
            .. keys.Trim()
                .Split(' ')
                .SelectMany(key => key.Split(':')[1].Split(','))
                .Select(number => float.Parse(number, CultureInfo.InvariantCulture)),
        ];
}
