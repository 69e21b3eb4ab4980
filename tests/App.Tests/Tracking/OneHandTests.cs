/*
 * Checks which arm a found hand belongs to and when a wrist counts as visible. Each picture's pose
 * is chained to the one before through Follow, Landmarker.Assign then shares out the hands by that
 * pose, and the landmark set follows the result. The first two tests build their poses by hand
 * with PoseOf, while the last runs the real models on a clip.
 */
using Tesmira.Landmarks;

namespace Tesmira.Features;

public sealed class OneHandTests
{
    /// <summary>Recorded from a woman who holds one hand to her mouth. The model imagines a raised hand for her other arm, which hangs down.</summary>
    [Fact]
    public void One_hand_lifts_one_arm_even_after_the_other_has_waved()
    {
        (Vector3 Left, float LeftVisible, Vector3 Right, float RightVisible, float RightPresent)[] wrists =
        [
            (new(525, 422, 0), 0.88f, new(294, 221, 0), 0.79f, 0.35f),
            (new(519, 432, 0), 0.88f, new(297, 240, 0), 0.84f, 0.51f),
            (new(523, 398, 0), 0.89f, new(262, 221, 0), 0.80f, 0.51f),
            (new(526, 403, 0), 0.92f, new(238, 181, 0), 0.85f, 0.52f),
            (new(528, 411, 0), 0.94f, new(217, 137, 0), 0.84f, 0.60f),
        ];
        // The right hand starts out with landmarks, as if it had just waved, so the final null
        // proves that they were dropped and not merely never set.
        var waved = new MyLandMarkList([]);
        var landmarks = new MediaPipeHolisticLandmarkSet(null, null, waved);
        Pose? pose = null;
        foreach (var (left, leftVisible, right, rightVisible, rightPresent) in wrists)
        {
            pose = PoseOf(left, leftVisible, right, rightVisible, rightPresent).Follow(pose);
            // The hand lies about 83 pixels from the first left wrist and 388 from the right one,
            // so only the left arm has a claim to it.
            var hand = new Hand([new Vector3(593, 469, 0)], default);
            var (leftHand, rightHand) = Landmarker.Assign([hand], pose);
            landmarks = landmarks.Follow(new LandmarkResult(640, 480, Face: null, pose, leftHand, rightHand));
        }
        // The right wrist's visibility is about 0.8 throughout. What tells it from a real one is
        // its presence, which stays between 0.35 and 0.60.
        Assert.False(pose!.IsVisible(Pose.RightWrist));
        Assert.NotNull(landmarks.LeftHandLandmarks);
        Assert.Null(landmarks.RightHandLandmarks);
    }

    [Fact]
    public void Hands_that_are_plainly_seen_lift_their_arms_at_once_and_stay_their_own_when_they_cross()
    {
        var low = new Vector3(320, 480, 0);
        var left = new Vector3(200, 200, 0);
        var right = new Vector3(440, 200, 0);
        // Starting from wrists that are hardly visible shows that a single picture at 0.96 is
        // enough to lift both arms.
        var pose = PoseOf(low, 0.05f, low, 0.05f).Follow(null);
        foreach (var (leftWrist, rightWrist) in new[] { (left, right), (right, left) })
        {
            // In the second round the wrists have swapped places, so a hand matched by where its
            // side was last seen would go to the wrong arm.
            pose = PoseOf(leftWrist, 0.96f, rightWrist, 0.96f).Follow(pose);
            Assert.True(pose.IsVisible(Pose.LeftWrist) && pose.IsVisible(Pose.RightWrist));
            var leftHand = new Hand([leftWrist], default);
            var rightHand = new Hand([rightWrist], default);
            // The hands are passed in right before left, so keeping the input order would not give
            // the expected pair.
            Assert.Equal((leftHand, rightHand), Landmarker.Assign([rightHand, leftHand], pose));
        }
    }

    /// <summary>Otherwise a raised arm would drop whenever a hand passes before the face.</summary>
    [Fact]
    public void What_is_plainly_seen_stays_visible_after_a_picture_without_a_face()
    {
        using var app = TestApp.Start();
        using var landmarker = new Landmarker(LandmarkGraph.ModelFolder, withBody: true);
        var person = Clips.Play("face", 1)[0];
        var empty = new Picture(new byte[person.Pixels.Length], person.Width, person.Height, Mirrored: true);
        var before = Enumerable.Range(0, 10).Select(_ => landmarker.Find(person)).Last().Pose!;
        Assert.Null(landmarker.Find(empty).Face);
        var after = landmarker.Find(person).Pose!;
        // Only points that were clearly seen before are compared, since the others may be hidden
        // in the clip itself.
        Assert.All(
            Enumerable.Range(0, Pose.PointCount).Where(point => before.Visibility[point] > 0.8f),
            point => Assert.True(after.IsVisible(point))
        );
    }

    /// <summary>
    /// All points but the wrists keep a visibility and presence of zero, so nothing else in the
    /// pose can count as seen.
    /// </summary>
    private static Pose PoseOf(Vector3 left, float leftVisible, Vector3 right, float rightVisible, float rightPresent = 1)
    {
        var pose = new Pose(new Vector3[Pose.PointCount], new Vector3[Pose.PointCount], new float[Pose.PointCount], new float[Pose.PointCount]);
        pose.Points[Pose.LeftWrist] = left;
        pose.Presence[Pose.LeftWrist] = 1;
        pose.Visibility[Pose.LeftWrist] = leftVisible;
        pose.Points[Pose.RightWrist] = right;
        pose.Presence[Pose.RightWrist] = rightPresent;
        pose.Visibility[Pose.RightWrist] = rightVisible;
        return pose;
    }
}
