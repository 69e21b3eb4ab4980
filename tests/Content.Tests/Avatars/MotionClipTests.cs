using System.Globalization;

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

        var steps = clip.Elements("Track")
            .Select(track => NumbersOf(track.Attribute("keys")!.Value))
            .SelectMany(numbers => numbers.Zip(numbers.Skip(3)));

        Assert.InRange(steps.Max(step => MathF.Abs(step.First - step.Second)), 0, 90);
    }

    private static float[] NumbersOf(string keys) =>
        [
            .. keys.Trim()
                .Split(' ')
                .SelectMany(key => key.Split(':')[1].Split(','))
                .Select(number => float.Parse(number, CultureInfo.InvariantCulture)),
        ];
}
