/*
 * Checks how AvatarPose lays the tracked face and position over the bones, blends from one pose to
 * the next and keeps the feet where they belong. Follow feeds one frame of tracking into
 * Pose.Update and Angles reads a bone back, so a test can set bones as an animation would, call
 * Follow and compare. A pose carries state from call to call, such as a running transition or the
 * lift of the heels. That is why SetTrackingMode, StartTransition and ResetDefaults have their
 * fixed place before the Follow whose result is checked.
 */
using System.Numerics;
using Engine;

namespace Tesmira.Avatars;

public class AvatarPoseTests
{
    [Fact]
    public void Each_part_of_the_body_follows_the_face_by_its_own_share()
    {
        using var avatar = new TestAvatar();
        Follow(avatar, new Vector3(0.7f, -0.3f, 0), Vector3.Zero);
        Assert.Equal(0.2f, avatar.Root.LocalPosition.X, 0.001f);
        Assert.Equal(new Vector3(0, 4, 0), Angles(avatar, "Hips"));
        Assert.Equal(new Vector3(4, 0, 120), Angles(avatar, "LeftLeg"));

        Follow(avatar, Vector3.Zero, new Vector3(0, 0, 70), root: 30);
        Assert.Equal(new Vector3(0, 30, 0), Angles(avatar, avatar.Root.Name));
        // The head takes the first 30 of the 70 degrees, the neck the next 25 and Spine1 the
        // remaining 15.
        Assert.Equal((30, 25), (Angles(avatar, "Head").Z, Angles(avatar, "Neck").Z));
        Assert.Equal(15, Angles(avatar, "Spine1").Z);
        Assert.Equal(new Vector3(356, 1, 0), Angles(avatar, "LeftUpLeg"));

        avatar.Pose.FreezeAvatarPosition = true;
        Follow(avatar, new Vector3(0.9f, 0, 0.4f), Vector3.Zero);
        Assert.Equal((0, 0), (avatar.Root.LocalPosition.X, avatar.Root.LocalPosition.Z));
    }

    /// <summary>Each axis has an angle of its own, and left differs from right.</summary>
    [Theory]
    [InlineData("Head", 9, 30, 30)]
    [InlineData("Neck", 0, 25, 10)]
    [InlineData("Spine1", 4.5f, 15, 0)]
    [InlineData("Spine", 358.5f, 0, 0)]
    [InlineData("LeftArm", 0, 348, 0)]
    [InlineData("RightArm", 0, 355, 0)]
    [InlineData("LeftForeArm", 0, 6, 354)]
    [InlineData("RightForeArm", 0, 2.5f, 357.5f)]
    public void A_turn_of_the_face_reaches_each_bone_on_its_own_axis(string bone, float x, float y, float z)
    {
        using var avatar = new TestAvatar();
        // Y splits 70 into 30, 25 and 15 over head, neck and Spine1, and Z splits 40 into 30 and
        // 10. Negative turns read back from 360 down, so 348 is -12.
        Follow(avatar, Vector3.Zero, new Vector3(10, 70, 40));
        Assert.Equal(new Vector3(x, y, z), Angles(avatar, bone));
    }

    /// <summary>
    /// 357 is -3 and 359 is -1: one leg turns by 3 degrees and the other by 1, and a shift the
    /// other way swaps both the legs and the sign.
    /// </summary>
    [Theory]
    [InlineData(0.7f, 357, 359)]
    [InlineData(-0.7f, 1, 3)]
    public void Leaning_aside_turns_the_opposite_leg_outwards(float aside, float left, float right)
    {
        using var avatar = new TestAvatar();
        Follow(avatar, new Vector3(aside, 0, 0), Vector3.Zero);
        Assert.Equal((new Vector3(356, left, 0), new Vector3(4, right, 0)), (Angles(avatar, "LeftUpLeg"), Angles(avatar, "RightUpLeg")));
    }

    [Fact]
    public void Who_leans_back_looks_up_only_a_little_and_down_as_far_as_ever()
    {
        using var avatar = new TestAvatar();
        avatar.Pose.MaxLookUp = 10;
        Follow(avatar, Vector3.Zero, new Vector3(0, 0, 50));
        // What MaxLookUp cuts off is dropped and not passed on to the neck: 50 becomes 10 and 0.
        // Downwards, -40 still splits into -30 and -10.
        Assert.Equal((10, 0), (Angles(avatar, "Head").Z, Angles(avatar, "Neck").Z));
        Follow(avatar, Vector3.Zero, new Vector3(0, 0, -40));
        Assert.Equal((330, 350), (Angles(avatar, "Head").Z, Angles(avatar, "Neck").Z));
    }

    [Fact]
    public void An_added_rotation_is_applied_once_whether_or_not_the_animation_moves_the_bone()
    {
        using var avatar = new TestAvatar();
        // Nothing resets the bones between these frames, so an offset added anew each time would
        // pile up to 25.
        for (var frame = 0; frame < 5; frame++)
            Follow(avatar, Vector3.Zero, new Vector3(0, 0, 60));
        Assert.Equal(5, Angles(avatar, "Spine1").Z); // 60 less 30 and 25
        // The bone now stands at 40 as if animated, and the same 5 degrees come on top once.
        avatar.Bone("Spine1").LocalAngles = new Vector3(0, 0, 40);
        Follow(avatar, Vector3.Zero, new Vector3(0, 0, 60));
        Assert.Equal(45, Angles(avatar, "Spine1").Z);
    }

    [Fact]
    public void A_new_avatar_takes_its_first_pose_at_once()
    {
        using var avatar = new TestAvatar();
        // A transition needs an earlier pose to blend from. Before the first Update there is none,
        // so the head is at 30 after one frame.
        avatar.Pose.StartTransition();
        Follow(avatar, Vector3.Zero, new Vector3(0, 0, 30));
        Assert.Equal(30, Angles(avatar, "Head").Z);
    }

    [Fact]
    public void An_avatar_that_was_posed_while_hidden_appears_in_its_first_pose()
    {
        using var avatar = new TestAvatar();
        avatar.Bone("LeftArm").LocalAngles = Vector3.Zero;
        Follow(avatar, Vector3.Zero, Vector3.Zero);

        // What happens when it is first shown, and greets in the same frame.
        avatar.Bone("LeftArm").LocalAngles = new Vector3(80, 0, 0);
        // ResetDefaults comes before StartTransition so that the arm's earlier 0 degrees no longer
        // count; a blend from there would not show 80 in the first frame.
        avatar.Pose.ResetDefaults();
        avatar.Pose.StartTransition();
        Follow(avatar, Vector3.Zero, Vector3.Zero);
        Assert.Equal(80, Angles(avatar, "LeftArm").X);
    }

    [Fact]
    public void After_a_change_of_mask_the_bones_blend_for_half_a_second()
    {
        using var avatar = new TestAvatar();
        avatar.Pose.SetTrackingMode(ApplyTrackingMode.None, immediate: true);
        Follow(avatar, Vector3.Zero, new Vector3(0, 0, 30));
        Assert.Equal(0, Angles(avatar, "Head").Z);

        avatar.Pose.SetTrackingMode(ApplyTrackingMode.HeadNeckOnly, immediate: false);
        var seen = new List<float>();
        var step = App.Frame.Each(Stage.Late).Subscribe(_ => seen.Add(FollowAndRead()));
        avatar.Seconds(0.6f);
        step.Dispose();
        Assert.Equal(30, seen[^1], 0.01f);
        Assert.InRange(seen[10], 5, 25);
        // No frame may turn the head back or by more than 3 degrees, which a jump from 0 to 30
        // would break.
        Assert.All(seen.Zip(seen.Skip(1)), pair => Assert.InRange(pair.Second - pair.First, -0.01f, 3));

        float FollowAndRead()
        {
            Follow(avatar, Vector3.Zero, new Vector3(0, 0, 30));
            return avatar.Bone("Head").LocalAngles.Z;
        }
    }

    [Theory]
    [InlineData(90, 0)]
    [InlineData(60, 0.45f)] // a step of a run, with both feet in the air
    public void While_a_pose_blends_the_feet_are_neither_in_the_floor_nor_higher_than_it_has_them(float knee, float hop)
    {
        using var avatar = new TestAvatar();
        avatar.Pose.SetTrackingMode(ApplyTrackingMode.None, immediate: true);
        Follow(avatar, Vector3.Zero, Vector3.Zero);
        var floor = LowerToes();

        // With the thighs level and the hips lower by a thigh's length, the knees stay at the
        // height they had. Shins upright, at 90, then put the feet on the floor; 60 and a hop of
        // 0.45 leave them above it.
        var thigh = avatar.Bone("LeftUpLeg").Position.Y - avatar.Bone("LeftLeg").Position.Y;
        avatar.Bone("Hips").LocalPosition += (hop - thigh) * Vector3.UnitY;
        foreach (var side in new[] { "Left", "Right" })
        {
            avatar.Bone(side + "UpLeg").LocalAngles = new Vector3(-90, 0, 0);
            avatar.Bone(side + "Leg").LocalAngles = new Vector3(knee, 0, 0);
        }
        var posed = LowerToes();
        avatar.Pose.StartTransition();
        avatar.Pose.ApplyHeelSole();
        Follow(avatar, Vector3.Zero, Vector3.Zero);
        // The lower bound is the standing height, the upper bound the height in the new pose
        // itself, measured before the blend begins.
        Assert.InRange(LowerToes(), floor - 0.001f, posed + 0.001f);
        // Feet that are in the air by intent must not make the root sink to bring them to the
        // floor.
        if (hop > 0)
            Assert.Equal(0, avatar.Root.LocalPosition.Y, 0.001f);

        float LowerToes() => Math.Min(avatar.Bone("LeftToeBase").Position.Y, avatar.Bone("RightToeBase").Position.Y);
    }

    [Theory]
    [InlineData(90, 0.36f, false)] // from seat to seat: the next motion begins where they stand before it
    [InlineData(0, 0, true)] // from the edge of a bed onto it, with legs stretched out
    public void Who_sits_never_springs_into_the_next_pose(float knee, float ahead, bool isLying)
    {
        using var avatar = new TestAvatar();
        avatar.Pose.SetTrackingMode(ApplyTrackingMode.None, immediate: true);
        var hips = avatar.Bone("Hips");
        hips.LocalPosition -= (avatar.Bone("LeftUpLeg").Position.Y - avatar.Bone("LeftLeg").Position.Y) * Vector3.UnitY;
        Sit(90);
        Follow(avatar, Vector3.Zero, Vector3.Zero);
        var start = hips.Position;
        // The seated start goes in first, so that the very first blended frame is measured as
        // well.
        var seen = new List<Vector3> { start };
        avatar.Pose.IgnoreApplyHeelSole = isLying;
        Sit(knee);
        hips.LocalPosition += ahead * Vector3.UnitZ;
        avatar.Pose.StartTransition();
        var step = App
            .Frame.Each(Stage.Late)
            .Subscribe(_ =>
            {
                Follow(avatar, Vector3.Zero, Vector3.Zero);
                seen.Add(hips.Position);
            });
        avatar.Seconds(0.6f);
        step.Dispose();
        Assert.Equal(ahead, seen[^1].Z - start.Z, 0.001f);
        Assert.All(seen.Zip(seen.Skip(1)), pair => Assert.InRange(Vector3.Distance(pair.First, pair.Second), 0, 0.06f));

        // Levels both thighs; a knee of 90 lets the shins hang down and 0 stretches the legs
        // forward.
        void Sit(float knee)
        {
            foreach (var side in new[] { "Left", "Right" })
            {
                avatar.Bone(side + "UpLeg").LocalAngles = new Vector3(-90, 0, 0);
                avatar.Bone(side + "Leg").LocalAngles = new Vector3(knee, 0, 0);
            }
        }
    }

    [Theory]
    [InlineData(1, 0)]
    [InlineData(0.1f, 0.2f)] // a towel, on which the stretched feet come to lie higher than they stood
    public void Legs_that_are_drawn_up_lower_the_body_and_not_more_than_it_may(float maxDrop, float above)
    {
        using var avatar = new TestAvatar();
        avatar.Pose.IgnoreApplyHeelSole = true;
        Follow(avatar, Vector3.Zero, Vector3.Zero);
        var stood = avatar.Bone("LeftToeBase").Position.Y;
        avatar.Bone("Hips").LocalPosition += 0.3f * Vector3.UnitY;
        Follow(avatar, Vector3.Zero, Vector3.Zero);
        // The feet are 0.3 too high. A limit of 1 lets the body sink by the full 0.3; a limit of
        // 0.1 leaves the feet 0.2 above where they stood.
        avatar.Pose.PutFeetOn(0, maxDrop);
        Assert.Equal(stood + above, avatar.Bone("LeftToeBase").Position.Y, 0.001f);
    }

    [Fact]
    public void Heels_lift_the_avatar_once_and_a_tall_one_higher()
    {
        using var avatar = new TestAvatar();
        HeelSoleParameter.Setup(avatar.Root, new HeelSoleParameter { HeelAngle = 30, SoleThicknessOffset = 0.1f });
        // This pose is made after Setup, whereas the avatar's own was made before there were
        // heels.
        var pose = new AvatarPose(avatar.Root.Require<CharacterSkeleton>(), Original.F001);
        // Three calls must lift by 0.1 in all, not by 0.3.
        for (var frame = 0; frame < 3; frame++)
            pose.ApplyHeelSole();
        Assert.Equal((30, 330), (Angles(avatar, "LeftFoot").Z, Angles(avatar, "LeftToeBase").Z));
        Assert.Equal(0.1f, avatar.Root.LocalPosition.Y, 0.001f);

        avatar.Root.Require<BodySizeChanger>().ApplyBodySize(1, Original.F001);
        // After the change of size the next call replaces the lift, 0.107 for 0.1, rather than
        // adding to it.
        pose.ApplyHeelSole();
        Assert.Equal(0.107f, avatar.Root.LocalPosition.Y, 0.001f);
        pose.RemoveHeelSole();
        Assert.Equal((0, 0), (Angles(avatar, "LeftFoot").Z, avatar.Root.LocalPosition.Y));
    }

    private static void Follow(TestAvatar avatar, Vector3 position, Vector3 face, float root = 0) =>
        avatar.Pose.Update(position, Rotations.FromAngles(face), null, root);

    private static Vector3 Angles(TestAvatar avatar, string bone)
    {
        var angles = avatar.Bone(bone).LocalAngles;
        return new Vector3(Round(angles.X), Round(angles.Y), Round(angles.Z));

        // Rounding can turn 359.999 into 360, which the remainder makes 0 again.
        static float Round(float angle) => MathF.Round(angle, 2) % 360;
    }
}
