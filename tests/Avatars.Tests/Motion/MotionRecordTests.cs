/*
 * Checks the motion data of an avatar: a FullMotion goes to protobuf bytes and back, fingers get
 * their rotations from a value or from the bones of a hand, and FullMotionBuilder samples a
 * FullMotion from an Animator. The tests are independent of each other, and just the last needs a
 * TestAvatar.
 */
using System.Numerics;
using Engine;
using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Avatars;

public class MotionRecordTests
{
    [Fact]
    public void Bones_are_sent_in_whole_degrees()
    {
        var motion = new FullMotion
        {
            Timestamp = 5,
            RootRotationY = 12.5f,
            FullIKTrackingInfo = new FullIKTrackingInfo(false, true),
        };
        // Without bones the result is null; a timestamp, a root rotation and tracking info are not
        // enough to make a record.
        Assert.Null(motion.ToProtoData());
        // Fractions are cut off, not rounded: 10.9 arrives as 10 and 359.99 as 359.
        motion.Bones[HumanBone.Head] = Rotations.FromAngles(10.9f, 200.2f, 359.99f);
        motion.Bones[HumanBone.UpperChest] = Quaternion.Identity;

        var bytes = Google.Protobuf.MessageExtensions.ToByteArray(motion.ToProtoData()!);
        var received = new FullMotion(AvatarMotionTrack.Types.FullMotion.Parser.ParseFrom(bytes));

        Assert.Equal((5, 12.5f, motion.FullIKTrackingInfo), (received.Timestamp, received.RootRotationY, received.FullIKTrackingInfo));
        Assert.Equal([HumanBone.Head, HumanBone.UpperChest], received.Bones.Keys);
        Assert.Equal(0, received.Bones[HumanBone.Head].AngleTo(Rotations.FromAngles(10, 200, 359)), 0.01f);
    }

    [Fact]
    public void Fingers_bend_by_value_and_by_bones_of_one_hand()
    {
        Assert.Equal(new Vector3(-0.5f, -38, 2.5f), FingerController.GetFingerAngle(HandType.RightHand, FingerType.Index, 0, 0.5f));
        Assert.Equal(new Vector3(2, 63, 4), FingerController.GetFingerAngle(HandType.LeftHand, FingerType.Ring, 0, -3));

        var turned = Rotations.FromAngles(0, 30, 0);
        var motion = new FingerMotion(
            HandType.RightHand,
            new Dictionary<HumanBone, Quaternion> { [HumanBone.RightMiddleDistal] = turned, [HumanBone.Head] = turned }
        );
        // Joints count from 0, so 2 is the distal one. A bone that is not in the dictionary, or a
        // joint number past the last, gives the identity.
        Assert.Equal(turned, motion.GetQuaternion(FingerType.Middle, 2));
        Assert.Equal(Quaternion.Identity, motion.GetQuaternion(FingerType.Thumb, 0));
        Assert.Equal(Quaternion.Identity, motion.GetQuaternion(FingerType.Pinky, 3));
    }

    [Fact]
    public void Only_the_upper_body_of_an_avatar_on_show_is_sampled()
    {
        using var avatar = new TestAvatar();
        var builder = new FullMotionBuilder(avatar.Root.Require<Animator>());
        avatar.Root.LocalAngles = new Vector3(0, -10, 0);
        avatar.Bone("Head").LocalAngles = new Vector3(0, 0, 20);

        var motion = builder.BuildFullMotion(new FullIKMotion { LeftHand = new TransformData(avatar.Root) })!;
        // These are the four bones that TestAvatar maps in its HumanBody, though not in the order
        // in which it lists them.
        Assert.Equal([HumanBone.Hips, HumanBone.Head, HumanBone.LeftUpperArm, HumanBone.RightUpperArm], motion.Bones.Keys);
        // The root's -10 is reported as 350, and the first flag is set because a left hand was
        // passed in.
        Assert.Equal((350, new FullIKTrackingInfo(true, false)), (motion.RootRotationY, motion.FullIKTrackingInfo));
        Assert.Equal(20, motion.Bones[HumanBone.Head].ToAngles().Z, 0.01f);

        avatar.Root.Active = false;
        Assert.Null(builder.BuildFullMotion(new FullIKMotion()));
    }
}
