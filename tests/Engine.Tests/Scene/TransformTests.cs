/*
 * Checks that world and local transforms agree after moves, turns, scaling and changes of parent.
 * Each test builds a small chain of objects, changes one link and reads the results on another,
 * compared through Near within a millimetre.
 */
using System.Numerics;

public class TransformTests
{
    [Fact]
    public void World_transforms_follow_every_change_of_parents_and_children()
    {
        using var app = TestApp.Start();
        var body = new SceneObject("body") { LocalPosition = new(1, 0, 0) };
        var arm = new SceneObject("arm", body) { LocalPosition = new(0, 0, 2) };
        var hand = new SceneObject("hand", arm) { LocalPosition = new(0, 0, 1) };
        Near(new(1, 0, 3), hand.Position);

        // Left-handed: a quarter turn about the upward axis leads from +Z to +X.
        body.LocalAngles = new(0, 90, 0);
        // The hand is 3 from the body along its forward axis, which now points to +X: 1 + 3 = 4.
        Near(new(4, 0, 0), hand.Position);
        Near(Vector3.UnitX, hand.Forward);

        body.LocalScale = new(2);
        // The scale doubles the distance but not the body's own position: 1 + 2 * 3 = 7.
        Near(new(7, 0, 0), hand.Position);
        Near(new(2), hand.Scale);

        hand.Position = new(1, 5, 0);
        hand.Rotation = Quaternion.Identity;
        Near(new(1, 5, 0), hand.Position);
        // To face straight ahead in the world, the hand must undo the body's 90 degrees, and -90
        // is read as 270.
        Near(new(0, 270, 0), hand.LocalAngles);
        Near(new(1, 5, 0), Vector3.Transform(hand.LocalPosition, arm.LocalToWorld));
    }

    [Fact]
    public void Changing_the_parent_keeps_either_the_world_or_the_local_transform()
    {
        using var app = TestApp.Start();
        var shelf = new SceneObject("shelf")
        {
            LocalPosition = new(0, 2, 0),
            LocalAngles = new(0, 90, 0),
            LocalScale = new(2),
        };
        var cup = new SceneObject("cup")
        {
            LocalPosition = new(1, 1, 1),
            LocalAngles = new(0, 30, 0),
            LocalScale = new(-1, 1, 3),
        };

        cup.SetParent(shelf, Keep.World);
        Near(new(1, 1, 1), cup.Position);
        Near(new(0, 30, 0), cup.Angles);
        // The local scale must be halved below the shelf, and the mirrored axis must keep its
        // sign.
        Near(new(-1, 1, 3), cup.Scale);

        cup.LocalPosition = Vector3.UnitX;
        cup.SetParent(null, Keep.Local);
        Near(Vector3.UnitX, cup.Position);
    }

    [Fact]
    public void An_object_with_zero_scale_does_not_break_its_childrens_transforms()
    {
        using var app = TestApp.Start();
        var popup = new SceneObject("popup") { LocalScale = Vector3.Zero };
        var label = new SceneObject("label", popup);

        // Turning this into a local position would divide by the parent's zero scale. A NaN stored
        // here would remain after the scale is restored.
        label.Position = new(1, 2, 3);
        popup.LocalScale = Vector3.One;

        Assert.False(float.IsNaN(label.Position.X));
    }

    /// <summary>
    /// A NaN fails here too, as its comparison is false.
    /// </summary>
    private static void Near(Vector3 expected, Vector3 actual) =>
        Assert.True((expected - actual).Length() < 0.001f, $"expected {expected}, but was {actual}");
}
