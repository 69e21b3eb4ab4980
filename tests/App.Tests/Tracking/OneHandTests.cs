using Tesmira.Landmarks;

namespace Tesmira.Features;

public sealed class OneHandTests
{
    /// <summary>Recorded from a woman who holds one hand to her mouth. The model now and then takes something else for her other wrist.</summary>
    [Fact]
    public void One_hand_lifts_one_arm_even_after_the_other_has_waved()
    {
        (Vector3 Left, float LeftVisible, Vector3 Right, float RightVisible)[] wrists =
        [
            (new(481, 410, 0), 0.11f, new(464, 461, 0), 0.09f),
            (new(455, 409, 0), 0.05f, new(386, 442, 0), 0.26f),
            (new(463, 407, 0), 0.08f, new(387, 439, 0), 0.28f),
            (new(491, 433, 0), 0.07f, new(424, 469, 0), 0.04f),
            (new(504, 397, 0), 0.64f, new(258, 229, 0), 0.52f),
            (new(503, 401, 0), 0.85f, new(278, 238, 0), 0.77f),
            (new(514, 421, 0), 0.90f, new(212, 172, 0), 0.81f),
        ];
        var waved = new MyLandMarkList([]);
        var landmarks = new MediaPipeHolisticLandmarkSet(null, null, waved);
        Pose? pose = null;
        foreach (var (left, leftVisible, right, rightVisible) in wrists)
        {
            pose = PoseOf(left, leftVisible, right, rightVisible).Follow(pose);
            var hand = new Hand([new Vector3(580, 484, 0)], new Roi(new Vector2(580, 400), 350, 0));
            var (leftHand, rightHand) = Landmarker.Assign([hand], pose);
            landmarks = landmarks.Follow(new LandmarkResult(640, 480, Face: null, pose, leftHand, rightHand));
        }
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
        var pose = PoseOf(low, 0.05f, low, 0.05f).Follow(null);
        foreach (var (leftWrist, rightWrist) in new[] { (left, right), (right, left) })
        {
            pose = PoseOf(leftWrist, 0.96f, rightWrist, 0.96f).Follow(pose);
            Assert.True(pose.IsVisible(Pose.LeftWrist) && pose.IsVisible(Pose.RightWrist));
            var leftHand = new Hand([leftWrist], default);
            var rightHand = new Hand([rightWrist], default);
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
        Assert.All(
            Enumerable.Range(0, Pose.PointCount).Where(point => before.Visibility[point] > 0.8f),
            point => Assert.True(after.IsVisible(point))
        );
    }

    private static Pose PoseOf(Vector3 left, float leftVisible, Vector3 right, float rightVisible)
    {
        var pose = new Pose(new Vector3[Pose.PointCount], new Vector3[Pose.PointCount], new float[Pose.PointCount], new float[Pose.PointCount]);
        pose.Points[Pose.LeftWrist] = left;
        pose.Visibility[Pose.LeftWrist] = leftVisible;
        pose.Points[Pose.RightWrist] = right;
        pose.Visibility[Pose.RightWrist] = rightVisible;
        return pose;
    }
}
