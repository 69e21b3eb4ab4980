/*
 * Checks that an avatar's spread arms are drawn in to the room between its neighbours and put back
 * afterwards, and that this room follows from where the neighbours stand. The first test dresses a
 * character, spreads its arms and measures the hands before HoldIn, under it and after Release.
 * The second calls OwnSpace.Among alone, without a character.
 */
using Engine;

namespace Tesmira.Avatars;

public class ArmSpaceTests
{
    [Theory]
    [InlineData("F001", 0.21f)]
    [InlineData("M001", 0.21f)]
    [InlineData("F001", 0.15f)]
    [InlineData("M001", 0.15f)]
    public void Spread_hands_stay_in_the_space_between_neighbours_until_they_are_released(string body, float reach)
    {
        using var room = new DressingRoom();
        using var own = room.Dress(DressingRoom.Look(body, ""))!;
        var character = own.CharacterView!;
        var arms = new ArmSpace(character.Animator);
        Spread(Bone.LeftArm, Bone.LeftHand);
        Spread(Bone.RightArm, Bone.RightHand);
        var spread = Widths();
        Assert.All(spread, width => Assert.True(width > 2 * reach));

        arms.HoldIn(OwnSpace.Free, character.Owner.Right);
        Assert.Equal(spread, Widths());

        arms.HoldIn(new OwnSpace(reach, reach), character.Owner.Right);
        Assert.All(Widths(), width => Assert.InRange(width, 0, reach));
        arms.Release();
        Assert.Equal(spread, Widths());

        void Spread(string shoulder, string hand)
        {
            var arm = character.GetTransform(shoulder)!;
            var down = character.GetTransform(hand)!.Position - arm.Position;
            // The target keeps the sign of X, so each arm swings out to its own side, and it has
            // no Y or Z, so the hand ends level with the shoulder.
            arm.Rotation = Rotations.Between(down, down with { X = 9 * down.X, Y = 0, Z = 0 }) * arm.Rotation;
        }

        // Three decimals absorb float noise, so the widths after Release can be compared for
        // equality.
        float[] Widths() =>
            [
                .. from name in (string[])[Bone.LeftHand, Bone.RightHand]
                select MathF.Round(MathF.Abs(character.GetTransform(name)!.Position.X - character.Owner.Position.X), 3),
            ];
    }

    [Fact]
    public void Only_neighbours_in_the_same_row_take_space()
    {
        // Seen from X 0.2, the first is 0.4 away and leaves half of that, 0.2. The third is
        // nearer, at 0.3, but stands at another Z and is not counted.
        Vector3[] others = [new(-0.2f, 0, 0), new(-0.8f, 0, 0), new(0.5f, 0.4f, -0.65f)];
        Assert.Equal(new OwnSpace(0.26f, 0.2f), OwnSpace.Among(others, new Vector3(0.2f, 0, 0)));
        Assert.Equal(OwnSpace.Free, OwnSpace.Among([], default));
    }
}
