/*
 * Checks how skirts and the hands beside them react to the pose of the legs. Each test dresses a
 * character in a fresh room and reads positions or blend shapes from the scene after some
 * simulated time. Where a test turns the thighs itself, it first disables the animator, which
 * would otherwise be free to pose the same bones again. Heights are compared with a snapshot taken
 * after the cloth has had a second to settle.
 */
using Engine;

namespace Tesmira.Avatars;

public class SkirtTests
{
    [Theory]
    [InlineData("F001", Bone.LeftUpLeg)]
    [InlineData("M001", Bone.RightUpLeg)]
    public void A_raised_leg_lifts_the_whole_front_of_a_skirt_and_leaves_the_back_down(string body, string leg)
    {
        using var room = new DressingRoom();
        using var own = room.Dress(DressingRoom.Look(body, "Bo0006"))!;
        var character = own.CharacterView!;
        character.Animator.Enabled = false;
        room.App.Seconds(1);
        var front = Hem("Front");
        var back = Hem("Back");
        var thigh = character.GetTransform(leg)!;
        // Multiplying from the left turns the thigh about the character's own right axis in world
        // space, here by 60 degrees, so the test needs no knowledge of how the bone's local axes
        // lie.
        thigh.Rotation = Quaternion.CreateFromAxisAngle(character.Owner.Right, -MathF.PI / 3) * thigh.Rotation;

        room.App.Seconds(1);

        Assert.All(Hem("Front").Zip(front), static both => Assert.InRange(both.First - both.Second, 0.08f, 0.4f));
        Assert.All(Hem("Back").Zip(back), static both => Assert.InRange(both.First - both.Second, -0.05f, 0.05f));

        // Gives the heights of the points below each second spring bone on one side. The result is
        // a finished array, so an earlier call keeps the old heights, and the order of the springs
        // lets Zip pair each point with itself.
        float[] Hem(string side) =>
            [
                .. from spring in character.Owner.GetBelow<SpringManager>()!.Bones
                where spring.Bone.Name.Contains("Skirt" + side) && spring.Bone.Name.EndsWith('2')
                select spring.Bone.Children[0].Position.Y,
            ];
    }

    [Fact]
    public void The_back_of_a_skirt_stays_down_while_one_runs_through_a_world_at_few_frames_a_second()
    {
        using var room = new DressingRoom();
        using var own = room.Dress(DressingRoom.Look("F001", "Bo0002"))!;
        var character = own.CharacterView!;
        character.Animator.Enabled = false;
        var springs = character.Owner.GetBelow<SpringManager>()!;
        springs.UpdateTiming = SpringManagerUpdateTiming.PhysicsStep;
        var hem = springs.Bones.Where(static spring => spring.Bone.Name.Contains("SkirtBack") && spring.Bone.Name.EndsWith('2')).ToList();
        room.App.Seconds(1);
        var height = hem.Min(HeightOf);
        var left = character.GetTransform(Bone.LeftUpLeg)!;
        var right = character.GetTransform(Bone.RightUpLeg)!;
        // The legs start 0.4 to either side and each frame turns them by 0.8 the other way: the
        // left goes from -0.4 to 0.4, then back to -0.4. The swing must change sign each time, or
        // the thighs would go on turning in circles.
        Turn(left, -0.4f);
        Turn(right, 0.4f);
        var swing = 0.8f;
        using var run = Engine
            .App.Frame.Each(Stage.Animate)
            .Subscribe(_ =>
            {
                Turn(left, swing);
                Turn(right, -swing);
                swing = -swing;
            });

        // Five frames a second.
        Engine.App.Time.Scale = 12;
        for (var frame = 0; frame < 10; frame++)
        {
            room.App.Frames();
            // Checked after every frame, not just at the end, since a hem that flies up for one
            // frame would have fallen again by then.
            Assert.All(hem, spring => Assert.InRange(HeightOf(spring) - height, -0.05f, 0.12f));
        }

        void Turn(SceneObject thigh, float angle) => thigh.Rotation = Quaternion.CreateFromAxisAngle(character.Owner.Right, angle) * thigh.Rotation;

        static float HeightOf(SpringBone spring) => spring.Bone.Children[0].Position.Y;
    }

    [Fact]
    public void On_a_seat_a_skirt_lies_in_the_lap()
    {
        using var room = new DressingRoom();
        using var own = room.Dress(DressingRoom.Look("F001", "SC0001"))!;
        var character = own.CharacterView!;
        character.Animator.Enabled = false;
        SceneObject[] thighs = [character.GetTransform(Bone.LeftUpLeg)!, character.GetTransform(Bone.RightUpLeg)!];
        var cloth = character.Owner.GetAllBelow<SkinnedRenderer>().First(static part => part.Mesh!.Name.Contains("Waist"));

        Raise(-MathF.PI / 2);
        Assert.Equal(100, cloth.GetBlendShape("Waist.seated"));
        // Turns add to the current rotation, so this quarter turn takes back the one before and
        // the character stands again.
        Raise(MathF.PI / 2);
        Assert.Equal(0, cloth.GetBlendShape("Waist.seated"));

        void Raise(float angle)
        {
            foreach (var thigh in thighs)
                thigh.Rotation = Quaternion.CreateFromAxisAngle(character.Owner.Right, angle) * thigh.Rotation;
            room.App.Seconds(0.1f);
        }
    }

    [Theory]
    [InlineData("F001")]
    [InlineData("M001")]
    public void Hands_hang_beside_a_wide_skirt_and_creep_no_further(string body)
    {
        using var room = new DressingRoom();
        var (_, besideTrousers) = Rest("Bo0004");
        var (character, besideDress) = Rest("SC0001");

        character.Animator.Enabled = false;
        room.App.Seconds(1);

        Assert.InRange(besideDress - besideTrousers, 0.02f, 0.15f);
        // With the animator off nothing brings the arms back to a fresh pose. If the skirt's push
        // were added to the last frame's result, the hands would drift apart during this second.
        Assert.Equal(besideDress, HandsApart(character), 0.005f);

        (ICharacterView Character, float HandsApart) Rest(string items)
        {
            var character = room.Dress(DressingRoom.Look(body, items))!.CharacterView!;
            room.App.Seconds(1);
            return (character, HandsApart(character));
        }

        static float HandsApart(ICharacterView character) =>
            MathF.Abs(character.GetTransform(Bone.LeftHandMiddle3)!.Position.X - character.GetTransform(Bone.RightHandMiddle3)!.Position.X);
    }
}
