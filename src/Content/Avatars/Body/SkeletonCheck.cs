/*
 * Tests a finished skeleton against the axes and measures that the engine expects, and throws at
 * the first rule it breaks. Run mirrors the bones it names into the engine's space, then compares
 * a child's place in its parent's frame, the direction of small turns, the rest of thumbs and
 * fingers, and two of the body's lengths. It changes nothing. Every bone named here must exist,
 * because the skeleton's indexer throws for an unknown name.
 */
namespace Tesmira.Content;

/// <summary>Checks the axes of the bones at every build, in the engine's own left-handed space: a wrong one would only show as an odd pose.</summary>
internal static class SkeletonCheck
{
    private static readonly (string Bone, string Child)[] Chains =
    [
        ("Hips", "Spine"),
        ("Spine", "Spine1"),
        ("Neck", "Head"),
        ("LeftUpLeg", "LeftLeg"),
        ("LeftArm", "LeftForeArm"),
        ("RightArm", "RightForeArm"),
        ("RightForeArm", "RightHand"),
        ("LeftHandIndex1", "LeftHandIndex2"),
        ("RightHandPinky2", "RightHandPinky3"),
        ("LeftHandThumb1", "LeftHandThumb2"),
        ("RightHandThumb3", "RightHandThumb4"),
    ];

    public static void Run(Skeleton skeleton, BodyShape body)
    {
        // An X below -.999 in a normalized offset allows a tilt of about 2.5 degrees.
        foreach (var (bone, child) in Chains)
            Require(Vector3.Normalize(InFrame(bone, child)).X < -.999f, $"{child} must lie along -X of {bone}");
        Require(MovedBy("Hips", Vector3.UnitZ, "LeftUpLeg", "LeftLeg").Z > 0, "a turn of the hips' Z must lift a thigh");
        Require(MovedBy("LeftUpLeg", Vector3.UnitZ, "LeftLeg", "LeftFoot").Z < 0, "a turn of a thigh's Z must fold the shin back");
        Require(MovedBy("LeftHandIndex1", Vector3.UnitY, "LeftHandIndex1", "LeftHandIndex2").Y < 0, "left fingers must bend with +Y");
        Require(MovedBy("RightHandIndex1", -Vector3.UnitY, "RightHandIndex1", "RightHandIndex2").Y < 0, "right fingers must bend with -Y");
        foreach (var side in (ReadOnlySpan<string>)["Left", "Right"])
        {
            Matrix4x4.Invert(InEngine(side + "Hand"), out var hand);
            var thumb = InEngine(side + "HandThumb1") * hand;
            // The first row of the matrix is the thumb's X axis seen from the hand, so its angle
            // must lie between -26 and -24 degrees.
            Require(MathF.Abs(MathF.Atan2(thumb.M12, thumb.M11) * 180 / MathF.PI + 25) < 1, "a thumb must rest at -25 degrees");
            Require((InEngine(side + "HandIndex1") * hand).M11 > .9999f, "straight fingers must have no turn");
        }
        // The child lies at negative X: a distance of .1 gives X = -.1, and the sum is 0.
        Require(MathF.Abs(InFrame("Neck", "Head").X + body.NeckToHead) < 1e-5f, "the head must keep its distance from the neck");
        Require(MathF.Abs(InFrame("Head", "ACC_Mouth").X + body.HeadToMouth) < 1e-5f, "the mouth's locator must keep its height");

        // The left factor flips the bone's own axes and the right one the character's space; with
        // both, the matrix stays a proper rotation.
        Matrix4x4 InEngine(string bone) => Matrix4x4.CreateScale(-1, 1, 1) * skeleton.Bones[skeleton[bone]].Rest * Matrix4x4.CreateScale(-1, 1, 1);

        Vector3 InFrame(string frame, string bone)
        {
            Matrix4x4.Invert(InEngine(frame), out var inverse);
            return Vector3.Transform(InEngine(bone).Translation, inverse);
        }

        // The direction in which the bone "to" moves when "from" turns a little about this axis of the bone "frame".
        Vector3 MovedBy(string frame, Vector3 axis, string from, string to) =>
            Vector3.Cross(Vector3.Normalize(Vector3.TransformNormal(axis, InEngine(frame))), InEngine(to).Translation - InEngine(from).Translation);

        void Require(bool kept, string rule)
        {
            if (!kept)
                throw new ContentException($"The skeleton of {body.Code} is wrong: {rule}.");
        }
    }
}
