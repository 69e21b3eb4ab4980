/*
 * Builds ten objects with animators that blend eight looping clips, one for each layer at weight
 * 0.5, over sixty bones. One set of rules and one dictionary of clips are made first and handed to
 * all ten controllers. The tracks address bones as "bone 0" to "bone 59", so the objects made in
 * SetUp must carry the same names.
 */
using System.Xml.Linq;

namespace Benchmarks;

public sealed class TenAvatarsWithEightLayers : Benchmark
{
    private const int Bones = 60;

    public override void SetUp()
    {
        var layers = Enumerable.Range(0, 8).Select(i => $"<Layer name='{i}' weight='0.5'><State name='Play' clip='{i}' /></Layer>");
        var rules = AnimatorRules.Read(XElement.Parse($"<AnimatorController>{string.Concat(layers)}</AnimatorController>"));
        var clips = Enumerable.Range(0, 8).ToDictionary(i => i.ToString(), MakeClip);
        for (var i = 0; i < 10; i++)
        {
            var at = new SceneObject("avatar");
            at.Add<Animator>().Controller = new AnimatorController(rules, clips);
            // Bones 0 to 5 hang from the avatar, 6 to 11 from bone 5, 12 to 17 from bone 11, and
            // so on, ten levels deep.
            for (var bone = 0; bone < Bones; bone++)
                at = new SceneObject($"bone {bone}", bone % 6 == 0 ? at : at.Parent);
        }
    }

    private static AnimationClip MakeClip(int seed)
    {
        var times = new KeyTimes([.. Enumerable.Range(0, 61).Select(key => key / 30f)]);
        var tracks = Enumerable
            .Range(0, Bones)
            .Select(bone => new AnimationTrack(
                new TrackTarget($"bone {bone}", TrackKind.Rotation),
                times,
                [.. Enumerable.Range(0, 61).Select(key => Rotations.FromAngles(key, seed * 5, bone).AsVector4())]
            ));
        return new AnimationClip("clip", tracks) { Loop = true };
    }
}
