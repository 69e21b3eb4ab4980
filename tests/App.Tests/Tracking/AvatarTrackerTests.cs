/*
 * Puts an editor tracker with settable values behind AvatarTracker and records each face that is
 * published, so the list shows both how often that happens and with which position.
 */
namespace Tesmira.Features;

public sealed class AvatarTrackerTests
{
    [Fact]
    public void A_tracked_face_is_published_on_change_or_after_three_seconds_and_only_while_tracking()
    {
        using var view = new TestView();
        new SceneObject("Camera").Add<Camera>().Main = true;
        view.Router.ResetAvatar();
        view.App.Frames(2);
        var tracker = App.Scene.Get<AvatarTracker>()!;
        var positions = new List<Vector3>();
        // Tenfold and rounded, so 0.1 and 0.2 read as 1 and 2.
        tracker.OnUpdateFacial.Subscribe(face => positions.Add(Vector3.Round(10 * face.Position)));
        tracker.UseTracker(() => new EditorHolisticTracker());
        var face = App.Scene.Get<EditorFaceTrackerValue>()!;
        face.Position = new Vector3(0.1f, 0.2f, 0.9f);

        tracker.StartFaceTracking();
        // An unchanged face is published at the start and once more after three seconds, which
        // gives the first two entries. The opened jaw gives the third, in which only the height is
        // left.
        view.App.Seconds(3.5f);
        Assert.True(tracker.VrikMode.CurrentValue);
        tracker.SetIgnoreTrackingPosMode(true);
        face[BlendShapeLocation.JawOpen] = 0.5f;
        view.App.Seconds(1);
        tracker.StopFaceTracking();

        // Neither a late permission nor auto motion starts what nobody wants.
        view.Receiver.OnPermissionResult("camera 1");
        tracker.ToggleAutoMotion();
        // Longer than three seconds, so a tracker still running would add an entry.
        view.App.Seconds(4);

        Assert.Equal([new(1, 2, 3), new(1, 2, 3), new(0, 2, 0)], positions);
        Assert.False(tracker.VrikMode.CurrentValue || tracker.HasFace);
    }
}
