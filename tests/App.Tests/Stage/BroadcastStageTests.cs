/*
 * Runs avatars in the test app and compares the positions and rotations they end up with. One test
 * places the owner and three guests through AvatarLayout over the scene's AvatarPresenter, then
 * resets the slots. The other sends a body pose through TestSource and measures how far the bones
 * are from it. Work that takes time, such as a tween or a pose that is blended in, needs frames
 * run through App before it is asserted.
 */
using Engine;

namespace Tesmira.Features;

public sealed class BroadcastStageTests
{
    [Fact]
    public void A_broadcast_has_positions_for_its_owner_and_three_guests_and_resets_them()
    {
        using var view = new TestView();
        view.Router.ResetAvatar();
        view.App.Frames();
        var stage = Engine.App.Scene.Get<AvatarPresenter>()!;
        Vector3[] places = [new(0.2f, 0, 0), new(-0.2f, 0, 0), new(0.3f, 0.4f, -0.6f), new(-0.3f, 0.4f, -0.6f)];
        Vector3[] angles = [new(0, -8, 0), new(0, 8, 0), default, default];

        var mine = new AvatarLayout(stage, "me", "me", []);
        Assert.Equal((AvatarType.Local, false), (mine.Get(0).Moderator.AvatarType, mine.IsCollab));

        // Without guests slot 1 has no id, so a null id finds that empty slot and not the owner's.
        Assert.Same(mine.Get(1), mine.GetByPumloId(null));

        // The owner anna takes slot 0 and the guests follow in their order: ben 1, me 2, eva 3.
        // The fifth person finds no slot.
        var layout = new AvatarLayout(stage, "me", "anna", [new("ben"), new("me"), new("eva"), new("too late")]);
        Assert.Equal(
            [AvatarType.Remote0, AvatarType.Remote1, AvatarType.Remote2, AvatarType.Remote3],
            Enumerable.Range(0, 4).Select(index => layout.Get(index).Moderator.AvatarType)
        );
        Assert.Equal(layout.Get(2), layout.GetByPumloId("me"));
        Assert.Null(layout.GetByPumloId("too late"));

        // The 3 picks a single slot: slot 2 stays at the origin while slot 3 goes to places[3].
        // Half a second covers the tween of 0.4 s.
        layout.UpdateTransformsWithTween(3, places, angles, 0.4f, ignorePosY: false, isUseRootRotAvatarParts: false);
        layout.UpdateTransforms(places[..3], angles, ignorePosY: false, isUseRootRotAvatarParts: false); // too short to count
        view.App.Seconds(0.5f);
        Assert.Equal((default, places[3]), (layout.Get(2).Controller.Owner.LocalPosition, layout.Get(3).Controller.Owner.LocalPosition));
        // Without its height, (0.3, 0.4, -0.6) becomes (0.3, 0, -0.6). The turn goes to the avatar
        // parts, so slot 1 shows its 8 degrees there.
        layout.UpdateTransforms(places, angles, ignorePosY: true, isUseRootRotAvatarParts: true);
        Assert.Equal(places[2] with { Y = 0 }, layout.Get(2).Controller.Owner.LocalPosition);
        Assert.Equal(8, layout.Get(1).Loader.AvatarParts.LocalAngles.Y, 0.01f);

        layout.Get(0).Controller.OwnSpace = new OwnSpace(0.2f, 0.2f);
        AvatarLayout.ClearRemote0123(stage);
        Assert.All(Enumerable.Range(0, 4), index => Assert.Equal(default, layout.Get(index).Controller.Owner.LocalPosition));
        Assert.Equal(OwnSpace.Free, layout.Get(0).Controller.OwnSpace);
        Assert.Equal(0, layout.Get(1).Loader.AvatarParts.LocalAngles.Y);
    }

    [Fact]
    public void A_whole_tracked_body_moves_the_bones_except_where_an_emote_plays()
    {
        using var stage = new TestStage();
        var source = new TestSource { HasBody = { Value = true } };
        stage.App.Finish(stage.Avatar.ReloadAvatarDirectAsync(TestStage.LookOf(Original.F001), default));
        stage.Avatar.SetSource(source);
        var raised = Rotations.FromAngles(0, 0, 50);
        // Only the left hand counts as tracked, which decides below which arm the emote may take.
        var motion = new FullMotion { RootRotationY = 30, FullIKTrackingInfo = new FullIKTrackingInfo(IsLeftHandTracking: true, false) };
        motion.Bones[HumanBone.LeftUpperArm] = motion.Bones[HumanBone.RightUpperArm] = motion.Bones[HumanBone.Head] = raised;

        source.Body.OnNext(motion);
        stage.App.Frames(5);
        source.Body.OnNext(motion);
        stage.App.Seconds(1);
        Assert.All([Bone.LeftArm, Bone.RightArm, Bone.Head], bone => Assert.Equal(0, AngleFrom(raised, bone), 0.5f));

        var emote = stage.App.Finish(MyResources.LoadGestureAnimationAsync(6, MyResources.FixedUnLoader, default));
        stage.Avatar.Controller.Animation!.StartGestureEmoteAnimation(emote);
        stage.App.Seconds(1);
        Assert.Equal(0, AngleFrom(raised, Bone.LeftArm), 0.5f); // that hand is tracked
        Assert.True(AngleFrom(raised, Bone.RightArm) > 10);

        // Body still holds the raised pose, so the head leaves it only because the flag is off.
        source.HasBody.Value = false;
        stage.App.Seconds(3);
        Assert.True(AngleFrom(raised, Bone.Head) > 10);

        float AngleFrom(Quaternion rotation, string bone) => stage.Avatar.CharacterView.GetTransform(bone)!.LocalRotation.AngleTo(rotation);
    }
}
